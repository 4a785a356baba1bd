/*
 * Each frame the button's icon and title follow the hazard of the current mission, and a press
 * opens a question that explains it. The two paths meet in the popup scope: the slow time, the
 * hold on the keyboard and the question all belong to it, so that one reset, by the answer or by
 * the frame, ends them together.
 */
#include "battle_ui/overlays/battle_hazard_button.h"

#include "combat/battle_mission.h"
#include "combat/battle_stage.h"
#include "combat/battle_view.h"
#include "combat/player_command.h"
#include "combat/time_scale_service.h"

static const RegisterComponent<BattleHazardButton> registered;

using Outlaws::HazardType;

HazardType BattleHazardButton::getCurrentHazardType() {
    auto* battle = BattleMission::instance();
    // Without a mission there is no hazard, which hides the icon rather than failing.
    return battle ? battle->missionConfig.getHazardType() : HazardType::None;
}

std::string BattleHazardButton::getHazardSuffixId(HazardType type) {
    switch (type) {
    case HazardType::None: break;
    case HazardType::SolarFlare: return "solar_flare";
    case HazardType::ToxicSpill: return "toxic_spill";
    case HazardType::FastAsteroids: return "fast_asteroids";
    case HazardType::EMStorm: return "em_storm";
    case HazardType::Minefield: return "minefield";
    case HazardType::GasNebula: return "gas_nebula";
    }
    return "";
}

void BattleHazardButton::onFrame(float) {
    const std::string hazard = getHazardSuffixId(getCurrentHazardType());
    model.icon = hazard.empty() ? "" : "hazard_" + hazard;
    model.title = "hazard_title_" + hazard;
    const bool isSomethingToWatch = BattleView::current().displaysOff.held();
    // The popup gives way without an answer once the displays are held off, the battle is over or
    // the flagship is lost.
    if (isSomethingToWatch || BattleStage::isOver() || PlayerCommand::current().isFlagshipLost()) popup.reset();
}

void BattleHazardButton::presentHazardInfo() {
    const std::string hazard = getHazardSuffixId(getCurrentHazardType());
    // A second press must stop here: emplacing again would destroy the scope that the open
    // question belongs to.
    if (hazard.empty() || popup || !engine().interface) return;
    popup.emplace();
    TimeScaleService::quarterTime(*popup);
    engine().input.keyboardOff.hold(*popup);
    engine().interface->ask(*popup,
                            {.title = "hazard_title_" + hazard,
                             .text = "hazard_description_" + hazard,
                             .answers = {"btn_close"},
                             .picture = "Levels/Hazards/" + hazard},
                            [this](int) { popup.reset(); });
}
