/*
 * Fills the bar of module buttons anew each frame from the selected unit, or from the flagship
 * when none is selected. modules() decides which modules have a button and in which order, and
 * both onFrame() and press() ask it, so a slot means the same place in both. show() copies the
 * state of one module into its button and gives the cue when a unique one becomes ready. A
 * mission's own button is added behind them and answers with its own event.
 */
#include "battle_ui/controls/ability_ui_controller.h"

#include <algorithm>
#include <cmath>

#include "abilities/modules/ability_controller.h"
#include "battle_ui/controls/unit_select_ui_controller.h"
#include "battle_ui/dialogue/scenario_ui_controller.h"
#include "battle_ui/unit_looks.h"
#include "combat/battle_stage.h"
#include "combat/battle_view.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"

static const RegisterComponent<AbilityUIController> registered;

/// Less of a cooldown counts as its end.
static constexpr float cooldownSkipRatio = 0.02f;
/// Seconds that the text can still show.
static constexpr float shortestTime = 0.1f;

void AbilityButton::fields(Fields& f) {
    f("isEmpty", isEmpty);
    f("id", id);
    f("icon", icon);
    f("key", key);
    f("colour", colour);
    f("cost", cost);
    f("price", price);
    f("cooldown", cooldown);
    f("seconds", seconds);
    f("canPress", canPress);
    f("isReady", isReady);
    f("isAiming", isAiming);
    f("isActive", isActive);
    f("isDisabled", isDisabled);
    f("cues", cues);
}

AbilityUIController::AbilityUIController() : UIController("BattleAbilities") {
    on("useAbility", &AbilityUIController::press);
}

std::vector<AbilityController*> AbilityUIController::modules() const {
    const PlayerCommand& command = PlayerCommand::current();
    const PlayerUnit* unit = command.selectedUnit() ? command.selectedUnit() : command.flagship();
    auto* list = UnitSelectUIController::instance();
    // A dead unit has no buttons, and neither has any unit while the list of units exists but has
    // no rows.
    if (!unit || unit->isDead() || (list && !list->hasRows())) return {};
    std::vector<AbilityController*> pressed = unit->object().allInChildren<AbilityController>(Which::All);
    std::erase_if(pressed, [](auto* module) { return module->ability.type == AbilityModuleType::Passive; });
    if (pressed.size() > buttonCount) pressed.resize(buttonCount);
    std::vector<AbilityController*> ordered;
    // Two passes keep the modules in their found order within each group: A, B unique, C, D unique
    // becomes B, D, A, C.
    for (bool isUnique : {true, false})
        for (AbilityController* module : pressed)
            if (module->ability.isUnique == isUnique) ordered.push_back(module);
    return ordered;
}

/// Whether the player hears that a module is ready. While people talk, he does not look at his buttons.
static bool isHeard() {
    auto* talk = ScenarioUIController::instance();
    return !BattleView::current().displaysOff.held() && !(talk && talk->isUIVisible());
}

void AbilityUIController::onFrame(float) {
    const std::vector<AbilityController*> shown = modules();
    // Must be known before the loop, since show() reads it to decide which buttons can be pressed.
    model.isAiming = std::ranges::any_of(shown, &AbilityController::isAiming);
    // Resized and not cleared, so that the count of cues in a slot lives on from frame to frame.
    // This also removes the mission's button of the last frame, which is added afresh below.
    model.buttons.resize(shown.size());
    for (size_t i = 0; i < shown.size(); ++i) {
        model.buttons[i].slot = i;
        model.buttons[i].key = "module" + std::to_string(i + 1);
        show(model.buttons[i], *shown[i]);
    }
    if (!missionButton || !UnitLooks::isFlagshipShown()) return;
    model.buttons.push_back(*missionButton);
    model.buttons.back().key = "missionModule";
}

void AbilityUIController::show(AbilityButton& button, const AbilityController& module) {
    const Ability& ability = module.ability;
    button.isEmpty = !module.object().active();
    button.id = ability.prefabName;
    button.icon = ability.display.iconPath;
    button.colour = ability.isUnique ? "Unique" : "Active";
    button.cost = int(std::ceil(module.apCost()));
    button.price = module.hasEnoughAp() ? "ice" : "TooDear";
    button.seconds = module.remainingCooldownTime() < shortestTime ? 0 : module.remainingCooldownTime();
    button.cooldown = module.remainingCooldown() > cooldownSkipRatio ? module.remainingCooldown() : 0;
    button.isAiming = module.isAiming();
    button.isActive = module.isActive();
    button.isDisabled = module.isDisabled();
    button.isReady = module.canUse();
    // While one module waits for its point, only that one can be pressed, which calls the aiming
    // off; the others are blocked even if they are ready.
    button.canPress = button.isAiming || (button.isReady && !model.isAiming);
    const int number = module.object().number();
    // The set makes the cue sound once for each time a module becomes ready, and leaving it here
    // arms the next one. The insertion comes first in the condition below, so a module that gets
    // ready during a talk is noted silently and not announced afterwards.
    if (!button.isReady) ready.erase(number);
    else if (ready.insert(number).second && ability.isUnique && BattleStage::isFought() && isHeard()) {
        ++button.cues;
        playSound("Sound/ui_ready");
    }
}

void AbilityUIController::press(const AbilityButton& button) {
    if (PlayerCommand::current().areOrdersLate()) return playSound("Sound/ui_not_ready");
    if (missionButton && button.id == missionButton->id) return onMissionBtnPressed.raise();
    const std::vector<AbilityController*> shown = modules();
    // The modules are asked for again, as the unit may have changed since the button was drawn; a
    // slot past the end is ignored. The event follows only if the module accepted.
    if (button.slot < shown.size() && shown[button.slot]->use()) onAbilityBtnPressed.raise(int(button.slot));
}
