/*
 * Fills the model of the reticles in each frame from the player's command, the target and the
 * camera. onFrame() first empties what may have to vanish and leaves early without a target or in
 * movement mode; showTarget() then sets the brackets and their buttons. Between frames, lastTarget
 * tells a new target from the old one.
 */
#include "battle_ui/marks/target_reticle_view_holder.h"

#include "battle_ui/displays/target_ui_controller.h"
#include "combat/player_command.h"
#include "foundation/records/game_settings.h"
#include "foundation/saves/prefs_service.h"
#include "ships/player_target.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<TargetReticleViewHolder> registered;

/// In units of the interface: the brackets around what is no ship, and the square when a lock begins.
static constexpr float plainSize = 48, widestLock = 3 * plainSize;
static constexpr float faintButtons = 0.25f;
/// From this height of the camera on, one's own ship is hard to find.
static constexpr float hintHeight = 200;

void TargetReticleModel::fields(Fields& f) {
    f("target", target);
    f("selectedUnit", selectedUnit);
    f("size", size);
    f("locks", locks);
    f("buttons", buttons);
    f("isLocking", isLocking);
    f("lockPlace", lockPlace);
    f("lockSize", lockSize);
    f("isLeading", isLeading);
    f("leadPlace", leadPlace);
}

TargetReticleViewHolder::TargetReticleViewHolder() : UIController("BattleReticle") {
    screen.on("previousTarget", [] { PlayerTarget::previous(); });
    screen.on("nextTarget", [] { PlayerTarget::next(); });
}

void TargetReticleViewHolder::onFrame(float) {
    model.target = nullptr;
    model.selectedUnit = nullptr;
    model.isLocking = false;
    const PlayerCommand& command = PlayerCommand::current();
    model.isLeading = command.leadPoint.has_value();
    // Without a lead point the last place stays in the model, and isLeading alone says that it
    // does not count.
    model.leadPlace = command.leadPoint.value_or(model.leadPlace);
    SceneObject* target = command.target();
    if (!target || command.isInMovementMode()) return;
    showTarget(*target);
    auto* card = TargetUIController::instance();
    if (auto place = card ? card->preLockPos() : std::nullopt) {
        model.isLocking = true;
        model.lockPlace = *place;
        // The square shrinks from 144 at the start to 72 at half the progress, and to 0 at the
        // end.
        model.lockSize = widestLock * (1 - card->preLockProgress());
    }
    bool isFarAbove = engine().cameras.view().eye.position.y > hintHeight;
    if (isFarAbove && UnitLooks::isFlagshipSelected() && PrefsService::gameSettings().gameplay.enableUnitSelectHint)
        model.selectedUnit = ShipInstanceManager::flagship()->object();
}

void TargetReticleViewHolder::showTarget(SceneObject& target) {
    ShipController* unit = PlayerTarget::unit();
    // Leaving here keeps model.target empty, as onFrame() has just cleared it.
    if (!target.active() || (unit && unit->isDeadOrDestroyed())) return;
    model.target = target;
    // Stores the new target and compares the old one in one step. Losing a target does not clear
    // lastTarget: A, nobody, A counts one lock, while A, B, A counts three.
    if (std::exchange(lastTarget, Handle(target)) != target) ++model.locks;
    model.size = unit ? 2 * UnitLooks::reachOnScreen(*unit) : plainSize;
    const ShipInstanceManager* units = ShipInstanceManager::instance();
    const bool isAiming = PlayerCommand::current().isAnyAwaitingInteraction();  // the next click is for the ice
    // With labels on and no click awaited, two enemies give 1; a single one, or none, gives 0.25.
    if (isAiming || !PrefsService::gameSettings().gameplay.enableTargetReticleLabels) model.buttons = 0;
    else model.buttons = units && units->enemyInstanceCount() > 1 ? 1 : faintButtons;
}
