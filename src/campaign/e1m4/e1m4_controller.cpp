/*
 * Fights a battle over zones in which a set of gun platforms changes sides with the first zone,
 * and tells a story in step with the enemy's tickets. onStart places the platforms and subscribes
 * to the zone's owner, to new waves and to changes among the units; these callbacks keep the
 * factions, names and ship limit up to date. story() starts two routines beside itself, waits for
 * the base class's story, and reaches the closing scene only if the enemy's alternate defeat was
 * set up. The lists guns and markers run in parallel: spawnPlatforms fills them together and
 * setPlatformsFaction reads them by index.
 */
#include "campaign/e1m4/e1m4_controller.h"

#include "battle/background_music_service.h"
#include "battle/battle_end_service.h"
#include "battle_ui/dialogue/conversation.h"
#include "engine/drawing/lettering.h"
#include "engine/engine.h"
#include "foundation/helpers/list_extensions.h"
#include "missions/frame/capture_zone_controller.h"
#include "missions/frame/enemy_waves.h"
#include "missions/generated/zone_tickets.h"
#include "npc/npc_weapon_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"

static const RegisterComponent<E1M4Controller> registered;

void E1M4Controller::fields(Fields& f) {
    ZoneCaptureMissionController::fields(f);
    f("platformKinds", platformKinds);
    f("platformSpawns", platformSpawns);
    f("worldMarker", worldMarker);
    f("house", house);
    f("lastWreck", lastWreck);
}

void E1M4Controller::onCreate() {
    ZoneCaptureMissionController::onCreate();
    // This comes after the base class's onCreate, so that these values stand whatever it has set.
    require<EnemyWaves>().canSpawnEnemyWaves = false;
    enemyLoseAt0Tk = winIfNoEnemiesOnReinforcement = false;
}

void E1M4Controller::onStart() {
    ZoneCaptureMissionController::onStart();
    // The platforms have to exist before their faction is set, because setPlatformsFaction walks
    // the list that spawnPlatforms fills. The direct call is needed as well as the subscription,
    // which only reports later changes of owner.
    spawnPlatforms();
    setPlatformsFaction(Faction::Neutral);
    zones().front()->onOwnerChanged.subscribe(*this, &E1M4Controller::setPlatformsFaction);
    require<EnemyWaves>().onWaveSpawned.subscribe(*this, [this](const EnemyWaves::Ships& wave) {
        for (ShipController* unit : wave) unit->ship.display.name = enemyNames.next();
    });
    // The limit is read once, when the callback is made. letThemCome writes to the same field, so
    // reading it anew each time would add the guns on top of an earlier sum.
    units().onUnitsUpdated.subscribe(
        *this, [this, most = require<EnemyWaves>().maxConcurrentEnemies](Faction) { letThemCome(most); });
}

/// The enemy's guns are no reason for his ships to stay away. When half of what they may land is used up, they come in
/// numbers.
void E1M4Controller::letThemCome(int most) {
    // With a limit of 4, three structures on the enemy's side and 40% of his tickets left, the new
    // limit is 4 + 3 + 3 = 10. With no structures and 60% left it is 4 again, since the sum is
    // worked out afresh.
    constexpr float late = 0.5f;
    constexpr int more = 3;
    auto isGun = [](const ShipController* unit) { return unit->unitType == UnitType::Structure; };
    const auto hisGuns = std::ranges::count_if(units().units(Faction::Enemy), isGun);
    require<EnemyWaves>().maxConcurrentEnemies =
        most + int(hisGuns) + (tickets().part(Faction::Enemy) < late ? more : 0);
}

/// The platforms are each of another kind, and all see farther than they would on a ship.
void E1M4Controller::spawnPlatforms() {
    constexpr float farther = 1.5f;
    const std::vector<Pose> places = placesIn(platformSpawns);
    const std::vector<Ship> kinds = ListExtensions::getRandom(platformKinds, places.size());
    for (ShipController* gun : ShipSpawnService::spawnUnits(Faction::Enemy, kinds, places, {.addToInstances = false})) {
        strengthen(*gun, {{BuffType::TurretRange, farther}});
        if (auto* gunner = gun->get<NPCWeaponController>()) gunner->ignoreWeaponRanges = true;
        // Each platform and its marker are added in the same pass, so one index finds both.
        guns.push_back(*gun);
        markers.push_back(scene().instantiate(worldMarker, {.parent = &gun->object()}));
    }
}

/// Platforms that belong to nobody sleep.
void E1M4Controller::setPlatformsFaction(Faction faction) {
    for (size_t i = 0; i < guns.size(); ++i) {
        // A dead platform keeps its place in the list. Erasing it would shift the guns against
        // their markers.
        if (!guns[i] || guns[i]->isDeadOrDestroyed()) continue;
        guns[i]->setFaction(faction);
        guns[i]->toggleAllShipBehaviors(*this, faction != Faction::Neutral);
        // The marker shows on neutral and enemy platforms alike, and goes only when the platform
        // is the player's.
        if (markers[i]) markers[i]->setActive(faction != Faction::Friendly);
    }
}

Routine E1M4Controller::story() {
    constexpr double untilShot = 4;  // when the Watch says: fire
    // Neither of these two is awaited, so both go on while the story below waits.
    talkOnTheWay();
    awaitClearIce();
    co_await ZoneCaptureMissionController::story();
    if (!didSetupEnemyAlternateDefeat()) co_return;
    co_await seconds(untilShot);
    loseTheHouse();
    // The house burns first and the ice is cleared after it, so the wreck is found only when no
    // enemy is left to disturb the scene.
    co_await until([] { return !units().hasActiveEnemyShips(); });
    hushMusic();
    co_await findTheWreck();
    mission().objective = MissionObjective::DestroyShipsOnly;
    BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = true, .endImmediately = true});
}

/// The battle is won as soon as the last enemy is gone, which may be while the Watch still speaks.
Routine E1M4Controller::awaitClearIce() {
    // The first condition matters: the ice may also be empty before the alternate defeat, and that
    // must not count as a victory.
    co_await until([this] { return didSetupEnemyAlternateDefeat() && !units().hasActiveEnemyShips(); });
    sealVictory();
}

/// People talk while the number of ships shrinks that the enemy may still land.
Routine E1M4Controller::talkOnTheWay() {
    // The tickets at the start are the measure for both lines. From 40 tickets, the first line
    // comes below 30 and the second below 20; if both marks are passed at once, both lines are
    // still asked for, in this order.
    const float whole = tickets().left(Faction::Enemy);
    for (auto [part, line] : {std::pair{0.75f, "washing"}, {0.5f, "street"}}) {
        co_await until([this, least = part * whole] { return tickets().left(Faction::Enemy) < least; });
        say(line);
    }
}

Routine E1M4Controller::onDefeat() {
    co_await presentQuickAlert("title_mission_objectives_failed", 2);
    BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = false});
}

/// The house beside the middle buoy burns: whoever lived there was leaving, like the Moored.
void E1M4Controller::loseTheHouse() {
    engine().effects.play("explosion_3", {.position = house->transform.position()});
    engine().sound.play("Sound/mine_explosion_1", {.position = house->transform.position()});
    // The name is written before the wreck is switched on, so that it does not appear with another
    // text.
    lastWreck->getInChildren<Lettering>(Which::All)->text = getMissionStringRes("wreck_name");
    house->setActive(false);
    lastWreck->setActive(true);
}

Routine E1M4Controller::findTheWreck() {
    constexpr float room = 9;
    Cutscene cutscene;
    clearStage();
    cutscene.show({{lastWreck, room}}, {.isStiff = true});
    cutscene.lookFrom({24, -35, 0}, {-0.5f, 1, 0});
    Conversation talk(mission().initialScenarioPath);
    co_await talk.play("9");
}

Routine E1M4Controller::briefing() {
    Cutscene cutscene;
    showZones(cutscene);
    co_await say("2");
    co_await say("3");
    co_await teach({"support_power"});
}

void E1M4Controller::onAlternatDefeatSetup() {
    auto* music = BackgroundMusicService::instance();
    if (music && !enemyDefeatPhaseBgm.empty()) music->playMusic(enemyDefeatPhaseBgm);
    // The platforms join the player here, whoever holds the first zone.
    setPlatformsFaction(Faction::Friendly);
    presentObjectives({primary("objective_3")});
    // This method can't wait, so the two lines run in a routine of their own, which keeps them in
    // order.
    helpIsNoted();
}

Routine E1M4Controller::helpIsNoted() {
    co_await say("reinforcements_msg1");
    co_await say("reinforcements_msg2");
}
