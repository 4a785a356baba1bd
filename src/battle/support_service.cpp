/*
 * Pays out support points over time and hands out the powers that they buy. One object for each
 * playable power is made as a child when the service starts, and the lookups search those children
 * instead of keeping a list. A timer then adds points each second, at a base rate multiplied by
 * how hard the fight is.
 */
#include "battle/support_service.h"

#include <algorithm>

#include "abilities/support/support_power_controller.h"
#include "battle/battle_intensity_service.h"
#include "combat/battle_mission.h"
#include "combat/battle_stage.h"
#include "combat/player_command.h"
#include "combat/time_scale_service.h"
#include "engine/engine.h"
#include "foundation/saves/prefs_service.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<SupportService> registered;

static constexpr double regenSeconds = 1;

/// Reinforcements that have no template yet are left out.
void SupportService::onStart() {
    for (const SupportPower& power : PrefsService::playableSupportPowers())
        if (const SceneObject* original = engine().templates.find(power.prefabName))
            scene().instantiate(*original, {.parent = &object()}).require<SupportPowerController>().supportPower =
                power;
    // In real time: slow motion is no loss. But nothing comes while the battle stands still.
    every(*this, regenSeconds, [this] { regenerate(); }, Timeline::Real);
}

std::vector<SupportPowerController*> SupportService::powers() const {
    const auto* battle = BattleMission::instance();
    // Without a BattleMission nothing is forbidden, and the children are returned.
    if (battle && !battle->missionConfig.allowSupportPowers) return {};
    return object().allInChildren<SupportPowerController>();
}

SupportPowerController* SupportService::placing() const {
    const auto all = powers();
    const auto found = std::ranges::find_if(all, &SupportPowerController::isCancellable);
    return found == all.end() ? nullptr : *found;
}

void SupportService::regenerate() {
    if (BattleStage::isFought() && TimeScaleService::timeScale() > 0)
        PlayerCommand::current().addSupportPoints(float(regenSeconds) * baseSpRegen * regenMultiplier());
}

static float byIntensity() {
    const auto* service = BattleIntensityService::instance();
    // A missing service counts as Low, which adds nothing.
    switch (service ? service->intensity() : BattleIntensity::Low) {
    case BattleIntensity::High: return 1.25f;
    case BattleIntensity::Moderate: return 1.15f;
    default: return 1;
    }
}

static float byHull(const ShipController& flagship) {
    constexpr float weak = 0.35f, hurt = 0.75f;
    const float left = flagship.currentHitPoints() / flagship.ship.getMaxHp();
    // Both limits count as the worse or better side: 0.35 gives 1.5, 0.5 gives 1.25 and 0.75 gives
    // 1. A flagship with nothing left earns no bonus.
    return left <= 0 || left >= hurt ? 1 : left <= weak ? 1.5f : 1.25f;
}

static float byAmmunition() {
    constexpr int few = 10;
    const auto* weapons = PlayerWeaponController::instance();
    return weapons && weapons->currentTotalAmmoCount() < few ? 1.5f : 1;
}

float SupportService::regenMultiplier() const {
    const auto* units = ShipInstanceManager::instance();
    const int enemies = units ? units->enemyInstanceCount() : 0;
    // This also covers a missing manager, so `units` can be used below without another check.
    if (enemies == 0) return 0;
    const float byNumbers = enemies > 2 ? 1.25f : enemies == 2 ? 1.15f : 1;
    const ShipController* flagship = units->playerShip();
    const float byShip = flagship ? byHull(*flagship) * flagship->buff(BuffType::SpRegen) : 1;
    // At worst, before the buff, 1.25 * 1.5 * 1.25 * 1.5 is about 3.5, so a point comes in some 11
    // seconds instead of 40.
    return byIntensity() * byShip * byNumbers * byAmmunition();
}
