/*
 * Drives the scene loader and the start of the application in a simulated game. The fixture
 * registers tiny templates for the scenes and the loader's own template from the resources; a test
 * then asks for a load or a start, lets frames pass, and compares callbacks, log and state,
 * because the work goes on after the request has returned. The loader drops requests while it is
 * busy, so the tests wait for it to be idle between loads unless the overlap is what they examine.
 * The mission hook is static and shared, so whoever sets it has to reset it.
 */
#include "engine/files/resources.h"
#include "engine/interface/interface.h"
#include "foundation/constants.h"
#include "foundation/records/game_settings.h"
#include "foundation/records/ship.h"
#include "foundation/scenes/scene_loading_service.h"
#include "foundation/startup/orvik_application.h"
#include "tests/foundation/saves_fixture.h"

using Index = Constants::Scene;

struct SceneLoadingTest : SavesTest {
    SceneLoadingTest() {
        // Both ends are included, and the loop counts upwards, so the scene constants from
        // MenuScene to OutlawsMapScene have to be consecutive numbers. A scene outside this range
        // has no template, which is what open(7) relies on further down.
        for (int scene = Index::MenuScene; scene <= Index::OutlawsMapScene; ++scene)
            game.templates.add(Index::toString(scene),
                               R"({ "children": { "camera": {}, "light": { "active": false } } })");
        game.templates.add("SceneLoadingService", resources::require("Components/SceneLoadingService.json"));
    }
    // Dereferences the instance without a check, so a loader has to exist by the time a test calls
    // this.
    SceneLoadingService& loader() { return *SceneLoadingService::instance(); }
    // Requests a load and runs frames until the loader is idle, with 1 as the limit for waiting.
    // Idle means that the load is over, not that it succeeded: open(7) passes although there is no
    // such scene. Call it while no other load runs, or the request is dropped and the wait ends
    // with the other scene.
    void open(int scene, LoadSceneMode mode = LoadSceneMode::Single) {
        loader().loadScene(scene, mode);
        EXPECT_TRUE(game.runUntil([&] { return !loader().isLoadingScene(); }, 1));
    }
};

// A request from outside is dropped during a load, not queued, while one from the loaded handler
// is taken. HangarScene goes first, BattleScene is refused because of it, and the handler's
// MenuScene follows, so six frames yield "HangarScene MenuScene " and an idle loader.
TEST_F(SceneLoadingTest, DropsRequestsDuringAnotherOneAndTakesThemFromItsHandlers) {
    Scope listener;
    std::string loaded;
    loader().onSceneLoadedCallback.subscribe(listener, [&](Scene& scene) {
        loaded += scene.name + " ";
        if (scene.name == "HangarScene") loader().loadScene(Index::MenuScene);
    });
    loader().loadScene(Index::HangarScene);
    loader().loadScene(Index::BattleScene);
    game.runFrames(6);
    EXPECT_EQ(loaded, "HangarScene MenuScene ");
    EXPECT_FALSE(loader().isLoadingScene());
}

// A failed load leaves one line in the log and has to free the loader as well; if it stayed busy,
// the request for BattleScene would be dropped.
TEST_F(SceneLoadingTest, GoesOnAfterASceneThatDoesNotExist) {
    open(7);
    EXPECT_EQ(takeLog().size(), 1u);
    open(Index::BattleScene);
    EXPECT_EQ(SceneLoadingService::activeScene(), Index::BattleScene);
}

// An action serves a single scene, and one that is registered while another runs waits for the
// scene after that. BattleScene runs the outer action, HangarScene the inner one, even though it
// is merely added, and MenuScene finds none left, so nothing more is appended.
TEST_F(SceneLoadingTest, RunsActionsOnceWithTheNextScene) {
    std::string calls;
    loader().registerActionOnNextScene([&](Scene& scene) {
        calls += scene.name + " ";
        loader().registerActionOnNextScene([&](Scene& next) { calls += next.name; });
    });
    open(Index::BattleScene);
    open(Index::HangarScene, LoadSceneMode::Additive);
    open(Index::MenuScene);
    EXPECT_EQ(calls, "BattleScene HangarScene");
}

// Neither a scene change nor a plain read removes a parameter; a read with true as its third
// argument does. That is why "12" comes back twice and the third read falls back to its default,
// "none".
TEST_F(SceneLoadingTest, KeepsParametersUntilTheyAreConsumed) {
    SceneParameters& params = loader().params;
    params.set(SceneParameters::stakedNode, "12");
    open(Index::MenuScene);
    EXPECT_EQ(params.get<std::string>(SceneParameters::stakedNode), "12");
    EXPECT_EQ(params.get<std::string>(SceneParameters::stakedNode, "", true), "12");
    EXPECT_EQ(params.get<std::string>(SceneParameters::stakedNode, "none"), "none");
    params.set(SceneParameters::canLaunch, true);
    // The type has to be the one that was set: a bool is not converted to int, it throws.
    EXPECT_THROW(params.get<int>(SceneParameters::canLaunch), std::runtime_error);
}

// The deciding fact differs by scene. OutlawsMapScene counts as Outlaws unless isInstantAction is
// true. BattleScene goes by the mission hook, and an empty answer means no, even when the previous
// scene was 6. HangarScene goes by isNewRun where it is set, so false wins over a previous scene 6
// and true over 0; without it, the previous scene decides: 6 gives true, 0 gives false.
TEST_F(SceneLoadingTest, KnowsAnOutlawsRun) {
    struct Case {
        int scene;
        std::optional<bool> instantAction, newGame;
        int previous;
        std::optional<bool> mission;
        bool isOutlaws;
    };
    for (const Case& c : std::vector<Case>{{Index::OutlawsMapScene, {}, {}, -1, {}, true},
                                           {Index::OutlawsMapScene, true, {}, -1, {}, false},
                                           {Index::BattleScene, {}, {}, 6, {}, false},
                                           {Index::BattleScene, {}, {}, 0, true, true},
                                           {Index::BattleScene, {}, {}, 0, false, false},
                                           {Index::HangarScene, {}, {}, 6, {}, true},
                                           {Index::HangarScene, {}, false, 6, {}, false},
                                           {Index::HangarScene, {}, true, 0, {}, true},
                                           {Index::HangarScene, {}, {}, 0, {}, false}}) {
        open(c.scene);
        // Cleared after the load and before the case sets its own values, so nothing left by the
        // case before has a say.
        loader().params = {};
        if (c.instantAction) loader().params.set(SceneParameters::isInstantAction, *c.instantAction);
        if (c.newGame) loader().params.set(SceneParameters::isNewRun, *c.newGame);
        loader().params.set(SceneParameters::previousScene, c.previous);
        SceneLoadingService::missionIsOutlaws = [&](Scene&) { return c.mission; };
        EXPECT_EQ(SceneLoadingService::isOutlawsContext(), c.isOutlaws)
            << Index::toString(c.scene) << " from " << c.previous;
    }
    // The hook outlives the test, and its lambda refers to an element of the vector, which is gone
    // once the loop ends. A later call through it would read freed memory.
    SceneLoadingService::missionIsOutlaws = {};
}

// A service that belongs to a scene, for seeing which instance is found from where and in what
// state its scene is when news arrives.
struct SceneKeeper : Component, SceneService<SceneKeeper> {
    SceneKeeper* known() const { return instance(); }
    // Asks asleep() during the callback, so the text keeps the state of that moment even if the
    // scene changes later.
    void noteUnloaded(std::string scene) { unloaded = scene + (asleep() ? ", asleep" : ", awake"); }
    std::string unloaded;
};
static const RegisterComponent<SceneKeeper> registeredKeeper;

// The lookup of a service prefers the scene in front and falls back to the one beneath. During an
// event it finds the one that belongs to the subscriber's scene instead. Closing the front scene
// makes the one beneath active again, with the same service object.
TEST_F(SceneLoadingTest, ASceneSleepsBeneathAnotherAndKeepsItsServices) {
    open(Index::BattleScene);
    EXPECT_EQ(SceneKeeper::instance(), nullptr);
    // Created inactive: the service is found all the same, directly after add().
    auto& below = game.scene().create("keeper", {.active = false}).add<SceneKeeper>();
    EXPECT_EQ(SceneKeeper::instance(), &below);
    loader().onSceneUnloadedCallback.subscribe(below, &SceneKeeper::noteUnloaded);
    open(Index::HangarScene, LoadSceneMode::Over);
    game.runFrames(1);
    EXPECT_TRUE(below.asleep());
    EXPECT_EQ(SceneLoadingService::activeScene(), Index::HangarScene);
    EXPECT_EQ(SceneKeeper::instance(), &below) << "while the scene in front has none";
    auto& above = game.scene().create("keeper").add<SceneKeeper>();
    EXPECT_EQ(SceneKeeper::instance(), &above);
    std::string asked;
    // Both handlers ask the same question in one raise() and get different answers, because the
    // owner given to subscribe() decides. The owner in the sleeping scene is called too, hence
    // "own own".
    Event<> question;
    question.subscribe(below, [&] { asked += SceneKeeper::instance() == &below ? "own " : "other "; });
    question.subscribe(above, [&] { asked += SceneKeeper::instance() == &above ? "own" : "other"; });
    question.raise();
    EXPECT_EQ(asked, "own own");

    loader().unloadScene(Index::HangarScene);
    EXPECT_TRUE(game.runUntil([&] { return !loader().isLoadingScene(); }, 1));
    // The scene beneath has to be awake before the unloaded callback reaches it, so that its
    // handlers can work with a running scene.
    EXPECT_EQ(below.unloaded, "HangarScene, awake");
    EXPECT_EQ(SceneKeeper::instance(), &below);
    EXPECT_EQ(SceneLoadingService::activeScene(), Index::BattleScene);
}

// When a handler asks for the next load, the loader must pass from one to the other without a
// moment in which it is idle or its screen is gone. This is tried for both callbacks, after adding
// a scene and after closing one.
TEST_F(SceneLoadingTest, ALoadThatAHandlerAsksForKeepsItsScreenAndKeepsOthersOut) {
    Scope listener;
    open(Index::BattleScene);
    auto loadMenu = [&] { loader().loadScene(Index::MenuScene); };
    loader().onSceneLoadedCallback.subscribe(listener, [&](Scene& scene) {
        if (scene.name == "HangarScene") loadMenu();
    });
    loader().onSceneUnloadedCallback.subscribe(listener, [&](std::string scene) {
        if (scene == "OutlawsMenuScene") loadMenu();
    });
    // The screen is looked for beneath the loader's own object, and both conditions have to hold
    // at the same moment.
    auto isLoadingMenu = [&] {
        return loader().isLoadingScene() && loader().object().getInChildren<LoadingScreenViewHolder>();
    };
    loader().loadScene(Index::HangarScene, LoadSceneMode::Additive);
    // The count includes one scene besides those opened here, so BattleScene and HangarScene make
    // 3. The check comes as soon as the count is reached, while the menu requested by the handler
    // is still loading.
    EXPECT_TRUE(game.runUntil([&] { return game.scenes.all().size() == 3; }, 1));
    EXPECT_TRUE(isLoadingMenu()) << "after a scene was added";
    // Gives the menu time to finish; otherwise the request in the next open() would be dropped.
    game.runFrames(10);
    open(Index::OutlawsMenuScene, LoadSceneMode::Additive);
    loader().unloadScene(Index::OutlawsMenuScene);
    EXPECT_TRUE(game.runUntil([&] { return game.scenes.all().size() == 2; }, 1));
    EXPECT_TRUE(isLoadingMenu()) << "after a scene was closed";
}

// Input stays blocked slightly longer than the screen's removal is requested. A key pressed in the
// first frame after removeLoadingScreen() is lost, and two frames later another key gets through.
TEST_F(SceneLoadingTest, WhatIsPressedBehindTheLoadingScreenIsForgotten) {
    game.interface = std::make_unique<ui::Interface>(game);
    loader().spawnLoadingScreen();
    game.runFrames(3);
    loader().removeLoadingScreen();
    auto arrives = [&](const char* key) {
        game.input.add({.kind = InputEvent::KeyDown, .key = key});
        game.runFrames(1);
        return game.input.held(key);
    };
    EXPECT_FALSE(arrives("a")) << "it was still to be seen";
    game.runFrames(2);
    EXPECT_TRUE(arrives("b"));
}

// The first wait ends as soon as a tap finds the answer to press. The second has to run to its
// limit, which shows that the message does not come back once it is answered.
TEST_F(SceneLoadingTest, ThePlayerIsToldOnceOfADamagedSave) {
    game.interface = std::make_unique<ui::Interface>(game);
    IOService::files().write("PlayerData/0.orvik", "nonsense");
    OrvikApplication::BeforeSceneLoad(game);
    auto isTold = [&] { return game.interface->tap("answer"); };
    EXPECT_TRUE(game.runUntil(isTold, 2));
    EXPECT_FALSE(game.runUntil(isTold, 2));
}

// The steps run in their order during later frames, not inside BeforeSceneLoad, so the game is not
// ready when the call returns, though the saves already are. A step that throws ends the start:
// "maps" never runs after "voices" fails, the message is kept as the problem, the log names the
// step, and the game quits.
TEST_F(SceneLoadingTest, TheGameStartsStepByStepAndEndsWithAFailure) {
    std::string done;
    std::vector<OrvikApplication::Step> steps{{"music", [&] { done += "music "; }}, {"maps", [&] { done += "maps"; }}};
    OrvikApplication::BeforeSceneLoad(game, steps);
    EXPECT_FALSE(OrvikApplication::isReady());
    EXPECT_TRUE(file("1.orvik")) << "the first scene finds the saves";
    game.runFrames(10);
    EXPECT_TRUE(OrvikApplication::isReady());
    EXPECT_EQ(done, "music maps");
    EXPECT_EQ(game.scenes.lasting().find("ApplicationInitHandler"), nullptr);

    // Placed between the two others, so that one step before the failure has run and one after it
    // has not.
    steps.insert(steps.begin() + 1, {"voices", [] { throw std::runtime_error("no voices"); }});
    done.clear();
    OrvikApplication::BeforeSceneLoad(game, steps);
    game.runFrames(10);
    EXPECT_FALSE(OrvikApplication::isReady());
    EXPECT_EQ(done, "music ");
    EXPECT_EQ(OrvikApplication::problem(), "no voices");
    EXPECT_EQ(takeLog(), std::vector<std::string>{"start, voices: no voices"});
    EXPECT_TRUE(game.quitting);
}

TEST_F(SceneLoadingTest, SettingsCountFromTheStartAndFromWhenTheyAreSaved) {
    game.interface = std::make_unique<ui::Interface>(game);
    GameSettings settings = PrefsService::gameSettings();
    // Fields that are not named here take their defaults, so the expected drawing quality rests on
    // those as well.
    settings.graphics = {
        .graphicsQualityLevel = 9, .resolution = {800, 600, 60}, .brightness = 0.5f, .maxFramerate = 30};
    settings.audio = {.musicVolume = 0.1f, .effectsVolume = 0.2f, .voiceVolume = 0.3f};
    PrefsService::setGameSettings(settings);
    forget();
    OrvikApplication::BeforeSceneLoad(game);
    EXPECT_EQ(game.drawing.quality, (DrawingQuality{3, 1, 1.25f, false, false, false}));
    EXPECT_EQ(game.display.chosen, (Display::Mode{800, 600, 60}));
    EXPECT_EQ(game.display.mostPictures, 30);
    // The volume of the effects goes to the Interface channel. The values are compared exactly, so
    // they have to arrive unchanged.
    for (auto [channel, volume] :
         {std::pair(SoundChannel::Music, 0.1f), {SoundChannel::Interface, 0.2f}, {SoundChannel::Voices, 0.3f}})
        EXPECT_EQ(game.sound.channel(channel).volume, volume);

    // No new start from here on: saving the settings has to reach the running sound and texts by
    // itself, which is why no frame passes before the checks.
    settings.audio.mute = true;
    settings.language.displayLanguage = DisplayLanguage::ChineseSimplified;
    PrefsService::setGameSettings(settings);
    EXPECT_EQ(game.sound.volume, 0);
    EXPECT_EQ(game.interface->texts.language, "zh_cn");

    // Compared for being different, not larger. A new ship name has to change it, since texts can
    // contain that name.
    unsigned seen = game.interface->texts.version;
    Ship ship = PrefsService::currentPlayerShip();
    ship.display.name = "Frostfall";
    PrefsService::setCurrentPlayerShip(ship);
    EXPECT_NE(game.interface->texts.version, seen) << "open screens read their texts anew";
    game.runFrames(5);
}
