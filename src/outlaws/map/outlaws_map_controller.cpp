/*
 * Runs the sector map from the moment the scene starts: it begins a run, loads the saved one,
 * moves it into the next sector or shows its results. run() reads the saved session, so a change
 * is made on a copy and takes effect through save(). When the map is up, a press on a node goes to
 * the screen, and the screen's confirmation comes back as launchMission, which leaves for the
 * battle. A run that is over goes to the result screens instead and raises no onMapReady.
 */
#include "outlaws/map/outlaws_map_controller.h"

#include "battle/battle_end_service.h"
#include "battle/battle_launch.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "engine/base/log.h"
#include "engine/drawing/line_renderer.h"
#include "foundation/cameras/skybox.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/scenes/scene_loading_service.h"
#include "outlaws/map/outlaws_map_camera_controller.h"
#include "outlaws/map/outlaws_map_ui_controller.h"
#include "outlaws/map/sector_environment.h"
#include "outlaws/outlaws_content_generator.h"
#include "outlaws/outlaws_run.h"
#include "outlaws/results/outlaws_result_ui_controller.h"
#include "outlaws/results/reward_select_ui_controller.h"
#include "outlaws/results/run_rewards.h"

static const RegisterComponent<OutlawsMapController> registered;

using Outlaws::MapNode, Outlaws::Sector, Outlaws::Session;

static SceneParameters& parameters() { return SceneLoadingService::instance()->params; }
static OutlawsMapUIController& screen() { return *OutlawsMapUIController::instance(); }
static AlertUIController& alerts() { return *AlertUIController::instance(); }
static void log(const std::string& what) { logInfo("OutlawsMapController - " + what); }

void OutlawsMapController::fields(Fields& f) {
    f("node", node);
    f("openWay", openWay);
    f("otherWay", otherWay);
    f("eye", eye);
    f("sky", sky);
    f("environment", environment);
    f("nodeSelectSound", nodeSelectSound);
    f("nodeConfirmSound", nodeConfirmSound);
}

const Session& OutlawsMapController::run() { return PrefsService::playableOutlawsSession(); }

/// A developer may have played a battle of his own on the way, which counted for no run. All that is here does.
void OutlawsMapController::onCreate() { parameters().forget(SceneParameters::isInstantAction); }

void OutlawsMapController::onStart() {
    screen().onBackPressed.subscribe(*this, [](auto&&...) { leave(); });
    screen().onNodePressed.subscribe(*this, &OutlawsMapController::onNodePressed);
    // The screen takes its names from the nodes of the current sector, so the name is looked up
    // there again.
    screen().onNodeMoveConfirmed.subscribe(
        *this, [this](const std::string& name) { launchMission(*OutlawsRun::findNode(*run().currentSector, name)); });
    screen().onNodeMoveInsufficientFuel.subscribe(
        *this, [](auto&&...) { alerts().presentQuickAlert("outlaws_map_insufficient_fuel_error", 2); });
    setupSession();
}

/// Whatever is new in the run is saved before the player sees it.
void OutlawsMapController::setupSession() {
    const auto mode = parameters().get(SceneParameters::runMode, OutlawsGameMode::Unknown, true);
    const bool isNew = parameters().get(SceneParameters::isNewRun, false, true);
    log("START, game mode: " + nameOf(mode));
    // It may come before the map is bound, as the screen puts off the flicker to the end of the
    // frame.
    tellWhatChanged();
    // An empty session leads to a new run too, even if no new one was asked for, with Unknown as
    // the mode if the parameters name none.
    if (isNew || run().isEmpty()) {
        log("generating new map (new game, " + nameOf(mode) + ")");
        save(OutlawsRun::begin(mode));
    } else if (BattleEndService::didOutlawsSessionEnd(run())) {
        // The map behind the results gets its sky but no marks or ways, and is not bound to the
        // screen.
        showSky(*run().currentSector);
        return endRun();
    } else {
        log("loading session");
        // A sector that is at its end or not whole is left for a new one before anything is shown.
        if (run().currentSector->didReachEnd() || !OutlawsRun::isWhole(*run().currentSector)) goToNextSector();
    }
    show(*run().currentSector);
    // The screen has to know the nodes before onMapReady, since the tutorial that listens there
    // focuses a node by its name.
    screen().bind(run());
    onMapReady.raise(run().gameMode);
}

void OutlawsMapController::goToNextSector() {
    log("generating new map (reached end of map)");
    Session next = run();
    OutlawsRun::enterNextSector(next);
    save(std::move(next));
}

void OutlawsMapController::save(Session run) {
    log("saving session");
    auto& effects = environment->require<SectorEnvironment>();
    // The look is drawn and stored in the sector before the session is saved, so that showSky can
    // restore the same one at each later visit.
    effects.draw();
    effects.storeIn(*run.currentSector);
    PrefsService::updatePlayableOutlawsSession(run);
}

/// Most runs have paid before the player sees their results; a one-shot run pays when he has chosen what he keeps.
void OutlawsMapController::endRun() {
    log("OUTLAWS SESSION OVER, game mode: " + nameOf(run().gameMode));
    screen().screen.hidden.hold(*this);
    auto& results = *OutlawsResultUIController::instance();
    results.onFinishPressed.subscribe(*this, [](auto&&...) { leave(); });
    results.presentResults(run());
    const std::vector<Reward> pay = OutlawsContentGenerator::generateSessionRewards(run());
    if (run().gameMode != OutlawsGameMode::OneShot) {
        results.bindRewards(pay);
        results.onNextPressed.subscribe(*this, [&results](auto&&...) { results.presentRewards(); });
        return RunRewards::bringHome(pay);
    }
    auto& choice = *RewardSelectUIController::instance();
    choice.loadLootAndConvertUpgrades(run(), pay);
    results.onNextPressed.subscribe(*this, [&choice](auto&&...) { choice.present(); });
    // Here the rewards are not known until the player confirms, so they are bound to the results
    // after that and not when the results appear.
    choice.onConfirmPressed.subscribe(*this, [&results](const std::vector<Reward>& rewards) {
        RunRewards::bringHome(rewards);
        results.bindRewards(rewards);
        results.presentRewards();
    });
}

/// Tells what the last battle has changed. Of two changes the player reads the second.
void OutlawsMapController::tellWhatChanged() {
    if (parameters().get(SceneParameters::didReduceThreat, false, true)) {
        alerts().presentQuickAlert("outlaws_map_intel_threat_level_reduced", 3);
        screen().flickerThreat();
    }
    if (parameters().get(SceneParameters::didRaiseBounty, false, true))
        alerts().presentQuickAlert("outlaws_map_intel_boss_reward_updated", 4.5);
}

void OutlawsMapController::show(const Sector& sector) {
    constexpr float roomOfNode = 20;
    constexpr double dawn = 0.6;
    alerts().fadeIn(dawn);
    std::vector<Handle<SceneObject>> marks;
    for (const MapNode& place : sector.map)
        marks.push_back(scene().instantiate(node, {.position = place.nodePos, .parent = &object()}));
    eye->require<OutlawsMapCameraController>().setVCamTargets(marks, roomOfNode);
    drawWays(sector);
    showSky(sector);
}

/// The sector's number says how its sky lies: it stays as it is, and another sector under the same sky differs. Marks
/// and ways need to be the brightest.
void OutlawsMapController::showSky(const Sector& sector) {
    constexpr size_t figures = 4;
    static const Colour dim("B4B4B4");
    // atoi stops at the first character that is no digit: a name that starts with "12 " turns the
    // sky by 12, and one that starts with a letter by 0.
    const auto number = float(std::atoi(sector.name.substr(0, figures).c_str()));
    setSky(*this, "Skyboxes/" + sector.skyboxName);
    engine().drawing.skyTint.set(*this, true, dim);
    sky->transform.setLocalRotation(aroundAxis({0, 0, 1}, number));
    environment->require<SectorEnvironment>().restore(sector);
}

void OutlawsMapController::drawWays(const Sector& sector) {
    const MapNode& here = OutlawsRun::here(sector);
    for (const MapNode& from : sector.map)
        for (auto& [name, place] : from.forwardNeighbors) {
            // Addresses are compared, so here() must give a reference into this same sector's map;
            // otherwise no way would be drawn as open. Each way is drawn from the node that has it
            // among its forward neighbours.
            SceneObject& way = scene().instantiate(&from == &here ? openWay : otherWay, {.parent = &object()});
            way.require<LineRenderer>().positions = {from.nodePos, place};
        }
}

void OutlawsMapController::onNodePressed(const std::string& name) {
    // The sound is for nodes within reach, but the screen is told of each press, which clears the
    // focus when a node out of reach is pressed.
    if (OutlawsRun::canMoveTo(*run().currentSector, name))
        engine().sound.play(nodeSelectSound, {.channel = SoundChannel::Interface});
    screen().focus(name);
}

/// Fuel and the ship's place on the map change at the end of the battle.
void OutlawsMapController::launchMission(const MapNode& node) {
    engine().sound.play(nodeConfirmSound, {.channel = SoundChannel::Interface});
    // The mission is read from the node, so a node without one must not get here.
    BattleLaunch{.mission = *node.mission,
                 .from = Constants::Scene::OutlawsMapScene,
                 .stakes = BattleLaunch::Stakes{.fuelSpend = float(node.cost), .nextNode = node.nodeName}}
        .start();
}

void OutlawsMapController::leave() {
    parameters().set(SceneParameters::showsOutlawsTitle, false);
    SceneLoadingService::instance()->loadScene(Constants::Scene::OutlawsMenuScene);
}
