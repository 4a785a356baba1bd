/*
 * Runs one story mission as a single coroutine. `initPlayerPosition` exchanges the flagship and
 * `onStart` spawns the damaged carrier; `story` then awaits films and fights one after the other,
 * so the order of its lines is the order of the mission. At two points it asks whether the guarded
 * unit is lost and, if so, leaves through `loseGuarded` instead of the closing film. The remaining
 * methods play films, flash the picture and show blinking messages.
 */
#include "campaign/e0m0/e0m0_controller.h"

#include "battle/background_music_service.h"
#include "battle/battle_end_service.h"
#include "battle/cruise_service.h"
#include "battle_ui/displays/combo_counter_ui_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "battle_ui/overlays/battle_canvas_ui_controller.h"
#include "battle_ui/overlays/pause_menu_ui_controller.h"
#include "battle_ui/photo/free_camera_controller.h"
#include "campaign/e0m0/roaming_units.h"
#include "combat/battle_chatter_service.h"
#include "combat/cutscene.h"
#include "engine/timelines/timeline_director.h"
#include "foundation/constants.h"
#include "foundation/saves/prefs_service.h"
#include "ships/ship_controller.h"
#include "ships/ship_spawn_service.h"
#include "weapons/player_weapon_controller.h"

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
    // The exchange comes before the call to the base class, so that the base class already finds
    // the new flagship.
    replaceFlagship(frostfall, frostfallPrefab);
    MissionHelperController::initPlayerPosition();
    if (auto* canvas = BattleCanvasUIController::instance()) canvas->autoPlayTitleCard = false;
}

void E0M0Controller::onStart() {
    constexpr float carrierHull = 0.25f, cruisesAfter = 2.5f;
    if (auto* cruise = CruiseService::instance()) cruise->autoCruiseTimeMin = cruisesAfter;
    guarded = ShipSpawnService::spawnUnit(Faction::Friendly, carrier, carrierSpawn->transform.pose(), {});
    // She starts with a quarter of her hull: of 4000 points, 1000 are left.
    guarded->setHitPoints(guarded->ship.getMaxHp() * carrierHull);
    // The hold is in the name of this controller and outlasts this method.
    guarded->damageOff.hold(*this);
    RoamingUnits::muffle(*guarded);
    if (auto* radio = BattleChatterService::instance()) radio->setEnabled(false);
    if (auto* combo = ComboCounterUIController::instance()) combo->anyScreen().hidden.hold(*this);
    toggleDrift(false);
}

Routine E0M0Controller::story() {
    constexpr int missileLevel = 5;
    // Taken by reference, so the level changes in the player's own magazines and not in copies.
    for (WeaponMagazine& magazine : PlayerWeaponController::current().magazines)
        magazine.projectile.display.level = missileLevel;
    auto& others = require<RoamingUnits>();
    co_await watch("film_e0m0_intro");
    // Waits for the end of the intro film, so the roaming units do not start during it.
    others.start();
    co_await interceptMissiles();
    if (Constants::isPC()) others.spawnRoamingCarriers();
    co_await saveCarrier();
    // `saveCarrier` returns in either case, so the outcome has to be asked for here. The
    // `co_return` keeps the later chapters from running after a defeat.
    if (isGuardedLost()) {
        co_await loseGuarded();
        co_return;
    }
    co_await watch("film_e0m0_enemy_intro");
    co_await destroyJammers();
    co_await fireLongGun();
    co_await guardDesignator();
    if (isGuardedLost()) {
        co_await loseGuarded();
        co_return;
    }
    closeChapter();
    others.stop();
    // Awaited, so the picture is fully white before units and stage are cleared away.
    co_await flash(0, 1);
    others.clear();
    clearStage();
    // Not awaited: the white fades while the closing film is already starting.
    flash(1, 0);
    co_await watch("film_e0m0_outro");
    co_await endChapter();
}

/// The battle is lost with the ship that the player guards. His own may well be whole, so he is told what he has lost
/// by.
Routine E0M0Controller::loseGuarded() {
    co_await presentQuickAlert("title_mission_objectives_failed", 2);
    // The alert is awaited first, so the player can read the reason before the battle is reported
    // as lost.
    BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = false});
}

/// The music goes on as it was. A film that stays at its end leaves its last picture for the results.
Routine E0M0Controller::watch(std::string film) {
    auto* music = BackgroundMusicService::instance();
    if (music) {
        music->ignoreIntensity = true;
        music->stopCurrentMusic();
    }
    Handle<SceneObject> stage = scene().instantiate(film);
    const Handle<TimelineDirector> timeline = stage->require<TimelineDirector>();
    {
        // The film calls these methods by name, so they are made known to the timeline before it
        // plays.
        timeline->allow("say", *this, &E0M0Controller::speak);
        timeline->allow("disablePausePhotoMode", *this, &E0M0Controller::disablePausePhotoMode);
        // Lives in a block of its own, so that the cutscene is over and gone before its stage may
        // be destroyed below.
        Cutscene cutscene;
        co_await cutscene.play(timeline);
    }
    if (timeline->atEnd != AtEnd::Stay) stage->destroy();
    if (!music) co_return;
    music->ignoreIntensity = false;
    music->playMusic(music->currentMode());
}

/// Nothing interrupts the last lines.
void E0M0Controller::disablePausePhotoMode() {
    // Pause and photo mode are both refused in the name of this controller. `watch` does not give
    // them back, so the ban outlasts the film that asked for it.
    if (auto* pause = PauseMenuUIController::instance()) pause->setCanPause(*this, false);
    if (auto* photos = FreeCameraController::instance()) photos->forbidden.hold(*this);
}

/// Turns the whole picture white, or back: from one strength of the flash to the other.
Routine E0M0Controller::flash(float from, float to) {
    constexpr double change = 0.2;
    // The lambda runs after this function has returned, so it holds copies of `from` and `to`.
    return over(*this, change, [=, this](float part) {
        const float strength = from + (to - from) * part;
        // At a strength of 0 the look is switched off instead of staying on unseen. From 1 to 0,
        // half the time gives 0.5.
        engine().drawing.looks["flash"].set(*this, strength > 0, strength);
    });
}

void E0M0Controller::speak(std::string id) { say(id); }

Routine E0M0Controller::callOut(std::string id) {
    constexpr double shownSeconds = 2, interval = 0.15;
    constexpr int changes = 6;
    announce(id, shownSeconds);
    // Odd changes show the text with "_alt", even ones the plain text, so the sixth and last
    // leaves the plain one standing.
    for (int change = 1; change <= changes; ++change) {
        co_await seconds(interval);
        const std::string text = getMissionStringRes(change % 2 == 1 ? id + "_alt" : id);
        // Asked for anew in each round, because the alerts may be gone after a wait.
        if (auto* alerts = AlertUIController::instance()) alerts->setQuickAlertText(text);
    }
    // The changes have used 6 * 0.15 = 0.9 of the 2 seconds, so 1.1 remain and the routine ends
    // together with the announcement.
    co_await seconds(shownSeconds - changes * interval);
}
