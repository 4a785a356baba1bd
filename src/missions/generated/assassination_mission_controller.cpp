/*
 * Runs a hunt for one ship hidden in a neutral group. onStart spawns the group; the story briefs
 * the player, then lets the relay conversation and the ammunition supply run side by side until
 * the flagship hits a member or the victim sinks. The first ship hit, kept in `struckFirst`,
 * chooses between a slowed victim without reinforcements and a faster one who runs at once.
 * `hasEscaped` decides the ending. The victim must stay first in `group`, because the conversation
 * finds him by that index.
 */
#include "missions/generated/assassination_mission_controller.h"

#include "battle/mission_difficulty_service.h"
#include "battle_ui/dialogue/conversation.h"
#include "combat/battle_environment_service.h"
#include "combat/battle_view.h"
#include "combat/cutscene.h"
#include "engine/math/random.h"
#include "foundation/helpers/transform_extensions.h"
#include "missions/frame/capture_zone_controller.h"
#include "missions/frame/enemy_waves.h"
#include "ships/flight/ship_arrival.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_spawn_service.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<AssassinationMissionController> registered;

/// How likely the victim has more aboard than papers.
static constexpr float moduleChance = 0.2f, turretChance = 0.1f;
/// A wounded victim is slower, a warned one faster.
static constexpr float wounded = 0.8f, warned = 1.25f;
/// How far from the edge the victim is when the player is warned.
static constexpr float warningDistance = 350;

void AssassinationMissionController::fields(Fields& f) {
    GeneratedMissionController::fields(f);
    f("commRelaySite", commRelaySite);
    f("commRelay", commRelay);
    f("initialEnemySpawns", initialEnemySpawns);
    f("initialEnemyCount", initialEnemyCount);
    f("vipHull", vipHull);
    f("vipSpeed", vipSpeed);
    f("vipEscapeDelay", vipEscapeDelay);
    f("vipSubsystemDmgOnAtkSuccess", vipSubsystemDmgOnAtkSuccess);
    f("vipWorldMarker", vipWorldMarker);
}

void AssassinationMissionController::applyDifficultyScaling(const OutlawsMissionControllerData& run) {
    auto& waves = require<EnemyWaves>();
    // The flags count as 0 or 1, so a run with both raises the largest wave by 2. The group's size
    // is read when it spawns, so this has to come before onStart.
    initialEnemyCount += run.isHighRisk();
    waves.waveSizeMin += run.isOneShot();
    waves.waveSizeMax += run.isHighRisk() + run.isOneShot();
    waves.maxConcurrentEnemies += run.isOneShot() ? 2 : 0;
    // A threat part of 0.25 turns a delay of 60 seconds into 45.
    vipEscapeDelay *= 1 - run.threatPart();
}

// The group.

void AssassinationMissionController::onCreate() {
    GeneratedMissionController::onCreate();
    // Waves stay shut until react opens them, and it does so only when somebody other than the
    // victim was hit first.
    require<EnemyWaves>().canSpawnEnemyWaves = false;
}

void AssassinationMissionController::onStart() {
    toggleSupplies(false);
    spawnInitialEnemies();
}

void AssassinationMissionController::spawnInitialEnemies() {
    std::vector<Pose> places = placesIn(initialEnemySpawns);
    // The victim takes the first place, so the shuffle is what varies where he lies.
    Random::shuffle(places);
    Ship record = withPrizes(Random::pick(mission().enemies), moduleChance, turretChance);
    Ship sturdy = record;
    sturdy.maxHitPoints = vipHull;
    // Difficulty is applied to a copy, from which just the hit points are taken. The victim keeps
    // his record's hull if that is stronger, and his other values are not scaled here.
    sturdy = MissionDifficultyService::applyToEnemies({sturdy}, mission().difficulty).front();
    record.maxHitPoints = std::max(record.maxHitPoints, sturdy.maxHitPoints);
    record.maxForwardSpeed = std::min(record.maxForwardSpeed, vipSpeed);
    vip = spawnPassive(record, places.at(0));
    vip->object().name = "[VIP] " + vip->object().name;
    // Victory is sealed as he breaks apart, without waiting for the story to get there.
    vip->onBreakingApart.subscribe(*this, &MissionHelperController::sealVictory);
    // The count includes the victim: with 4 and enough places, three others join him. Two enemy
    // records would be used in the order 0, 1, 0.
    for (size_t i = 1; i < std::min(places.size(), size_t(initialEnemyCount)); ++i)
        spawnPassive(mission().enemies[(i - 1) % mission().enemies.size()], places[i]);
    nameGroup();
}

/// The ships of the group get names: the player hears them, and looks for them on the ice.
void AssassinationMissionController::nameGroup() {
    std::vector<std::string> names;
    for (size_t i = 1; i <= group.size(); ++i) names.push_back(getMissionStringRes("ship_" + std::to_string(i)));
    // The victim is always first in the group, so names in a fixed order would give him away.
    Random::shuffle(names);
    for (size_t i = 0; i < group.size(); ++i) group[i]->ship.display.name = names[i];
}

/// A ship of the group minds its own business, but can be hurt.
ShipController& AssassinationMissionController::spawnPassive(const Ship& record, const Pose& place) {
    ShipController& unit = ShipSpawnService::spawnUnit(Faction::Enemy, record, place, {});
    unit.setFaction(Faction::Neutral);
    unit.toggleAllShipBehaviors(*this, false);
    unit.damageOff.set(*this, false);
    // The ship may be gone when the callback runs, hence the handle and its check.
    unit.onDamageReceived.subscribe(*this, [this, hit = Handle(unit)](const ShipDamageResult& result) {
        if (hit) onInitialEnemyDmgReceived(*hit, result);
    });
    group.push_back(unit);
    return unit;
}

void AssassinationMissionController::onInitialEnemyDmgReceived(ShipController& unit, const ShipDamageResult& hit) {
    // Only the flagship's first hit counts. Damage from others does not start the fight, and later
    // hits cannot change which way the story goes.
    if (struckFirst || !playerInstance() || hit.sourceId != playerInstance()->object().number()) return;
    struckFirst = unit.number();
}

// A handle that has become empty counts as sunk too, so this alone cannot tell a victim who was
// destroyed from one who has left.
bool AssassinationMissionController::isVipSunk() const { return !vip || vip->isDeadOrDestroyed(); }

Vector3 AssassinationMissionController::middleOfGroup() const {
    Vector3 sum;
    int count = 0;
    // Ships that are gone do not pull the average: survivors at x = 0 and x = 60 give 30. The
    // count also guards the division when nobody is left.
    for (Handle<ShipController> unit : group)
        if (unit) {
            sum += unit->transform().position();
            ++count;
        }
    return count ? sum / float(count) : sum;
}

// The story.

Routine AssassinationMissionController::story() {
    // Drawn once and kept, so that the briefing and the intercepted conversation come from the
    // same scenario.
    scenario = Scenario::anyOf("outlaws_assassination_scenario");
    co_await briefing();
    Routine listening = interceptComms(), supplies = resupply();
    co_await until([this] { return struckFirst || isVipSunk(); });
    // Stopped before the relay is destroyed, since interceptComms reads its owner in every frame
    // while it waits.
    for (Routine* over : {&listening, &supplies}) over->stop();
    if (commRelaySite) commRelaySite->object().destroy();
    if (!isVipSunk()) co_await react();

    presentObjectives({});
    // Asks hasEscaped and not isVipSunk, which is also true of a ship that no longer exists.
    if (!hasEscaped) {
        enableEscapeAsVictory(true);
        co_return;
    }
    co_await say("vip_escaped");
    enableEscapeAsDefeat(true);
}

static std::vector<BattleCameraService::CutsceneTarget> shotOf(const std::vector<Handle<ShipController>>& units,
                                                               float radius) {
    std::vector<BattleCameraService::CutsceneTarget> targets;
    for (Handle<ShipController> unit : units)
        if (unit) targets.push_back({unit->object(), radius});
    return targets;
}

Routine AssassinationMissionController::briefing() {
    Cutscene cutscene;
    hushMusic();
    co_await seconds(2);
    {
        Conversation talk(scenario);
        co_await talk.play();
    }
    presentObjectives(
        {primary("objective_1", {middleOfGroup()}), secondary("objective_2", {commRelaySite->transform().position()})});
    cutscene.show(shotOf(group, 10));
    co_await say("objective_1");
    // Not awaited: the line is spoken while the two shots of the relay, 5 seconds together, close
    // in on it.
    say("capture_comms");
    constexpr float farRoom = 35, nearRoom = 20;
    for (float room : {farRoom, nearRoom}) {
        cutscene.show({{commRelay, room}});
        co_await seconds(2.5);
    }
}

/// Whoever speaks is seen, and his ship's name. His looks do not tell whether he is the victim.
Routine AssassinationMissionController::interceptComms() {
    constexpr float roomAroundSpeaker = 50;
    while (commRelaySite->owner() != Faction::Friendly) co_await nextFrame();
    commRelaySite->object().destroy();
    presentObjectives({primary("objective_1", {middleOfGroup()})});

    Cutscene cutscene;
    // The cutscene is declared before the conversation and so outlives it, which the callback's
    // reference to it relies on.
    cutscene.show(shotOf(group, 30));  // the words cover the lower third
    Conversation talk(scenario);
    talk.canSkip = false;
    talk.onContentBlock.subscribe(talk, [this, &cutscene](Scenario::ContentBlock& block) {
        Handle<SceneObject>& named = BattleView::current().speaker;
        // Cleared for each block first, so that no name lingers over lines that show no speaker.
        named = nullptr;
        if (!block.currentId.starts_with("p_") || !block.speakerCharacter || group.size() < 2) return;
        const bool isVip = block.speakerCharacter->id.find("vip") != std::string::npos;
        // The victim's lines belong to ship 0; any other speaker gets a random one of the rest,
        // drawn anew for each block. The size check above makes sure that there is a rest.
        const Handle<ShipController> speaker = group[isVip ? 0 : size_t(Random::whole(1, int(group.size())))];
        if (!speaker) return;
        cutscene.show(shotOf({speaker}, roomAroundSpeaker));
        named = speaker->object();
    });
    co_await talk.play("puzzle_start");
}

/// Guns leave alone whoever minds his own business. So a player who has fired all his missiles and hit nobody could
/// never begin: he finds more of them nearby.
Routine AssassinationMissionController::resupply() {
    constexpr float nearby = 60;
    constexpr double interval = 5;
    // The wait stands in the loop's step, so `continue` passes through it as well and the loop
    // cannot spin. The handle outlives each round: while one crate still lies there, no second one
    // comes.
    for (Handle<SceneObject> crate;; co_await seconds(interval)) {
        const auto* missiles = PlayerWeaponController::instance();
        if (crate || !playerInstance() || !missiles || missiles->currentTotalAmmoCount() > 0) continue;
        const Vector3 place = TransformExtensions::getRandomPointAround(playerInstance()->transform(), nearby);
        const auto& field = BattleEnvironmentService::current();
        // The random point may fall outside the field, so it is moved to where the player can fly.
        crate = scene().instantiate("pickup_ammo", {.position = field.getClosestPointInPlayerMoveField(place)});
    }
}

Routine AssassinationMissionController::react() {
    // `struckFirst` is set here: the story woke because of a hit or a sinking, and calls this only
    // if the victim is afloat.
    const bool isVipHit = struckFirst == vip.number();
    if (isVipHit) cripple();
    presentObjectives({isVipHit ? about(primary("objective_3"), *vip) : primary("objective_1")});
    co_await say(isVipHit ? "vip_react_atk_success" : "vip_react_atk_fail");
    // Battle goes on while a line is spoken, so the victim is checked again after the wait, before
    // he is dereferenced.
    if (isVipSunk()) co_return;

    // A speed of 40 becomes 32 for a wounded victim and 50 for a warned one.
    strengthen(*vip, {{BuffType::ForwardSpeed, isVipHit ? wounded : warned}});
    startCombat();
    if (isVipHit) {
        scene().instantiate(vipWorldMarker, {.parent = &vip->object()});
        say("no_enemy_reinforcements");
    } else {
        // No delay is left for a warned victim: he flees as soon as the line about reinforcements
        // is over.
        vipEscapeDelay = 0;
        require<EnemyWaves>().canSpawnEnemyWaves = true;
        co_await say("enemy_reinforcements");
        if (isVipSunk()) co_return;
        presentObjectives({about(primary("objective_1"), *vip)});  // who runs gives himself away
        say("vip_react_atk_fail_escape");
    }
    // Sinking him ends the wait early; otherwise he has the whole delay to be caught before he
    // flees.
    co_await firstOf(until([this] { return isVipSunk(); }), seconds(vipEscapeDelay));
    if (!isVipSunk()) co_await flee();
}

void AssassinationMissionController::cripple() {
    auto* rooms = vip->subsystemsController();
    if (!rooms) return;
    OrderedMap<SubsystemType, float> damages;
    // Damage is a share of each room's maximum: at 0.5, a room of 200 loses 100.
    for (SubsystemType room : allSubsystems) damages[room] = vipSubsystemDmgOnAtkSuccess * rooms->of(room).max;
    rooms->applySubsystemDamages(damages, true);
}

/// The group fights. The victim himself never does.
void AssassinationMissionController::startCombat() {
    for (Handle<ShipController> unit : group) {
        if (!unit || unit->isDeadOrDestroyed()) continue;
        unit->setFaction(Faction::Enemy);
        // Uses the same owner as spawnPassive, whose hold on the behaviours is thereby released.
        unit->toggleAllShipBehaviors(*this, true);
    }
    // The loop has just woken the victim along with the others, so he is quieted after it. Callers
    // must know that he still exists.
    vip->setNpcEnabled(*this, false);
    vip->turretsOff.hold(*this);
    presentRedAlert();
    toggleSupplies(true);
}

Routine AssassinationMissionController::flee() {
    ShipArrival::moveToExitSequence(*vip, {}, true, [this] { hasEscaped = true; });
    auto* field = BattleEnvironmentService::instance();
    // The point two boundaries ahead is pulled back into the field, and the distance to it is
    // roughly what is left of his way. At 700 from the middle, heading straight for an edge at
    // 1000, he has 300 left, which is under 350, and the warning comes.
    auto isNearEdge = [this, field] {
        const Vector3 ahead = vip->transform().position() + vip->transform().forward() * 2.f * field->boundary;
        return distance(vip->transform().position(), field->getClosestPointInPlayerMoveField(ahead)) < warningDistance;
    };
    auto isDecided = [this] { return hasEscaped || isVipSunk(); };
    // The outcome is asked first, because isNearEdge dereferences the victim, who may be gone by
    // then.
    co_await until([=] { return isDecided() || isNearEdge(); });
    if (!isDecided()) say("vip_will_escape");
    co_await until(isDecided);
}
