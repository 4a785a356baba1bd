/*
 * Leads the player through the hangar by switching named screens on and off and moving the camera
 * to match. `open` holds the current tab and is empty in the ship picker; the shop is a layer
 * above that and leaves `open` alone. Changes of the ship come through `session.changed`, which
 * the stand follows. Both ways out, launching and going back, end in a change of scene, unless
 * `onExitHangar` takes over the way back.
 */
#include "hangar/hangar_controller.h"

#include "battle/battle_launch.h"
#include "engine/interface/interface.h"
#include "foundation/constants.h"
#include "foundation/scenes/scene_loading_service.h"
#include "hangar/screens/currency_view_controller.h"
#include "hangar/screens/hangar_picker_ui_controller.h"
#include "hangar/screens/hangar_tab_ui_controller.h"
#include "hangar/stage/hangar_camera_controller.h"
#include "hangar/stage/ship_stand.h"
#include "ships/ship_controller.h"

static const RegisterComponent<HangarController> registered;

static SceneLoadingService& scenes() { return *SceneLoadingService::instance(); }

void HangarController::fields(Fields& f) {
    f("music", music);
    f("musicOutlaws", musicOutlaws);
    f("launchSound", launchSound);
}

ShipStand& HangarController::stand() const { return require<ShipStand>(); }
HangarCameraController& HangarController::cameras() const { return require<HangarCameraController>(); }

// Upgrades has no inventory of its own and gets the modules as well.
Inventory& HangarController::inventory(HangarTab tab) {
    if (tab == HangarTab::Ammo) return ammo;
    if (tab == HangarTab::Turrets) return turrets;
    return modules;
}

bool HangarController::isNewOutlawsGame() const { return scenes().params.get(SceneParameters::isNewRun, false); }

void HangarController::onCreate() {
    mayLaunch = scenes().params.get(SceneParameters::canLaunch, false, true);
    // Subscribed before `onStart` picks the first ship, so that the stand hears of that one, too.
    session.changed.subscribe(*this, [this] { stand().show(session.ship()); });
    PrefsService::onPlayableShipsUnlocked.subscribe(*this, &HangarController::takeCommand);
    PrefsService::onFleetRanksUpdated.subscribe(*this, [this] { session.changed.raise(); });
}

void HangarController::onStart() {
    engine().sound.play(PrefsService::isOutlawsContext() ? musicOutlaws : music,
                        {.channel = SoundChannel::Music, .loop = true, .fadeIn = 1, .fadeOut = 1});
    session.show(PrefsService::currentPlayerShip().prefabName);
    // The stand must have its ship by now, because `unit()` is dereferenced; so the session comes
    // first, here and in `selectShip`.
    cameras().setup(*stand().unit());
    showShop(false);
    switchToShipPicker();
    onUIReady.raise();
    welcome();
}

/// The hangar explains itself once, when the player has something to spend: after his first battle.
void HangarController::welcome() {
    if (!PrefsService::didStartE0M0() || PrefsService::didSeeHangar()) return;
    // Noted before the question is asked, so that it does not come again even if the player leaves
    // without an answer.
    PrefsService::setDidSeeHangar(true);
    engine().interface->ask(
        *this, {.title = "hangar_tutorial_title", .text = "hangar_tutorial_description", .answers = {"btn_continue"}});
}

void HangarController::setAvailableShips(const std::vector<std::string>& names) {
    available = names;
    // The ship is the same, but whoever listens has to read the list again.
    session.changed.raise();
}

std::vector<Ship> HangarController::availableShips() const {
    std::vector<Ship> all = PrefsService::playableShips();
    if (!available.empty())
        std::erase_if(all, [&](const Ship& ship) { return !std::ranges::count(available, ship.prefabName); });
    return all;
}

void HangarController::selectShip(const std::string& prefabName) {
    session.show(prefabName);
    cameras().setup(*stand().unit());
    takeCommand();
}

// A locked ship can be looked at without becoming the player's. This runs again when ships are
// unlocked, and so takes the one on show as soon as it may be flown.
void HangarController::takeCommand() {
    if (session.ship().isUnlocked) PrefsService::setCurrentPlayerShip(session.ship());
}

void HangarController::show(const std::string& screen, bool shown) {
    // A screen that this hangar does not have is passed over.
    if (SceneObject* found = object().at(screen)) found->setActive(shown);
}

/// One room of the hangar is open at a time.
void HangarController::showRoom(const std::string& screen) {
    // A new room has to be added to this list, or it stays open beneath the others.
    for (const char* room : {"picker", "loadout", "upgrades"}) show(room, false);
    show(screen, true);
}

void HangarController::switchToShipPicker() {
    // Without an open tab, `back` leaves the hangar from here.
    open.reset();
    showRoom("picker");
    cameras().switchTo(HangarView::Manual);
}

void HangarController::switchToTab(HangarTab tab) {
    open = tab;
    showShop(false);
    showRoom(tab == HangarTab::Upgrades ? "upgrades" : "loadout");
    cameras().switchTo(tab == HangarTab::Turrets    ? HangarView::TurretOverview
                       : tab == HangarTab::Upgrades ? HangarView::Upgrades
                                                    : HangarView::Normal);
}

/// While the shop is open, the tab waits below, as the player has left it. Ranks are not claimed in a shop.
void HangarController::showShop(bool shown) {
    show("shop", shown);
    // Unlike the shop above, "currencies" and "loadout" have to exist.
    object().at("currencies")->require<CurrencyViewController>().model.enableFleetRank =
        !shown && !PrefsService::isOneShotContext();
    // The loadout is hidden and not made inactive, and in the name of this controller, so the same
    // call takes it back.
    object().at("loadout")->require<AnyUIController>().anyScreen().hidden.set(*this, shown);
}

void HangarController::launch() {
    // Another press while the launch sound plays is ignored.
    if (launching.running()) return;
    if (!isNewOutlawsGame()) return setOut();
    // In a one-shot run the text is "outlaws_menu_new_game_confirmation_oneshot_description",
    // otherwise the same without "_oneshot".
    const std::string mode = PrefsService::isOneShotContext() ? "_oneshot" : "";
    engine().interface->ask(*this,
                            {.title = "outlaws_menu_new_game_confirmation_title",
                             .text = "outlaws_menu_new_game_confirmation" + mode + "_description",
                             .answers = {"btn_cancel", "hangar_btn_launch"}},
                            [this](int answer) {
                                // Answers count from 0 in the order of the list: 0 is cancel, 1 is
                                // launch.
                                if (answer == 1) setOut();
                            });
}

/// The launch cover lies over everything while the sound plays, and goes again when the way out is barred.
void HangarController::setOut() {
    engine().sound.play(launchSound, {.channel = SoundChannel::Interface});
    show("launch cover", true);
    // The scene changes after the length of the sound, and `launching` counts as running until
    // then.
    launching = after(*this, engine().sound.length(launchSound), [this] { goToNextScene(); });
}

void HangarController::goToNextScene() {
    // Another scene is already on its way, so the cover is taken off and nothing else is started.
    if (scenes().isLoadingScene()) return show("launch cover", false);
    if (isNewOutlawsGame()) scenes().loadScene(Constants::Scene::OutlawsMapScene);
    else BattleLaunch::goOn();
}

bool HangarController::isMenuOpen() const {
    const auto* picker = object().getInChildren<HangarPickerUIController>();
    return picker && (picker->model.isDetailsMode || picker->model.isResetExpanded);
}

void HangarController::back() {
    // The shop is asked first because a tab may be open beneath it. From the shop over the
    // turrets, the first call closes the shop, the second leads to the picker, and the third
    // leaves.
    if (object().at("shop")->active()) showShop(false);
    else if (open) switchToShipPicker();
    else goToPreviousScene();
}

void HangarController::goToPreviousScene() {
    // Whoever set this closes the hangar himself, so the scene parameters stay as they are.
    if (onExitHangar) return onExitHangar();
    if (scenes().isLoadingScene()) return;
    int previous = scenes().params.get(SceneParameters::previousScene, Constants::Scene::MenuScene);
    BattleLaunch::takeBack();
    // Back in the Outlaws menu the run is chosen anew; an `isNewRun` left behind would still make
    // `isNewOutlawsGame` true.
    if (previous == Constants::Scene::OutlawsMenuScene)
        for (const char* choice : {SceneParameters::isNewRun, SceneParameters::runMode}) scenes().params.forget(choice);
    scenes().loadScene(previous);
}
