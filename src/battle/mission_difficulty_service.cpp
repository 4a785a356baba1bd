#include "battle/mission_difficulty_service.h"

#include <cmath>

#include "battle/mission_config_service.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/records/projectile.h"
#include "foundation/records/turret.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/templates/runtime_prefab_service.h"
#include "ships/ship_controller.h"
#include "ships/ship_extensions.h"
#include "ships/ship_instance_manager.h"
#include "weapons/base_weapon_controller.h"
#include "weapons/ship_turrets_manager.h"
#include "weapons/turret_controller.h"

namespace {

/// What a difficulty multiplies things by.
struct Factors {
    /// Armour, repairs, guns, missiles and, of enemies, engines.
    float enemyStrength, friendlyStrength;
    /// The levels of their guns and missiles, from those of the player's.
    float weaponLevel;
    float enemyReload, friendlyReload;
    float enemyDamageReceived, missileSpeed;
    float enemyRecord;
    float obstacleDelay, pickupDelay;
    /// How much the level of the player's ship counts for the hulls of enemies.
    float playerLevelWeight;
};

constexpr Factors normal{.enemyStrength = 0.9f,
                         .friendlyStrength = 0.6f,
                         .weaponLevel = 0.4f,
                         .enemyReload = 1.2f,
                         .friendlyReload = 4,
                         .enemyDamageReceived = 1,
                         .missileSpeed = 1,
                         .enemyRecord = 0.9f,
                         .obstacleDelay = 1,
                         .pickupDelay = 1,
                         .playerLevelWeight = 0.5f};
constexpr Factors hard{.enemyStrength = 1.2f,
                       .friendlyStrength = 0.35f,
                       .weaponLevel = 0.85f,
                       .enemyReload = 0.8f,
                       .friendlyReload = 6,
                       .enemyDamageReceived = 0.6f,
                       .missileSpeed = 1.25f,
                       .enemyRecord = 1.1f,
                       .obstacleDelay = 0.75f,
                       .pickupDelay = 1.5f,
                       .playerLevelWeight = 1};

constexpr float hullPerPlayerLevel = 0.00375f;
constexpr float npcAccuracy = 0.5f;
constexpr float oneShotWeaponLevel = 1.2f, oneShotOffense = 1.25f;
constexpr float threatPerSector = 0.05f, hardThreatPerSector = 0.1f;
/// However long a run lasts, armour lets something through.
constexpr float mostResistance = 0.95f;

const Factors& factorsOf(MissionDifficulty difficulty) {
    return difficulty == MissionDifficulty::Normal ? normal : hard;
}

/// None without any.
template <class Item> std::optional<float> averageLevel(std::vector<const Item*> items) {
    std::erase(items, nullptr);
    if (items.empty()) return {};
    float sum = 0;
    for (const Item* item : items) sum += float(item->display.level);
    return sum / float(items.size());
}

/// How far the player has come.
struct Progress {
    Progress() = default;
    explicit Progress(const Ship& flagship) : shipLevel(float(flagship.display.level)) {
        std::vector<const Projectile*> missiles;
        for (auto& [name, ammo] : flagship.ammoLoadout) missiles.push_back(RuntimePrefabService::projectileFor(name));
        missileLevel = averageLevel(missiles);
        turretLevel = averageLevel(ShipExtensions::getTurretLoadout(flagship));
    }
    float offense() const { return shipLevel * 0.035f * (PrefsService::isOneShotContext() ? oneShotOffense : 1); }
    float defense() const {
        return missileLevel.value_or(0) * 0.25f + turretLevel.value_or(1) * 0.005f + shipLevel * 0.0025f;
    }

    float shipLevel = 0;
    std::optional<float> turretLevel, missileLevel;
};

void applyBuffs(ShipBuffController& store, const Factors& factors, Faction side, const Progress& player) {
    auto bySide = [&](float enemy, float friendly, float neutral) {
        return side == Faction::Enemy ? enemy : side == Faction::Friendly ? friendly : neutral;
    };
    float strength = bySide(factors.enemyStrength, factors.friendlyStrength, 1);
    float defense = bySide(player.defense(), 0, 0), speed = bySide(factors.enemyStrength, 1, 1);
    using enum BuffType;
    for (auto [type, factor] : {std::pair{ArmorHpMax, defense + strength},
                                {ArmorDmgResist, defense * 0.1f + strength},
                                {SubsystemRepair, defense * 0.1f + strength},
                                {TurretDamage, strength + bySide(player.offense(), 0, 1)},
                                {BaseDamageReceived, bySide(factors.enemyDamageReceived, 1, 1)},
                                {WeaponReload, bySide(factors.enemyReload, factors.friendlyReload, 1)},
                                {WeaponDamage, strength},
                                {WeaponSpeed, factors.missileSpeed},
                                {WeaponSubsystemDmg, strength},
                                {ForwardSpeed, speed},
                                {RotateSpeed, speed}})
        store.applyBuff(type, factor, BuffUpdateMethod::Multiply);
}

/// Levels make their guns hit harder, but neither faster nor farther.
void raise(TurretController& gun, int level) {
    Turret turret = gun.turret;
    if (const Turret* kind = turret.level1()) turret.upgrade = kind->upgrade;
    turret.upgrade.reloadTimeGrowth = turret.upgrade.rangeGrowth = 1;
    turret = Turret::getAtLevel(level, turret);
    turret.accuracy *= npcAccuracy;
    gun.setup(turret);
}

void raise(BaseWeaponController& tubes, int level) {
    for (WeaponMagazine& magazine : tubes.magazines) {
        Projectile& missile = magazine.projectile;
        if (const Projectile* kind = missile.level1()) missile.upgrade = kind->upgrade;
        missile.upgrade.reloadTimeGrowth = 1;
        missile = Projectile::getAtLevel(level, missile);
    }
}

/// Those that it has, and all that it will get.
void raiseWeapons(ShipController& unit, const Factors& factors, const Progress& player) {
    float share = factors.weaponLevel * (PrefsService::isOneShotContext() ? oneShotWeaponLevel : 1);
    if (auto* guns = unit.get<ShipTurretsManager>()) {
        auto raiseGun = [level = int(player.turretLevel.value_or(1) * share)](TurretController& gun) {
            raise(gun, level);
        };
        for (TurretController* gun : guns->currentTurretControllers()) raiseGun(*gun);
        guns->onTurretSpawned.subscribe(unit, raiseGun);
    }
    if (auto* tubes = unit.get<BaseWeaponController>()) {
        auto raiseMissiles = [tubes, level = int(player.missileLevel.value_or(1) * share)] { raise(*tubes, level); };
        raiseMissiles();
        tubes->onWeaponsBuilt.subscribe(*tubes, raiseMissiles);
    }
}

template <class Drifting> void delay(std::optional<Drifting>& things, float factor) {
    if (!things) return;
    for (float* seconds : {&things->startDelay, &things->minSpawnDelay, &things->maxSpawnDelay}) *seconds *= factor;
}

}  // namespace

void MissionDifficultyService::applyToMission(Mission& mission) {
    if (!mission.applyDifficultyScaling || std::exchange(mission.isScaled, true)) return;
    delay(mission.obstacle, factorsOf(mission.difficulty).obstacleDelay);
    delay(mission.pickup, factorsOf(mission.difficulty).pickupDelay);
    mission.enemies = applyToEnemies(std::move(mission.enemies), mission.difficulty);
}

std::vector<Ship> MissionDifficultyService::applyToEnemies(std::vector<Ship> enemies, MissionDifficulty difficulty) {
    const Factors& factors = factorsOf(difficulty);
    for (Ship& enemy : enemies) {
        applyMultiplier(enemy, factors.enemyRecord);
        scaleMaxHpByPlayerStat(enemy, int(std::nearbyint(factors.playerLevelWeight *
                                                         float(PrefsService::currentPlayerShip().display.level))));
    }
    return enemies;
}

static void toughen(Ship& ship, float multiplier) {
    ship.maxHitPoints *= multiplier;
    ship.armorDamageResistance = std::min(ship.armorDamageResistance * multiplier, mostResistance);
}

void MissionDifficultyService::applyMultiplier(Ship& ship, float multiplier) {
    toughen(ship, multiplier);
    NPCBehavior behavior = ship.npcBehavior();
    float restlessness = multiplier > 1 ? multiplier - 1 : multiplier + 1;
    behavior.aggression *= multiplier;
    behavior.minMoveInterval *= restlessness;
    behavior.maxMoveInterval *= restlessness;
    ship.npcBehaviorOverride = behavior;
}

void MissionDifficultyService::applyThreat(Ship& ship, const Outlaws::Session& session) {
    float perSector = OutlawsGameModeExtensions::isHardMode(session.gameMode) ? hardThreatPerSector : threatPerSector;
    toughen(ship, 1 + perSector * float(session.totalSectors));
}

void MissionDifficultyService::scaleMaxHpByPlayerStat(Ship& ship, int playerLevel) {
    ship.maxHitPoints *= 1 + float(playerLevel) * hullPerPlayerLevel;
}

void MissionDifficultyService::applyToUnit(const Mission& mission, ShipController& unit) {
    if (!mission.applyDifficultyScaling || unit.isPlayerOwned()) return;
    ShipController* flagship = ShipInstanceManager::flagship();
    Progress player = flagship ? Progress(flagship->ship) : Progress();
    if (flagship) raiseWeapons(unit, factorsOf(mission.difficulty), player);
    if (auto* store = unit.buffController()) applyBuffs(*store, factorsOf(mission.difficulty), unit.faction(), player);
}

float MissionDifficultyScoreMultiplier::getMultiplier(MissionDifficulty difficulty) {
    return difficulty == MissionDifficulty::Hard ? 1.5f : difficulty == MissionDifficulty::Normal ? 1 : 0;
}
