// What a player has besides guns and missiles: the modules of his ship, and support.

#include "abilities/support/support_power_controller.h"
#include "battle/support_service.h"
#include "campaign/e0m0/long_gun_ui_controller.h"
#include "combat/player_command.h"
#include "devtools/bot/bot_player.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

/// The bot uses modules and support on enemies that are this near.
static constexpr float usefulDistance = 90;

static const ShipController* opponentNear(const ShipController& flagship) {
    return ShipInstanceManager::instance()->findClosestEnemyShip(flagship.transform().position(), usefulDistance);
}

/// Lays the long gun on any enemy that it has not marked yet.
double BotPlayer::layLongGun(const LongGunUIController& gun) {
    constexpr double considers = 0.7;
    std::vector<Vector3> open;
    for (const LongGunModel::Mark& mark : gun.model.marks)
        if (mark.isEnemy && !mark.isLocked) open.push_back(mark.place->transform.position());
    hands.fireAt(engine(), open.empty() ? Vector3() : Random::pick(open));
    return considers;
}

/// Supplies come to its own side, all else to the enemy.
double BotPlayer::placeAimed(ShipController& flagship) {
    constexpr double soon = 0.1;
    if (!PlayerCommand::current().isAnyAwaitingInteraction()) return 0;
    if (auto* gun = LongGunUIController::instance(); gun && gun->running()) return layLongGun(*gun);
    const auto* support = SupportService::instance();
    const SupportPowerController* power = support ? support->placing() : nullptr;
    // The nuke spares nobody, and a fight leaves no room to get out of its way.
    if (power && power->supportPower.prefabName == "support_power_nuke_strike") {
        BotHands::press(engine(), "cancelPlacement");
        return soon;
    }
    const ShipController* enemy = opponentNear(flagship);
    const bool isForUs = !enemy || (power && power->supportPower.type == SupportPowerType::Supply);
    constexpr float beside = 25;
    const Vector2 aside = Random::onCircle(beside);
    const Vector3 point =
        isForUs ? flagship.transform().position() + Vector3{aside.x, 0, aside.y} : enemy->transform().position();
    hands.fireAt(engine(), {point.x, 0, point.z});
    return soon;
}

double BotPlayer::useModules(ShipController& flagship) {
    constexpr int mostModules = 4;
    constexpr float quickest = 1, slowest = 5;
    if (fires && isAtHelm() && opponentNear(flagship) && !PlayerCommand::current().isAnyAwaitingInteraction())
        watch.press(engine(), "useAbility", Random::whole(0, mostModules));
    return Random::real(quickest, slowest);
}

/// The bot has saved up for something, and takes whatever support it can pay.
double BotPlayer::callSupport(ShipController& flagship) {
    constexpr int kinds = 8;
    constexpr float quickest = 10, slowest = 30;
    const PlayerCommand& command = PlayerCommand::current();
    if (!fires || command.supportPoints < 1 || !opponentNear(flagship) || command.isAnyAwaitingInteraction()) return 1;
    if (!watch.press(engine(), "pickSupport")) return 1;
    if (!BotHands::press(engine(), "choosePower", Random::whole(0, kinds)) && !BotHands::press(engine(), "choosePower"))
        BotHands::press(engine(), "closeSupport");
    return Random::real(quickest, slowest);
}
