// How the bot leads the squadrons of its own ship.

#include "battle_ui/controls/ability_ui_controller.h"
#include "battle_ui/controls/squadron_select_view_controller.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "devtools/bot/bot_player.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/ship_carrier_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

/// Below these parts of its hull and of its rounds, a squadron comes home: the next one that starts is whole.
static constexpr float leastHull = 0.35f, leastAmmo = 0.1f;

/// Squadrons that are better against missiles than against ships stay with their carrier.
static bool isEscort(float antiStrike, float antiCapital) { return antiStrike > antiCapital; }
static bool isEscort(const FighterGroupController& squadron) {
    return isEscort(squadron.fighter.display.statAntiStrike, squadron.fighter.display.statAntiCapital);
}

static bool isSpent(const FighterGroupController& squadron) {
    return squadron.currentHp() < leastHull * squadron.maxHp() ||
           float(squadron.totalAmmo()) < leastAmmo * float(squadron.maxAmmo());
}

static bool needsOrder(const FighterGroupController& squadron) {
    if (!squadron.isOut() || squadron.docking.isDocking() || squadron.docking.isComingAboard()) return false;
    return isSpent(squadron) || (!isEscort(squadron) && !squadron.isOrderedToAttack());
}

/// A carrier sends out its squadrons long before an enemy is near.
double BotPlayer::launchSquadrons(ShipController& flagship) {
    constexpr float quickest = 2, slowest = 6;
    const auto* carrier = ShipCarrierController::of(flagship);
    if (fires && isAtHelm() && carrier && !carrier->launchError() &&
        ShipInstanceManager::instance()->hasActiveEnemyShips() && !PlayerCommand::current().isAnyAwaitingInteraction())
        watch.press(engine(), "useAbility");
    return Random::real(quickest, slowest);
}

/// One squadron of those that are out guards the carrier, and all others are for its enemies: the bars in the list tell
/// them apart.
bool BotPlayer::chooseSquadron() {
    const auto* picker = SquadronSelectViewController::instance();
    if (!picker || !picker->isOpen()) return false;
    const auto* carrier = ShipCarrierController::of(*ShipInstanceManager::flagship());
    const bool hasEscort = std::ranges::any_of(carrier->launchedSquadrons(), [](auto* it) { return isEscort(*it); });
    std::vector<int> wanted;
    for (int i = 0; const SquadronChoice& choice : picker->model.squadrons) {
        if (isEscort(choice.antiStrike, choice.antiCapital) != hasEscort) wanted.push_back(i);
        ++i;
    }
    if (!wanted.empty()) BotHands::press(engine(), "choose", Random::pick(wanted));
    return BotHands::press(engine(), "launch") || BotHands::press(engine(), "cancel");
}

/// The bot selects a squadron that needs an order, gives it one, and takes its own ship again. Whoever attacks or
/// guards is aggressive by itself, so nobody needs another stance.
double BotPlayer::leadSquadrons(ShipController& flagship) {
    constexpr double considers = 2, soon = 0.3;
    const PlayerCommand& command = PlayerCommand::current();
    const auto units = command.units();
    if (isAtHelm()) {
        const auto* carrier = ShipCarrierController::of(flagship);
        for (size_t i = 0; fires && carrier && i < units.size(); ++i) {
            const auto* squadron = units[i]->get<FighterGroupController>();
            if (!squadron || squadron->carrierController != *carrier || !needsOrder(*squadron)) continue;
            BotHands::press(engine(), "UnitRow", int(i));
            return soon;
        }
        return considers;
    }
    const auto* squadron = command.selectedUnit()->get<FighterGroupController>();
    if (!squadron || !needsOrder(*squadron) || ordersGiven++ > 0) {
        ordersGiven = 0;
        BotHands::press(engine(), "UnitRow");
        return considers;
    }
    if (isSpent(*squadron)) {
        const auto& buttons = AbilityUIController::instance()->model.buttons;
        const auto home = std::ranges::find(buttons, "ability_dock_fighter_group", &AbilityButton::id);
        watch.press(engine(), "useAbility", int(home - buttons.begin()));
    } else if (const ShipController* prey = preyOfSquadrons(flagship)) {
        hands.sendShip(engine(), squadron->transform().position(), prey->transform().position());
    }
    return soon;
}
