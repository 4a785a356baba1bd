#include "campaign/e0m0/e0m0_controller.h"

#include "battle/background_music_service.h"
#include "battle/battle_end_service.h"
#include "battle/field/obstacle_spawn_controller.h"
#include "battle/field/pickup_spawn_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "battle_ui/overlays/battle_canvas_ui_controller.h"
#include "battle_ui/results/results_ui_controller.h"
#include "campaign/e0m0/long_gun_ui_controller.h"
#include "campaign/e0m0/roaming_units.h"
#include "combat/cutscene.h"
#include "engine/timelines/timeline_director.h"
#include "foundation/constants.h"
#include "foundation/saves/prefs_service.h"
#include "ships/ship_controller.h"
#include "ships/ship_spawn_service.h"

static const RegisterComponent<E0M0Controller> registered;

void E0M0Controller::fields(Fields& f) {
    MissionHelperController::fields(f);
    f("frostfall", frostfall);
    f("frostfallPrefab", frostfallPrefab);
    f("missile", missile);
    f("attacker", attacker);
    f("carrier", carrier);
    f("attackerSpawn", attackerSpawn);
    f("carrierSpawn", carrierSpawn);
    f("jammer", jammer);
    f("jammerSpawns", jammerSpawns);
    f("enemyFleet", enemyFleet);
    f("friendlyFleet", friendlyFleet);
    f("designator", designator);
    f("designatorSpawn", designatorSpawn);
    f("designatorSurroundings", designatorSurroundings);
    f("designatorSeconds", designatorSeconds);
}

void E0M0Controller::initPlayerPosition() {
    PrefsService::setDidStartE0M0(true);
    // A first battle forgives.
    constexpr float damageTaken = 0.35f;
    replaceFlagship(frostfall, frostfallPrefab)
        .buffController()
        ->applyBuff(BuffType::BaseDamageReceived, damageTaken, BuffUpdateMethod::Multiply);
    MissionHelperController::initPlayerPosition();
    if (auto* canvas = BattleCanvasUIController::instance()) canvas->autoPlayTitleCard = false;
}

void E0M0Controller::onStart() {
    constexpr float carrierHull = 0.25f;
    guarded = ShipSpawnService::spawnUnit(Faction::Friendly, carrier, carrierSpawn->transform.pose(), {});
    guarded->setHitPoints(guarded->ship.getMaxHp() * carrierHull);
    guarded->damageOff.hold(*this);
    for (const Pose& place : placesIn(jammerSpawns)) {
        Ship record = jammer;
        record.display.name = getMissionStringRes("jammer_name");
        lamps.push_back(ShipSpawnService::spawnUnit(Faction::Neutral, record, place, {}));
        lamps.back()->damageOff.hold(*this);
    }
    lightJammers(false);
    if (auto* rocks = ObstacleSpawnController::instance()) rocks->setEnabled(false);
    if (auto* supplies = PickupSpawnController::instance()) supplies->setEnabled(false);
}

Routine E0M0Controller::story() {
    auto& others = require<RoamingUnits>();
    co_await watch("film_e0m0_intro");
    others.start();
    co_await interceptMissiles();
    if (Constants::isPC()) others.spawnRoamingCarriers();
    co_await saveCarrier();
    if (isGuardedLost()) co_return BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = false});
    co_await watch("film_e0m0_enemy_intro");
    co_await destroyJammers();
    co_await fireLongGun();
    co_await guardDesignator();
    if (isGuardedLost()) co_return BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = false});
    others.stop();
    co_await watch("film_e0m0_outro");
    if (auto* results = ResultsUIController::instance()) results->victoryTitleText = "title_mission_over";
    BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = true});
}

Routine E0M0Controller::watch(std::string film) {
    auto* music = BackgroundMusicService::instance();
    if (music) {
        music->ignoreIntensity = true;
        music->stopCurrentMusic();
    }
    Handle<SceneObject> stage = scene().instantiate(film);
    {
        Handle<TimelineDirector> timeline = stage->require<TimelineDirector>();
        timeline->allow("say", *this, &E0M0Controller::speak);
        Cutscene cutscene;
        co_await cutscene.play(timeline);
    }
    stage->destroy();
    if (!music) co_return;
    music->ignoreIntensity = false;
    music->playMusic(BattleMusicMode::Battle);
}

void E0M0Controller::speak(std::string id) { say(id); }

Routine E0M0Controller::callOut(std::string id) {
    constexpr double shownSeconds = 2, interval = 0.15;
    constexpr int changes = 6;
    announce(id, shownSeconds);
    for (int change = 1; change <= changes; ++change) {
        co_await seconds(interval);
        const std::string text = getMissionStringRes(change % 2 == 1 ? id + "_alt" : id);
        if (auto* alerts = AlertUIController::instance()) alerts->setQuickAlertText(text);
    }
    co_await seconds(shownSeconds - changes * interval);
}
