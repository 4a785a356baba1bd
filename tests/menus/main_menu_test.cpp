/*
 * Tests the main menu and the loading screen in front of it, on an engine that draws no real
 * pictures. MainMenuTest sets up just the interface and its texts; tests that need the whole
 * startup call BeforeSceneLoad themselves. Most tests open the scene, tap widgets by name and look
 * at the menu's model, the settings or the engine. LoadingScreenTest hooks into draw instead and
 * compares the sequence of pictures that a player would see.
 */
#include "engine/files/resources.h"
#include "engine/interface/interface.h"
#include "engine/interface/widgets/label.h"
#include "foundation/constants.h"
#include "foundation/interface_texts.h"
#include "foundation/records/game_settings.h"
#include "foundation/records/reward.h"
#include "foundation/scenes/game_session.h"
#include "foundation/scenes/scene_loading_service.h"
#include "foundation/startup/orvik_application.h"
#include "menus/main_menu_ui_controller.h"
#include "tests/foundation/saves_fixture.h"

struct MainMenuTest : SavesTest {
    MainMenuTest() : menuGame(resources::templateFolders()) {
        menuGame.interface = std::make_unique<ui::Interface>(menuGame);
        InterfaceTexts::provide(*menuGame.interface);
    }
    // The logo is shown when the session says that it has not been seen yet, so this flag decides
    // in which state the menu opens.
    void open(bool withLogo = false) {
        PrefsService::setDidStartE0M0(true);
        GameSession::instance()->didShowSplash = !withLogo;
        menuGame.scenes.change("MenuScene");
        menuGame.runFrames(5);
    }
    bool tap(const std::string& widget) {
        // The result is kept before the frames run, which give the menu time to fade to its next
        // group.
        bool isDone = menuGame.interface->tap(widget);
        menuGame.runFrames(60);
        return isDone;
    }
    MenuMode shown() { return menuGame.scene().all<MainMenuUIController>().front()->model.currentMenu; }
    Engine menuGame;
};

TEST_F(MainMenuTest, LeadsFromGroupToGroupAndBack) {
    PrefsService::setDidStartE0M0(true);
    open();
    for (auto [button, next] :
         std::vector<std::pair<std::string, MenuMode>>{{"start", MenuMode::Main},
                                                       {"back from main", MenuMode::Splash},
                                                       {"start", MenuMode::Main},
                                                       {"play", MenuMode::GameMode},
                                                       {"back from game modes", MenuMode::Main}}) {
        // Each step begins where the one before it ended, so the order of the pairs is part of the
        // test.
        EXPECT_TRUE(tap(button)) << button;
        EXPECT_EQ(shown(), next) << button;
    }
    EXPECT_FALSE(tap("start")) << "it belongs to another group";
    EXPECT_FALSE(tap("instantAction"));
}

TEST_F(MainMenuTest, OpensWithItsSceneOnceInARun) {
    open(true);
    EXPECT_FALSE(tap("start"));
    // While the logo is up, messages are held back. Skipping it must release them, or the player
    // would get none for the rest of the run.
    EXPECT_TRUE(OrvikApplication::messagesOff.held());
    EXPECT_TRUE(tap("skipLogo"));
    EXPECT_FALSE(OrvikApplication::messagesOff.held());
    EXPECT_TRUE(tap("start"));
    // Not through open(), which would set the flag itself. Here the menu has to remember that the
    // logo was shown.
    menuGame.scenes.change("MenuScene");
    menuGame.runFrames(5);
    EXPECT_TRUE(tap("start"));
}

TEST_F(MainMenuTest, FiveQuickTapsOnTheLogoFillADevelopersPurse) {
    auto kitsAfter = [&](int taps) {
        for (int i = 0; i < taps; ++i) {
            menuGame.interface->tap("logo");
            // Taps in one call are 50 frames apart, which still counts as quick. With the 20
            // frames below, two calls are 70 apart, which ends the row.
            menuGame.runFrames(50);
        }
        menuGame.runFrames(20);
        return PrefsService::playerCurrencies()[ResourceType::UpgradeKit];
    };
    for (bool isForDevelopers : {false, true}) {
        Constants::isEditorOrDebug = isForDevelopers;
        open();
        const double before = kitsAfter(0);
        EXPECT_EQ(kitsAfter(4), before);
        // 4 taps and then 1 make five, but the pause between them is too long, so nothing is paid.
        // The 5 below come in one row and bring 1000, for developers alone.
        EXPECT_EQ(kitsAfter(1), before);
        EXPECT_EQ(kitsAfter(5), before + (isForDevelopers ? 1000 : 0));
    }
}

TEST_F(MainMenuTest, ObjectsLeaveMachinesThatTheyAreNotMeantFor) {
    menuGame.templates.add("for fingers", R"({"components": {"PlatformObjectDestroy": {"destroyOnPC": true}}})");
    for (bool isPhone : {true, false}) {
        Constants::isForceDebugMobile = isPhone;
        // No frame runs in between, so the object must be gone by the time instantiate returns.
        EXPECT_EQ(menuGame.scene().instantiate("for fingers").alive(), isPhone);
    }
}

TEST_F(MainMenuTest, ThePlayersScaleGoesOnTopOfThatOfTheMachine) {
    OrvikApplication::BeforeSceneLoad(menuGame);
    menuGame.cameras.size = {2400, 1080};
    open();
    auto unitAt = [&](float uiScale) {
        GameSettings settings = PrefsService::gameSettings();
        settings.graphics.uiScale = uiScale;
        PrefsService::setGameSettings(settings);
        // The interface takes up the new setting in the next frame, so its scale cannot be read
        // before.
        menuGame.runFrames(1);
        return menuGame.interface->pixelsPerUnit();
    };
    // A scale of 0 counts as no change: it gives the same unit as 1 does below.
    const float onDesktop = unitAt(0);
    EXPECT_FLOAT_EQ(unitAt(1.2f), onDesktop * 1.2f);
    EXPECT_FLOAT_EQ(unitAt(1), onDesktop);
    menuGame.interface->setTouch(true);
    // Touch makes everything larger by more than a fifth, even though the player's own scale is
    // back at 1.
    EXPECT_GT(unitAt(1), onDesktop * 1.2f);
}

TEST_F(MainMenuTest, AsksBeforeItQuits) {
    open();
    tap("quit");
    EXPECT_FALSE(menuGame.quitting);
    // Answer 0 declines and answer 1 agrees. The question has to work a second time after it was
    // declined.
    menuGame.interface->tap("answer", 0);
    menuGame.runFrames(60);
    EXPECT_FALSE(menuGame.quitting);
    tap("quit");
    menuGame.interface->tap("answer", 1);
    menuGame.runFrames(1);
    EXPECT_TRUE(menuGame.quitting);
}

TEST_F(MainMenuTest, WhoQuitsHearsWhetherHisProgressIsSaved) {
    namespace fs = std::filesystem;
    // The process number keeps test runs that go on side by side out of each other's folders. The
    // obstacle is a folder that bears the name of the file to be written.
    const fs::path folder = fs::temp_directory_path() / ("main_menu_" + std::to_string(getpid())),
                   obstacle = folder / "PlayerData/0.orvik.new";
    fs::create_directories(obstacle);  // in the way of every write
    useFolder(folder);
    open();
    PrefsService::updateCurrency(ResourceType::Money, 1);
    auto told = [&] {
        tap("quit");
        // Read before the answer, which closes the pop-up. The cast throws if the widget is no
        // label.
        const std::string text = dynamic_cast<ui::Label&>(*menuGame.interface->find("Text")).text;
        tap("answer");
        return text;
    };
    EXPECT_EQ(told(), "msg_save_failed");
    EXPECT_EQ(takeLog().size(), 1u);
    // Nothing else changes between the two questions, so the other text shows that the saving has
    // succeeded after all.
    fs::remove(obstacle);
    EXPECT_EQ(told(), "msg_quit_game_confirmation");
    // Saving turns away from the folder before it is deleted.
    useFolder({});
    fs::remove_all(folder);
}

/// Writes down what the pictures show, each change once.
struct LoadingScreenTest : MainMenuTest {
    LoadingScreenTest() {
        GameSession::instance()->didShowSplash = true;
        menuGame.draw = [this] {
            // The loading screen hangs in the lasting scene, so it can outlive the scene that it
            // covers.
            bool isCovered = menuGame.scenes.lasting().top().getInChildren<LoadingScreenViewHolder>() != nullptr;
            std::string picture = menuGame.scene().name + (isCovered ? "(covered)" : "");
            // Equal pictures in a row are written down once, so the tests do not depend on how
            // many frames a state lasts.
            if (seen.empty() || seen.back() != picture) seen.push_back(picture);
        };
    }
    using Pictures = std::vector<std::string>;
    Pictures seen;
};

TEST_F(LoadingScreenTest, StandsFromTheFirstPictureUntilTheGameIsReady) {
    OrvikApplication::BeforeSceneLoad(
        menuGame, {{"the first scene", [&] { menuGame.scenes.change("MenuScene"); }}, {"more", [] {}}});
    menuGame.runFrames(30);
    // At first there is no scene and its name is empty. The menu then stands behind the cover
    // while the second step is still to come.
    EXPECT_EQ(seen, (Pictures{"(covered)", "MenuScene(covered)", "MenuScene"}));
    EXPECT_TRUE(tap("start"));
}

TEST_F(LoadingScreenTest, StaysForASceneThatIsOnItsWayWhenTheGameGetsReady) {
    // loadScene only sets the change going, so the startup steps are done before the scene is
    // there. A cover that left with the last step would add an empty name to the list.
    auto load = [] { SceneLoadingService::instance()->loadScene(Constants::Scene::MenuScene); };
    OrvikApplication::BeforeSceneLoad(menuGame, {{"the first scene", load}});
    menuGame.runFrames(30);
    EXPECT_EQ(seen, (Pictures{"(covered)", "MenuScene"}));
}

TEST_F(LoadingScreenTest, IsSeenBeforeTheLoadAlsoWhereManyFramesMakeOnePicture) {
    open();
    SceneLoadingService::instance()->loadScene(Constants::Scene::BattleScene);
    // Each call passes a tenth of a second, several frames, but draws once. The cover must wait
    // for a picture of its own before the load begins, or the second entry would be missing.
    for (int i = 0; i < 3; ++i) menuGame.advance(0.1);
    EXPECT_EQ(seen, (Pictures{"MenuScene", "MenuScene(covered)", "BattleScene"}));
}
