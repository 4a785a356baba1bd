#include "missions/bosses/boss_barracuda_mission_controller.h"

#include "abilities/modules/bomb_launch_ability_controller.h"
#include "combat/cutscene.h"
#include "engine/timelines/timeline_director.h"
#include "npc/npc_weapon_controller.h"
#include "ships/flight/ship_arrival.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"
#include "weapons/weapon_disguise_controller.h"

static const RegisterComponent<BossBarracudaMissionController> registered;

static constexpr const char *launcher = "ability_bomb_launch", *splitting = "cluster";
/// What a bomb takes, as parts of the player's hull.
static constexpr float leastBlow = 0.25f, worstBlow = 0.35f;
static constexpr int dangerousThreat = 6, usualBombs = 3, manyBombs = 4;

// Before the fight.

void BossBarracudaMissionController::onStart() {
    BossMissionController::onStart();
    playWreck();
    stage().require<TimelineDirector>().allow("ejectDisguises", *this, &BossBarracudaMissionController::ejectDisguises);
}

/// The boss lies there as a wreck: nobody's, and dead, as far as one can see. He and his hunters are the same in every
/// sector, however dangerous it is.
void BossBarracudaMissionController::playWreck() {
    ShipController& wreck = ShipSpawnService::spawnUnit(Faction::Neutral, units().enemyShipConfigs.at(0),
                                                        placesIn(enemyShipSpawns).at(0), {});
    wreck.toggleAllShipBehaviors(*this, false);
    setBoss(wreck);
}

void BossBarracudaMissionController::ejectDisguises(float force) {
    constexpr float perPanel = 0.05f;
    auto& mask = boss()->object().require<WeaponDisguiseController>();
    mask.durationPerEject = perPanel;
    mask.forceMin = force / 2;
    mask.forceMax = force * 1.5f;
    mask.ejectDisguises();
}

Routine BossBarracudaMissionController::answerTheLamp() {
    constexpr double silence = 3;
    constexpr float wreckRoom = 20, hunterRoom = 18, force = 150;
    Cutscene cutscene;
    cutscene.show({{boss()->object(), wreckRoom},
                   {stage().at("hunter 1"), hunterRoom, 0.75f},
                   {stage().at("hunter 2"), hunterRoom, 0.5f}});
    cutscene.lookFrom({11, 3, 0}, {0, 0.8f, 0});
    co_await seconds(silence);
    co_await converse("4");
    co_await watchIntro();
    // Whoever has skipped the film sees the last of it now.
    ejectDisguises(force);
    boss()->setFaction(Faction::Enemy);
    spawnOthers();
}

/// The boss's hunters have been there all the time, in the dark.
void BossBarracudaMissionController::spawnOthers() {
    const std::vector<Ship>& records = units().enemyShipConfigs;
    const std::vector<Pose> places = placesIn(enemyShipSpawns);
    for (ShipController* unit : ShipSpawnService::spawnUnits(Faction::Enemy, {records.begin() + 1, records.end()},
                                                             {places.begin() + 1, places.end()}, {}))
        unit->setNpcEnabled(*this, true);
}

// The fight.

Routine BossBarracudaMissionController::story() {
    co_await answerTheLamp();
    tuneBombs();
    limitVolleys();
    {
        // The boss has had all the time in the world to load.
        Scope greeting;
        boss()->abilitiesOff.hold(greeting);
        co_await beginFight();
    }
    co_await until([this] { return isFleeing || isBossLost(); });
    if (!isBossLost()) tryEscape();
    co_await until([this] { return hasEscaped || isBossLost(); });
    sealVictory();
    if (hasEscaped) {
        constexpr float room = 30;
        const Shot departure({{boss()->object(), room}});
        co_await speak("escape_complete");
        co_await conclude("12");
    } else {
        co_await conclude("9");
    }
}

void BossBarracudaMissionController::tuneBombs() {
    auto* module = dynamic_cast<BombLaunchAbilityController*>(bossModule(launcher));
    if (!module) return;
    module->count = run.threatLevel >= dangerousThreat ? manyBombs : usualBombs;
    module->bomb.minDamage = playerHull() * leastBlow;
    module->bomb.maxDamage = playerHull() * worstBlow;
}

void BossBarracudaMissionController::limitVolleys() {
    every(*this, 0, [this] {
        auto* gunner = boss() ? boss()->get<NPCWeaponController>() : nullptr;
        const WeaponMagazine* chosen = gunner ? gunner->selectedWeapon() : nullptr;
        if (chosen)
            gunner->maxOrvikMultiplier = chosen->projectile.prefabName.find(splitting) == std::string::npos ? 1 : 0;
    });
}

void BossBarracudaMissionController::onBossDamageLevelUpdate(PersistentDamageLevel level) {
    if (level == PersistentDamageLevel::High) isFleeing = true;
    else if (!isFleeing) BossMissionController::onBossDamageLevelUpdate(level);
}

/// The boss can still be caught on his way. His modules, and what he says with them, wait until he has taken his leave.
Routine BossBarracudaMissionController::tryEscape() {
    presentObjectives({about(primary("objective_1"), *boss()), primary("objective_2")});
    ShipArrival::moveToExitSequence(*boss(), {}, true, [script = Handle(*this)] {
        if (script) script->hasEscaped = true;
    });
    const Scope saying;
    boss()->abilitiesOff.hold(saying);
    co_await speak("escape");
}
