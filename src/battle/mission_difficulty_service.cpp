#include "battle/mission_difficulty_service.h"

#include <cmath>
#include <map>

#include "combat/battle_mission.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/records/projectile.h"
#include "foundation/records/turret.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/templates/runtime_prefab_service.h"
#include "ships/ship_controller.h"
#include "ships/ship_extensions.h"
#include "ships/ship_instance_manager.h"
#include "weapons/base_weapon_controller.h"
#include "weapons/turrets/ship_turrets_manager.h"
#include "weapons/turrets/turret_controller.h"

namespace {

/// What a difficulty multiplies things by.
struct Factors {
    /// What a unit's armour, repairs, guns and missiles are multiplied by, and an enemy's engines.
    float enemyStrength, friendlyStrength;
    /// The level of a unit's guns and missiles, as a part of that of the player's.
    float weaponLevel;
    float enemyReload, friendlyReload;
    float enemyDamageReceived, missileSpeed;
    /// How much more damage enemies take, and what part of their own they do, so that they can be fought at all.
    float enemyFrailty, enemyFirepower;
    float enemyRecord;
    float obstacleDelay, pickupDelay;
    /// How much the level of the player's ship counts for the hulls of enemies.
    float playerLevelWeight;
    /// How much stronger each level of the player's ship makes the guns of enemies.
    float gunsPerPlayerLevel = 0.035f;
};

constexpr Factors normal{.enemyStrength = 0.9f,
                         .friendlyStrength = 0.6f,
                         .weaponLevel = 0.4f,
                         .enemyReload = 1.2f,
                         .friendlyReload = 4,
                         .enemyDamageReceived = 1,
                         .missileSpeed = 1,
                         .enemyFrailty = 1,
                         .enemyFirepower = 1,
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
                       .enemyFrailty = 2.5f,
                       .enemyFirepower = 1 / 1.5f,
                       .enemyRecord = 1.1f,
                       .obstacleDelay = 0.75f,
                       .pickupDelay = 1.5f,
                       .playerLevelWeight = 1};

/// In a one-shot run, what the player buys arms his enemies faster.
constexpr Factors oneShot = [] {
    Factors factors = hard;
    factors.weaponLevel *= 1.2f;
    factors.gunsPerPlayerLevel *= 1.25f;
    return factors;
}();

constexpr float hullPerPlayerLevel = 0.00375f;
constexpr float npcAccuracy = 0.5f;
constexpr float threatPerSector = 0.05f, hardThreatPerSector = 0.1f;
/// However long a run lasts, armour lets something through: in the battle a hard enemy's gets up to half as strong
/// again.
constexpr float mostResistance = 0.65f;

const Factors& factorsOf(MissionDifficulty difficulty) {
    return difficulty == MissionDifficulty::Normal ? normal : PrefsService::isOneShotContext() ? oneShot : hard;
}

/// The average level of some items; none without any items.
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
    float defense() const {
        return missileLevel.value_or(0) * 0.25f + turretLevel.value_or(1) * 0.005f + shipLevel * 0.0025f;
    }

    float shipLevel = 0;
    std::optional<float> turretLevel, missileLevel;
};

/// What a unit's statistics are multiplied by.
using Shares = std::map<BuffType, float>;

/// What is changed in every unit of a side, wherever it came from: its missiles and its engines, and how weak the
/// difficulty makes it.
Shares sharesOfCrew(const Factors& factors, Faction side) {
    const bool isEnemy = side == Faction::Enemy, isFriend = side == Faction::Friendly;
    const float strength = isEnemy ? factors.enemyStrength : isFriend ? factors.friendlyStrength : 1;
    const float reload = isEnemy ? factors.enemyReload : isFriend ? factors.friendlyReload : 1;
    const float speed = isEnemy ? factors.enemyStrength : 1;
    const float frailty = isEnemy ? factors.enemyFrailty : 1, firepower = isEnemy ? factors.enemyFirepower : 1;
    using enum BuffType;
    return {{WeaponReload, reload},
            {WeaponDamage, strength * firepower},
            {WeaponSpeed, factors.missileSpeed},
            {WeaponSubsystemDmg, strength},
            {ForwardSpeed, speed},
            {RotateSpeed, speed},
            {TurretDamage, firepower},
            {BaseDamageReceived, frailty}};
}

/// What is changed besides in units that were sent into the battle, or hired in it: hull, armour and guns.
Shares sharesOfHull(const Factors& factors, Faction side, const Progress& player) {
    const bool isEnemy = side == Faction::Enemy, isFriend = side == Faction::Friendly;
    const float strength = isEnemy ? factors.enemyStrength : isFriend ? factors.friendlyStrength : 1;
    const float offense = isEnemy ? player.shipLevel * factors.gunsPerPlayerLevel : isFriend ? 0 : 1;
    const float defense = isEnemy ? player.defense() : 0;
    using enum BuffType;
    return {{ArmorHpMax, defense + strength},
            {ArmorDmgResist, defense * 0.1f + strength},
            {SubsystemRepair, defense * 0.1f + strength},
            {TurretDamage, strength + offense},
            {BaseDamageReceived, isEnemy ? factors.enemyDamageReceived : 1}};
}

/// Levels make the player's kinds of guns hit harder, but neither faster nor farther. Other guns only bear them: those
/// that launch missiles launch more.
Turret raised(Turret turret, int level) {
    if (const Turret* kind = turret.level1()) {
        turret.upgrade = kind->upgrade;
        turret.upgrade.reloadTimeGrowth = turret.upgrade.rangeGrowth = 1;
        turret = Turret::getAtLevel(level, turret);
    }
    turret.display.level = std::max(turret.display.level, level);
    turret.accuracy *= npcAccuracy;
    return turret;
}

Projectile raised(Projectile missile, int level) {
    if (const Projectile* kind = missile.level1()) missile.upgrade = kind->upgrade;
    missile.upgrade.reloadTimeGrowth = 1;
    return Projectile::getAtLevel(level, missile);
}

/// What difficulty makes of a unit. It remembers what it has changed, so that a unit that changes sides has the figures
/// of its new side alone.
class UnitDifficulty : public Component {
public:
    /// The difficulty changes hull and guns of this unit, and not only missiles and engines.
    bool isWhole = false;

    void onCreate() override {
        require<ShipController>().onFactionChanged.subscribe(*this, [this](Faction) { apply(); });
    }

    void apply() {
        const auto& unit = require<ShipController>();
        if (unit.isPlayerOwned()) return;
        const Factors& factors = factorsOf(BattleMission::difficulty());
        const ShipController* flagship = ShipInstanceManager::flagship();
        const Progress player = flagship ? Progress(flagship->ship) : Progress();
        if (flagship) raiseWeapons(factors, player);
        Shares shares = sharesOfCrew(factors, unit.faction());
        if (isWhole)
            for (auto [type, share] : sharesOfHull(factors, unit.faction(), player))
                shares.try_emplace(type, 1.f).first->second *= share;
        for (auto [type, share] : shares) change(type, share);
    }

private:
    void change(BuffType type, float share) {
        auto* store = require<ShipController>().buffController();
        float& before = changed.try_emplace(type, 1.f).first->second;
        if (store && before != share) store->applyBuff(type, share / before, BuffUpdateMethod::Multiply);
        before = share;
    }

    /// Raises the weapons that the unit has, and all that it will get.
    void raiseWeapons(const Factors& factors, const Progress& player) {
        gunLevel = int(player.turretLevel.value_or(1) * factors.weaponLevel);
        missileLevel = int(player.missileLevel.value_or(1) * factors.weaponLevel);
        if (auto* mounts = get<ShipTurretsManager>(); mounts && isWhole) {
            for (TurretController* gun : mounts->currentTurretControllers()) raise(*gun);
            mounts->onTurretSpawned.subscribe(*this, &UnitDifficulty::raise);
        }
        if (auto* tubes = get<BaseWeaponController>()) {
            if (missiles.empty()) loadMissiles();
            else raiseMissiles();
            tubes->onWeaponsBuilt.subscribe(*this, &UnitDifficulty::loadMissiles);
        }
    }

    void raise(TurretController& gun) {
        gun.setup(raised(guns.try_emplace(gun.number(), gun.turret).first->second, gunLevel));
    }

    void loadMissiles() {
        missiles.clear();
        for (const WeaponMagazine& magazine : require<BaseWeaponController>().magazines)
            missiles.push_back(magazine.projectile);
        raiseMissiles();
    }

    void raiseMissiles() {
        auto& magazines = require<BaseWeaponController>().magazines;
        for (size_t i = 0; i < std::min(magazines.size(), missiles.size()); ++i)
            magazines[i].projectile = raised(missiles[i], missileLevel);
    }

    Shares changed;
    int gunLevel = 1, missileLevel = 1;
    /// The weapons as they were: the guns by their numbers, the missiles in the order of the magazines.
    std::map<Number, Turret> guns;
    std::vector<Projectile> missiles;
};
const RegisterComponent<UnitDifficulty> registeredDifficulty;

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

static void apply(ShipController& unit, bool isWhole) {
    if (!BattleMission::instance() || !BattleMission::instance()->missionConfig.applyDifficultyScaling) return;
    auto* known = unit.get<UnitDifficulty>();
    if (known && !isWhole) return;
    UnitDifficulty& difficulty = known ? *known : unit.object().add<UnitDifficulty>();
    difficulty.isWhole |= isWhole;
    difficulty.apply();
}

void MissionDifficultyService::applyToUnit(ShipController& unit) { apply(unit, true); }
void MissionDifficultyService::applyToCrew(ShipController& unit) { apply(unit, false); }

float MissionDifficultyScoreMultiplier::getMultiplier(MissionDifficulty difficulty) {
    return difficulty == MissionDifficulty::Hard ? 1.5f : difficulty == MissionDifficulty::Normal ? 1 : 0;
}
