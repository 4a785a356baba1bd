/*
 * Sets up a house that must outlive a fixed number of enemy waves, and decides victory or defeat
 * by which of the two is gone first. Creation picks the house and holds the waves back; the start
 * arms it and puts a sleeping gun beside each buoy. The story then runs the briefing, which
 * releases the first wave, and afterwards lets the objectives, the supplies and the alarm run side
 * by side while it waits. Each wave that spawns is turned on the house by the wave event, outside
 * the story. The handle to the house is what nearly everything here checks, because it can become
 * null at any time.
 */
#include "missions/generated/base_defense_mission_controller.h"

#include "battle/mission_difficulty_service.h"
#include "battle_ui/dialogue/conversation.h"
#include "combat/battle_stage.h"
#include "combat/cutscene.h"
#include "engine/math/random.h"
#include "foundation/helpers/transform_extensions.h"
#include "missions/frame/capture_zone_controller.h"
#include "missions/frame/enemy_waves.h"
#include "missions/frame/truce.h"
#include "npc/npc_movement_controller.h"
#include "npc/npc_weapon_controller.h"
#include "outlaws/outlaws_content_generator.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<BaseDefenseMissionController> registered;

static constexpr const char* houseGun = "player_turret_flak_2";
/// The buoys of the platforms are drawn over faster than others.
static constexpr float platformZoneRate = 0.25f;
/// How far from the house missiles for the player lie.
static constexpr float supplyDistance = 55;
/// A house that is hurt this badly is fought for harder.
static constexpr float lowHull = 0.25f;

namespace {

/// A gunner of a wave. At the house he fires from twice as far, and reloads a little faster; at anybody else slower.
/// When the house is nearly lost it is the other way round.
class BesiegerController : public Component {
public:
    // Both values are filled in by besiege after the component has been added. They must be there
    // before onStart, which copies the aggression into the gunner's behaviour.
    Handle<ShipController> house;
    float aggression = 0;

    void onStart() override {
        auto& gunner = require<NPCWeaponController>();
        // The behaviour is kept as it was before any bonus. Each change of target starts again
        // from this copy, so the doubled range does not double once more.
        usual = gunner.npcBehavior();
        usual.aggression = aggression;
        reload = StatBuff(get<ShipBuffController>(), BuffType::WeaponReload);
        gunner.onTargetChanged.subscribe(*this, &BesiegerController::aimAt);
        // The event tells only of later changes, so the target he has already is handled here. It
        // may be null, which counts as somebody other than the house.
        aimAt(gunner.targetShip());
    }

private:
    void aimAt(ShipController* target) {
        constexpr float reloadBonus = 0.1f, rangeAtHouse = 2;
        const bool isHouse = target && house == target;
        // The hull is looked at only when the target changes. A gunner who stays on the house
        // keeps what he got when he turned to it.
        const bool isLow = house && house->currentHitPoints() < lowHull * house->ship.getMaxHp();
        // A negative value makes him reload faster. With an aggression of 0.5 and a sound house,
        // aiming at the house gives -0.05 and aiming at the player 0.05; below a quarter of the
        // hull the signs change places.
        reload.set(reloadBonus * aggression * (isHouse == isLow ? 1.f : -1.f));
        NPCBehavior behavior = usual;
        // The range depends on the target alone: it stays doubled at the house when the hull is
        // low.
        if (isHouse) behavior.rangeMultiplier *= rangeAtHouse;
        require<NPCWeaponController>().setup(behavior);
    }

    NPCBehavior usual;
    StatBuff reload;
};
const RegisterComponent<BesiegerController> registeredBesieger;

}  // namespace

void BaseDefenseMissionController::fields(Fields& f) {
    GeneratedMissionController::fields(f);
    f("defenseStructureOptions", defenseStructureOptions);
    f("captureZones", captureZones);
    f("platforms", platforms);
    f("baseStructureMaxHp", baseStructureMaxHp);
    f("maxStructureWeapons", maxStructureWeapons);
    f("enemyAggression", enemyAggression);
    f("resupplyInterval", resupplyInterval);
    f("resupplyThreshold", resupplyThreshold);
    f("resupplyPickup", resupplyPickup);
    f("warningField", warningField);
}

void BaseDefenseMissionController::applyDifficultyScaling(const OutlawsMissionControllerData& run) {
    auto& waves = require<EnemyWaves>();
    const bool isHighRisk = run.isHighRisk();
    // These two multiply what the fields hold, so a second call would scale them again. From the
    // defaults, high risk gives a look every 45 seconds and a threshold of 0.15, otherwise 30
    // seconds and 0.25.
    resupplyInterval *= isHighRisk ? 1.5f : 1;
    resupplyThreshold *= isHighRisk ? 0.3f : 0.5f;
    enemyAggression = run.threatPart();
    maxStructureWeapons = isHighRisk ? 3 : 5;
    if (isHighRisk) waves.hurry();
    // The flags count as 0 or 1, so a one-shot run at high risk gets two more waves.
    waves.enemyWaves += isHighRisk + run.isOneShot();
    waves.waveSizeMin += run.isOneShot();
    waves.maxConcurrentEnemies += run.isOneShot();
}

// The place.

void BaseDefenseMissionController::onCreate() {
    GeneratedMissionController::onCreate();
    auto& waves = require<EnemyWaves>();
    // No wave may come by itself before the briefing switches spawning on.
    waves.infiniteEnemySpawn = waves.canSpawnEnemyWaves = false;
    // The enemies who wait for the player are not after the house: at least one more wave is.
    waves.enemyWaves = std::max(waves.enemyWaves, waves.currentEnemyWave + 1);
    countWaves();
    waves.onWaveSpawned.subscribe(*this, &BaseDefenseMissionController::besiege);
    // At least one house has to be below this object, since the chosen one is used without a
    // check. The others are destroyed here, before anything is set up on them.
    const std::vector<SceneObject*> options = defenseStructureOptions->children();
    SceneObject* chosen = Random::pick(options);
    for (SceneObject* option : options)
        if (option != chosen) option->destroy();
    house = chosen->require<ShipController>();
    names["StructureName"] = OutlawsContentGenerator::generateBaseDefenseStructureName();
}

void BaseDefenseMissionController::onStart() {
    setupDefenseStructure();
    spawnPlatforms();
}

void BaseDefenseMissionController::setupDefenseStructure() {
    // The changes go into a copy, which takes effect only when it is handed to setup below.
    Ship record = house->ship;
    record.display.name = names["StructureName"];
    record.maxHitPoints = baseStructureMaxHp;
    const Ship& player = playerInstance()->ship;
    // The hit points are scaled after the base value has been put in, so the player's level works
    // on that value and not on what the house had before. The player's ship must exist by now.
    MissionDifficultyService::scaleMaxHpByPlayerStat(record, player.display.level);
    // The house has no more guns than places for them: with 4 places and a limit of 5 it gets 4.
    const size_t count = std::min(house->turretSpawns().size(), size_t(maxStructureWeapons));
    record.turretLoadout.assign(count, {.prefabName = houseGun});
    house->transform().setRotation(aroundAxis(upward, Random::real(0, 360)));
    house->setFaction(Faction::Friendly);
    house->setup(record);
    // The house stood in the scene already and did not come through the spawn service, so it is
    // entered among the units by hand.
    units().add(*house, Faction::Friendly);
    house->setNpcEnabled(*this, true);
    strengthen(*house, {{BuffType::CollisionDamageReceived, 0.1f},
                        {BuffType::BaseDamageReceived, 1 - player.getArmorDmgResist()},
                        {BuffType::TurretAccuracy, 2.5f}});
    // Damage short of the highest level gets the milder warning. A house that is already lost says
    // nothing, as the story deals with that.
    house->onDamageLevelUpdate.subscribe(*this, [this](PersistentDamageLevel level) {
        if (isHouseLost() || level == PersistentDamageLevel::None) return;
        say(level == PersistentDamageLevel::High ? "critical_2" : "critical_1");
    });
}

void BaseDefenseMissionController::spawnPlatforms() {
    constexpr int leastNumber = 9999, numbers = 999999;
    constexpr float farther = 2.75f, better = 1.5f;
    for (SceneObject* site : captureZones->children()) {
        Ship record = Random::pick(platforms);
        record.display.name = "U-" + std::to_string(Random::whole(leastNumber, numbers));
        ShipController& platform =
            ShipSpawnService::spawnUnit(Faction::Friendly, record, site->transform.pose(), {.addToInstances = false});
        // From here on the platform belongs to nobody, and it changes sides only through its zone.
        platform.setFaction(Faction::Neutral);
        strengthen(platform, {{BuffType::TurretRange, farther},
                              {BuffType::WeaponSpeed, better},
                              {BuffType::TurretAccuracy, better},
                              {BuffType::Evasion, better}});
        if (auto* gunner = platform.get<NPCWeaponController>()) gunner->ignoreWeaponRanges = true;
        // It sleeps until its zone first gets an owner.
        togglePlatformActivation(platform, false);
        guns.push_back(platform);

        auto& zone = site->require<CaptureZoneController>();
        zone.progressChangeRate = platformZoneRate;
        // The zone may outlast its platform, so the gun is held by a handle and checked before it
        // is given to anybody.
        zone.onOwnerChanged.subscribe(*this, [this, gun = Handle(platform)](Faction owner) {
            if (gun && !gun->isDeadOrDestroyed()) onOwnerChanged(*gun, owner);
        });
        // A buoy goes with its gun. Otherwise nextBuoy would go on leading the player to a
        // platform that is no longer there.
        platform.onBreakingApart.subscribe(zone, [&zone] { zone.object().destroy(); });
    }
}

void BaseDefenseMissionController::onOwnerChanged(ShipController& platform, Faction owner) {
    platform.setFaction(owner);
    // Any change of owner wakes the gun, also one in the enemy's favour. Nothing here puts it back
    // to sleep.
    togglePlatformActivation(platform, true);
    if (owner != Faction::Friendly) return;
    // The name has to be set before the line is spoken, so that the text can use it.
    names["TurretName"] = platform.ship.display.nameOrUnknown();
    say("turret_activate");
}

void BaseDefenseMissionController::togglePlatformActivation(ShipController& platform, bool shouldActivate) {
    platform.setNpcEnabled(*this, shouldActivate);
    platform.turretsOff.set(*this, !shouldActivate);
}

/// The ships of a wave come for the house, and the player is in their way.
void BaseDefenseMissionController::besiege(const std::vector<ShipController*>& wave) {
    // This is said when the last wave arrives, not when it is beaten.
    if (require<EnemyWaves>().isFinalWave()) say("wave_end");
    for (ShipController* unit : wave) {
        // The two priorities are opposites: an aggression of 0.8 leaves 0.2 for the player. A ship
        // without guns gets this order too, and only the rest is skipped for it.
        NPCMovementController::order(*unit, {.places = {house->object()}, .playerPriority = 1 - enemyAggression});
        auto* gunner = unit->get<NPCWeaponController>();
        if (!gunner) continue;
        gunner->playerFocusPriority = 1 - enemyAggression;
        auto& besieger = unit->object().add<BesiegerController>();
        besieger.house = house;
        besieger.aggression = enemyAggression;
    }
}

// The story.

Routine BaseDefenseMissionController::story() {
    co_await briefing();
    Routine guide = leadToGuns();
    // Nobody keeps or stops this routine. It ends by itself once the house is lost or the battle
    // is over, so supplies can still come after the last wave.
    resupply();
    Routine alarm = soundAlarm();
    auto& waves = require<EnemyWaves>();
    co_await until([this, &waves] { return isHouseLost() || waves.areCleared(); });
    // Both must stop before the objectives are cleared, or the guide could put its own up again.
    for (const Routine* over : {&guide, &alarm}) over->stop();
    waves.canSpawnEnemyWaves = false;
    presentObjectives({});
    // The house is asked about first, so losing it together with the last enemy is a defeat.
    if (isHouseLost()) enableEscapeAsDefeat(true);
    else enableEscapeAsVictory(true);
}

bool BaseDefenseMissionController::isHouseLost() const { return !house || house->isDeadOrDestroyed(); }

Routine BaseDefenseMissionController::briefing() {
    // Cutscene and truce last until this routine ends. The first wave therefore appears while both
    // still hold, and the fight begins after the last message.
    Cutscene cutscene;
    Truce truce;
    hushMusic();
    std::vector<BattleCameraService::CutsceneTarget> both{{house->object()}};
    if (playerInstance()) both.push_back({playerInstance()->object(), 5});
    cutscene.show(both);
    co_await seconds(2);
    cutscene.show({{house->object(), 50}});
    co_await seconds(2);
    {
        Conversation talk(Scenario::anyOf("outlaws_base_defense_scenario"));
        co_await talk.play();
    }
    co_await seconds(1);
    const Handle<SceneObject> ring = scene().instantiate(warningField, {.parent = &house->object()});
    co_await say("msg_1");
    auto& waves = require<EnemyWaves>();
    // The switch is turned before the first wave is called, and it stays on until the story ends.
    waves.canSpawnEnemyWaves = true;
    waves.spawnEnemyWave();
    co_await say("msg_2");
    // The ring hangs on the house and may have gone with it.
    if (ring) ring->destroy();
}

/// The nearest whose gun does not fight for the player. Null when all do.
CaptureZoneController* BaseDefenseMissionController::nextBuoy() const {
    CaptureZoneController* nearest = nullptr;
    auto away = [](const CaptureZoneController& zone) {
        // Without a player every distance is 0, and as only a smaller one replaces the choice, the
        // first buoy that is not friendly wins.
        return playerInstance() ? distance(zone.transform().position(), playerInstance()->transform().position()) : 0;
    };
    for (const SceneObject* buoy : captureZones->children()) {
        auto& zone = buoy->require<CaptureZoneController>();
        if (zone.owner() != Faction::Friendly && (!nearest || away(zone) < away(*nearest))) nearest = &zone;
    }
    return nearest;
}

Routine BaseDefenseMissionController::leadToGuns() {
    while (!isHouseLost()) {
        std::vector<Objective> objectives{about(primary("objective_1"), *house)};
        const Handle<CaptureZoneController> next = nextBuoy();
        if (next) objectives.push_back(secondary("objective_2", {next->transform().position()}));
        presentObjectives(objectives);
        // The flag remembers whether there was a buoy at all, since a handle that is null now may
        // have been valid before. With one, the wait ends when it is taken or destroyed; with
        // none, when a gun falls to somebody else.
        co_await until([this, next, wasAny = bool(next)] {
            return wasAny ? !next || next->owner() == Faction::Friendly : nextBuoy() != nullptr;
        });
    }
}

Routine BaseDefenseMissionController::soundAlarm() {
    co_await presentRedAlert();
    co_await seconds(2);
    say("msg_3");
}

Routine BaseDefenseMissionController::resupply() {
    // The first look comes at once, and the pause follows each round, also one cut short by
    // continue. The house is checked after each pause, before its position is used.
    for (; !isHouseLost() && !BattleStage::isOver(); co_await seconds(resupplyInterval)) {
        auto* missiles = PlayerWeaponController::instance();
        // Having exactly the threshold is enough: at 0.25, a player with a quarter of his load
        // gets nothing.
        if (!missiles || missiles->getTotalRemainingAmmoRatio(true) >= resupplyThreshold) continue;
        scene().instantiate(resupplyPickup, {.position = TransformExtensions::getRandomPointAround(house->transform(),
                                                                                                   supplyDistance)});
        say("resupply");
    }
}
