/*
 * Launches the escape pods of a ship that breaks apart. The breaking event rolls the chance and
 * calls launch, which picks a template for the side, creates the pods at the wreck, sends them
 * off, registers and counts them, and at last announces them together.
 */
#include "battle/field/ship_escape_pod_controller.h"

#include "battle/field/escape_pod_controller.h"
#include "combat/battle_tracking_service.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "foundation/constants.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<ShipEscapePodController> registered;

void ShipEscapePodController::onCreate() {
    // Dereferenced unchecked: this component must sit below a ship.
    auto& unit = *object().getInParents<ShipController>(Which::All);
    unit.onBreakingApart.subscribe(*this, [this, &unit] {
        // One roll decides for all pods: with a chance of 0.5 and a count of 3, either three leave
        // or none.
        if (object().active() && Random::chance(unit.ship.escapePodChance)) launch(unit.ship.escapePodCount);
    });
}

void ShipEscapePodController::launch(int count) {
    auto& wreck = *object().getInParents<ShipController>(Which::All);
    std::string kind = (wreck.isEnemyNPC() ? Constants::PREFIX_ENEMY : Constants::PREFIX_FRIENDLY) + escapePod;
    // A side without a template of its own uses the plain name.
    if (!engine().templates.find(kind)) kind = escapePod;
    std::vector<ShipController*> pods;
    for (int i = 0; i < count; ++i) {
        Vector3 angles{float(Random::whole(-90, 90)), float(Random::whole(-90, 90)), float(Random::whole(-90, 90))};
        SceneObject& object =
            scene().instantiate(kind, {.position = wreck.transform().position(), .rotation = fromAngles(angles)});
        auto& pod = object.require<ShipController>();
        const Ship* record = Ship::named(kind);
        // A delay of 2 and a duration of 1.5 are passed on as 3.5.
        object.require<EscapePodController>().leave(record ? *record : pod.ship,
                                                    wreck.explosionDelay() + wreck.explosionDuration);
        if (auto* registry = ShipInstanceManager::instance())
            registry->add(pod, addAsNeutral ? Faction::Neutral : pod.faction());
        if (auto* tracking = BattleTrackingService::instance()) ++tracking->session.escapePodsSpawned;
        pods.push_back(&pod);
    }
    // Raised once, with an empty list when count is 0.
    onEscapePodsLaunched.raise(pods);
}
