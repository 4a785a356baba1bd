/*
 * Brings pickups into the battle from beside the picture and bursts them when it ends. When a
 * spawn falls due, a kind is drawn, its own frequency rolled and a place sought; if one of these
 * fails, that turn passes without a pickup. The rest works on the pickups below this object in the
 * scene.
 */
#include "battle/field/pickup_spawn_controller.h"

#include "battle/field/pickup_controller.h"
#include "combat/battle_environment_service.h"
#include "combat/battle_mission.h"
#include "combat/battle_stage.h"
#include "engine/math/random.h"

static const RegisterComponent<PickupSpawnController> registered;

/// Outside of the picture, in pixels.
static constexpr float besidePicture = 200;

void PickupSpawnController::onStart() {
    if (auto* mission = BattleMission::instance(); mission && mission->missionConfig.pickup)
        setup(*mission->missionConfig.pickup);
    if (auto* stage = BattleStage::instance())
        stage->onBattleStateEntered.subscribe(*this, [this](BattleState state) {
            if (state == BattleState::DidEnd) destroyAllPickups(true);
        });
}

/// What the player could never reach would lie there for ever, and take the place of others.
void PickupSpawnController::onSpawnDue() {
    const SceneObject* kind = drawKind();
    // With a spawnFrequency of 0.25, about one drawn kind in four gets past this line.
    if (!kind || !Random::chance(kind->require<PickupController>().pickup.spawnFrequency)) return;
    const auto place = placeBesidePicture(besidePicture);
    const auto* field = BattleEnvironmentService::instance();
    // Without an environment service there is no field to test against, so the place found is good
    // enough.
    if (place && (!field || field->isPointInPlayerMoveField(*place))) spawn(*kind, *place);
}

std::vector<PickupController*> PickupSpawnController::pickupInstances() const {
    return object().allInChildren<PickupController>(Which::All);
}

void PickupSpawnController::destroyAllPickups(bool disableSound) {
    for (PickupController* pickup : pickupInstances()) {
        // Silenced first, because the next call already sets off the burst.
        if (disableSound) pickup->silence();
        pickup->onDestroyPickup(true);
    }
}

void PickupSpawnController::toggleAllPickups(bool isEnabled) {
    for (PickupController* pickup : pickupInstances()) pickup->setEnabled(isEnabled);
}
