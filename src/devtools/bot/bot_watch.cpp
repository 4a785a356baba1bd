#include "devtools/bot/bot_watch.h"

#include <algorithm>

#include "abilities/modules/ability_controller.h"
#include "battle_ui/controls/support_power_picker_view_controller.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "battle_ui/displays/weapon_select_ui_controller.h"
#include "battle_ui/marks/enemy_ship_pointer_controller.h"
#include "battle_ui/marks/ship_marks_ui_controller.h"
#include "combat/battle_mission.h"
#include "combat/battle_tracking_service.h"
#include "combat/battle_view.h"
#include "combat/player_command.h"
#include "combat/player_input.h"
#include "combat/player_unit.h"
#include "devtools/bot/bot_hands.h"
#include "engine/engine.h"
#include "foundation/motion/patrol.h"
#include "missions/frame/guide.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "ships/player_target.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static void report(const std::string& what) {
    const std::string name = BattleMission::current().missionName();
    const int seconds = int(BattleTrackingService::current().session.gameTime);
    logError(BotWatch::subject, name + ", second " + std::to_string(seconds) + ": " + what);
}

/// Whether the player sees the battle and nothing else: no film, no talk, no lesson.
static bool isFree() {
    return isPlayerInputEnabled() && !BattleView::current().displaysOff.held() && Guide::lit().empty();
}

void BotWatch::look() {
    constexpr int tooLong = 20;
    PlayerCommand::current().onSent.subscribe(*this, [this](PlayerUnit& unit) {
        if (!unit.pursuit().whom) ordered.insert(unit.number());  // whom it was to attack may be sunk at once
    });
    BattleView::current().onStoryBegun.subscribe(*this, [this] { ordered.clear(); });
    if (!isFree()) return;
    auto before = std::exchange(refusals, {});
    for (const auto& found : {hiddenEnemies(), idleUnits()})
        for (const Refusal& refusal : found)
            if ((refusals[refusal] = before[refusal] + 1) == tooLong) report(refusal.second);
}

/// What of all that leads a player to an enemy is missing; nothing when he has all of it.
static std::string missingAt(const ShipController& enemy) {
    const auto* names = ShipMarksUIController::instance();
    const auto* arrows = EnemyShipPointerController::instance();
    if (!std::ranges::count(PlayerTarget::candidates(), &enemy)) return "cannot be aimed at";
    if (UnitLooks::enemyAt(enemy.transform().position()) != &enemy) return "cannot be clicked on";
    if (UnitLooks::isFlagshipShortSighted()) return "";
    if (names && !std::ranges::count(names->model.marks, &enemy.object(), [](auto& it) { return it.ship.get(); }))
        return "has no name";
    if (arrows && arrows->customEnemies.empty() &&
        !std::ranges::count(arrows->model.pointers, &enemy.object(), [](auto& it) { return it.target.get(); }))
        return "has no arrow";
    return "";
}

std::vector<BotWatch::Refusal> BotWatch::hiddenEnemies() const {
    std::vector<Refusal> found;
    if (PlayerCommand::current().othersFight.held()) return found;
    for (const ShipController* enemy : ShipInstanceManager::instance()->units(Faction::Enemy)) {
        if (!UnitLooks::isMarked(*enemy) || !enemy->npcEnabled()) continue;
        if (const std::string missing = missingAt(*enemy); !missing.empty())
            found.emplace_back(enemy->number(),
                               enemy->object().title() + " " + enemy->ship.display.nameOrUnknown() + " " + missing);
    }
    return found;
}

/// Ships fire by themselves, so an order is to go; squadrons may also have found somebody to fight. Who is sent into a
/// hull that he touches has arrived.
std::vector<BotWatch::Refusal> BotWatch::idleUnits() {
    constexpr float leastWay = 0.05f, there = 10, toBow = 10;
    std::vector<Refusal> found;
    const PlayerCommand& command = PlayerCommand::current();
    for (const PlayerUnit* unit : command.units()) {
        const Vector3 here = unit->object().transform.position();
        const Vector3 bow = here + unit->object().transform.forward() * toBow;  // it also moves when a ship turns
        const bool isMoving = distance(std::exchange(bows[unit->number()], bow), bow) > leastWay;
        const auto way = unit->way();
        const bool hasCourse = !way.empty() || unit->pursuit().whom;
        const bool isThere =
            unit->require<Patrol>().didFinishWaypoints || (!way.empty() && distance(here, way.front()) < there);
        const auto* squadron = unit->get<FighterGroupController>();
        const bool isFighting = squadron && squadron->isInCombat();
        if ((hasCourse && isMoving) || isThere || isFighting || !command.takesOrders(*unit))
            ordered.erase(unit->number());
        else if (hasCourse || ordered.contains(unit->number()))
            found.emplace_back(unit->number(), unit->shownName() + " has taken an order, and stays where it is");
    }
    return found;
}

/// What a press changes at once, if it does anything: something begins, opens, or has to cool down.
static auto situation(Scene& scene) {
    float cooldowns = 0;
    for (const AbilityController* module : scene.all<AbilityController>()) cooldowns += module->remainingCooldownTime();
    const auto* missiles = WeaponSelectUIController::instance();
    const auto* support = SupportPowerPickerViewController::instance();
    return std::tuple(Owner::living(), cooldowns, missiles && missiles->isOverlayVisible(),
                      support && support->isOpen());
}

/// What has changed since the button was painted may refuse one press, but not one after the other. A way out that is
/// barred says so.
bool BotWatch::press(Engine& engine, const char* button, int number) {
    constexpr int tooOften = 3;
    const auto before = situation(engine.scene());
    if (!BotHands::press(engine, button, number)) return false;
    const std::string name = std::string(button) + " " + std::to_string(number);
    const auto* wayOut = EscapeTimerUIController::instance();
    if (situation(engine.scene()) != before || (wayOut && wayOut->barred.held())) idlePresses.erase(name);
    else if (++idlePresses[name] == tooOften) report("the button " + name + " is shown as ready, and does nothing");
    return true;
}
