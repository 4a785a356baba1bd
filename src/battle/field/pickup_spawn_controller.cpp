#include "battle/field/pickup_spawn_controller.h"

#include "battle/field/pickup_controller.h"
#include "combat/battle_environment_service.h"
#include "combat/battle_mission.h"
#include "engine/math/random.h"

static const RegisterComponent<PickupSpawnController> registered;

/// Outside of the picture, in pixels.
static constexpr float besidePicture = 200;

void PickupSpawnController::setup(const MissionPickups& settings) { take(settings); }

void PickupSpawnController::onStart() {
    DriftSpawner::onStart();
    if (auto* mission = BattleMission::instance(); mission && mission->missionConfig.pickup)
        setup(*mission->missionConfig.pickup);
}

/// What the player could never reach would lie there for ever, and take the place of others.
void PickupSpawnController::onSpawnDue() {
    const SceneObject* kind = drawKind();
    if (!kind || !Random::chance(kind->require<PickupController>().pickup.spawnFrequency)) return;
    const auto place = placeBesidePicture(besidePicture);
    const auto* field = BattleEnvironmentService::instance();
    if (place && (!field || field->isPointInPlayerMoveField(*place))) spawn(*kind, *place);
}

void PickupSpawnController::clear() {
    for (PickupController* pickup : object().allInChildren<PickupController>(Which::All)) {
        pickup->silence();
        pickup->onDestroyPickup(true);
    }
}
