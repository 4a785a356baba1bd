#include "battle_ui/battle_ui_repo.h"
#include "battle_ui/dialogue/scenario_ui_controller.h"
#include "battle_ui/overlays/battle_canvas_ui_controller.h"
#include "combat/battle_view.h"
#include "combat/player_input.h"
#include "engine/interface/widgets/widget.h"
#include "foundation/interface_texts.h"
#include "tests/battle/mission_fixture.h"

static std::string content(const std::string& attributes, const std::string& inside) {
    return "<content " + attributes + ">" + inside + "</content>";
}
static Scenario read(const std::string& inside) { return Scenario::parse("<scenario>" + inside + "</scenario>"); }

TEST(Scenarios, TakeTheirTextsInThePlayersLanguage) {
    const std::string people =
        "<resource><character id='a' name='Ann' image='ann' language='zh_cn'/><character id='a' name='Bea' "
        "image='bea'/></resource>";
    const std::string block = content(
        "type='dialog' id='start' next='end'",
        "<speaker mood='glad'>a</speaker><position>right</position><text language='en'>yes</text><text>one</text>"
        "<text>two</text>");
    const std::string foreign = content("type='plain' id='1' next='end'", "<text language='fr'>oui</text>");
    struct {
        DisplayLanguage language;
        const char *text, *name, *picture;
    } cases[]{{DisplayLanguage::English, "yes", "Bea", "bea_glad"},
              {DisplayLanguage::ChineseSimplified, "two", "Ann", "ann_glad"}};
    for (auto [language, text, name, picture] : cases) {
        currentLanguage = language;
        Scenario scenario = read(people + block + foreign);
        EXPECT_EQ(scenario.contentBlocks.at(0).text, text);
        EXPECT_EQ(scenario.contentBlocks[0].speakerCharacter->name, name);
        EXPECT_EQ(scenario.contentBlocks[0].speakerCharacter->imageUrl, picture);
        EXPECT_EQ(scenario.contentBlocks[0].position, DialogPosition::Right);
        EXPECT_EQ(scenario.contentBlocks.at(1).text, "");
    }
    currentLanguage = DisplayLanguage::English;
}

TEST(Scenarios, LeaveOutWhatTheyDoNotKnowAndNameWhatIsBroken) {
    const std::string plain =
        content("type='plain' id='1' next='2'", "<text> &lt;b&gt;a <i>b</i>&lt;/b&gt; &amp;lt; </text>");
    EXPECT_EQ(read(plain).contentBlocks.at(0).text, "<b>a <i>b</i></b> &lt;");
    EXPECT_TRUE(read(content("type='Plain' id='1' next='2'", "<text>a</text>")).contentBlocks.empty());
    Scenario choice = read(content("type='choice' id='1'",
                                   "<text>?</text><action next='2'><text>a</text></action>"
                                   "<action next='3'/><action next='4'><text>b</text></action>"));
    ASSERT_EQ(choice.contentBlocks.at(0).actions.size(), 2);
    EXPECT_EQ(choice.contentBlocks[0].actions[1].nextId, "4");
    for (const char* before : {"<?xml version='1.0'?>", "<!-- a remark -->"})
        EXPECT_TRUE(Scenario::parse(before + ("<scenario>" + plain) + "</scenario>").contentBlocks.empty());
    EXPECT_EQ(read(content("type='dialog' id='1' next='1'", "<text>a</text>")).contentBlocks.at(0).nextId,
              Scenario::end)
        << "nobody would come out of it";
    EXPECT_THROW(read(content("type='dialog' id='1' next='2'", "")), std::runtime_error);
    EXPECT_THROW(Scenario::parse("<scenario><content>"), std::runtime_error);
}

/// A battle with its whole screen, in which people talk.
struct DialogueTest : MissionTest {
    DialogueTest() {
        game.interface = std::make_unique<ui::Interface>(game);
        InterfaceTexts::provide(*game.interface);
    }
    void begin() {
        GameSession::instance()->missionOverride = mission;
        game.scenes.change("BattleScene");
        game.runFrames(2);
    }
    bool tap(const char* what, int number = 0) {
        game.runFrames(30);
        return game.interface->tap(what, number);
    }
    /// Reads on until somebody wants an answer, or has nothing more to say.
    void listen() {
        for (int taps = 0; taps < 200 && screen().isUIVisible() && screen().model.choices.empty(); ++taps) {
            screen().screen.settle();
            EXPECT_TRUE(game.interface->tap("next"));
            game.runFrames(1);
        }
    }
    static ScenarioUIController& screen() { return battleUI<ScenarioUIController>(); }
    static bool isWatching() { return BattleView::current().stories.held(); }
    static Routine play(Scope&, Handle<Conversation> talk, std::string from, int* ends) {
        co_await talk->play(from);
        ++*ends;
    }

    Scope story;
    int ends = 0;
};

/// Plays a file from each block that nothing leads to, with each answer once.
static void playAllPaths(const std::string& path) {
    const Scenario scenario = Scenario::load(path);
    ASSERT_FALSE(scenario.contentBlocks.empty()) << path;
    std::set<std::string> reached;
    for (const Scenario::ContentBlock& block : scenario.contentBlocks) {
        if (block.text.empty()) ADD_FAILURE() << path << " #" << block.currentId << " says nothing";
        reached.insert(block.nextId);
        for (const Scenario::DialogAction& action : block.actions) reached.insert(action.nextId);
    }
    std::vector<std::string> beginnings;
    for (const Scenario::ContentBlock& block : scenario.contentBlocks)
        if (!reached.contains(block.currentId) || block.type == ContentBlockType::Choice)
            beginnings.push_back(block.currentId);
    EXPECT_FALSE(beginnings.empty()) << path;
    for (const std::string& from : beginnings) {
        Conversation unheard(scenario);
        unheard.play(from);
        unheard.skip();
        EXPECT_FALSE(unheard.isGoingOn()) << path << " from " << from << ", skipped";
        const size_t answers = std::max<size_t>(1, scenario.getContentBlock(from)->actions.size());
        for (size_t answer = 0; answer < answers; ++answer) {
            Conversation talk(scenario);
            talk.play(from);
            if (answers > 1) talk.choose(answer);
            for (size_t steps = 0; talk.isGoingOn() && steps <= 2 * scenario.contentBlocks.size(); ++steps) {
                const std::vector<Scenario::DialogAction>& answers = talk.shown().actions;
                if (answers.empty()) talk.proceed();
                else
                    talk.choose(std::ranges::find_if(answers, [&](auto& a) { return !talk.passed(a.nextId); }) -
                                answers.begin());
            }
            EXPECT_FALSE(talk.isGoingOn()) << path << " from " << from << ", answer " << answer;
            EXPECT_EQ(talk.last().empty(), false);
        }
    }
}

TEST_F(DialogueTest, EveryFilePlaysToAnEndOnEveryPathInBothLanguages) {
    begin();
    for (DisplayLanguage language : {DisplayLanguage::English, DisplayLanguage::ChineseSimplified}) {
        currentLanguage = language;
        for (const std::string& file : resources::names("Levels/Scenarios", ".xml"))
            playAllPaths("Levels/Scenarios/" + file);
    }
    currentLanguage = DisplayLanguage::English;
    EXPECT_FALSE(isWatching());
}

TEST_F(DialogueTest, ReadingAgainBeginsWithWhatWasSaidLast) {
    begin();
    std::string lines;
    for (int i = 0; i < 20; ++i)
        lines += content("type='plain' id='" + std::to_string(i) + "' next='" + std::to_string(i + 1) + "'",
                         "<text>" + std::to_string(i) + "</text>");
    Conversation talk(read(lines));
    talk.play("0");
    for (int i = 0; i < 19; ++i) {
        game.runFrames(1);
        talk.proceed();
    }
    EXPECT_TRUE(tap("readAgain"));
    game.runFrames(1);
    const ui::Widget* last = game.interface->find("Said#18");
    ASSERT_TRUE(last);
    EXPECT_NEAR(last->box.max.y, last->parent->parent->box.max.y, 1);
}

TEST_F(DialogueTest, ThePlayerReadsAnswersAndIsGivenBackTheBattle) {
    begin();
    Conversation talk("Levels/Scenarios/e1m1");
    std::string answered;
    talk.onChoiceSelected.subscribe(story, [&](const Scenario::DialogAction& action) { answered = action.nextId; });
    play(story, talk, "14", &ends);
    game.runFrames(2);
    EXPECT_TRUE(screen().isUIVisible());
    EXPECT_FALSE(isPlayerInputEnabled());
    EXPECT_EQ(screen().model.speaker, "Lily");
    EXPECT_TRUE(tap("next"));
    game.runFrames(1);
    EXPECT_EQ(talk.last(), "14") << "the first tap only ends the typing";
    listen();
    EXPECT_EQ(talk.last(), "17");
    EXPECT_EQ(screen().model.history.size(), 3);
    game.runFrames(60);
    EXPECT_TRUE(game.interface->tap("choose", 1));
    EXPECT_EQ(answered, "17.1");
    game.runFrames(2);
    EXPECT_TRUE(screen().model.history.back().isAnswer);
    listen();
    EXPECT_EQ(ends, 1);
    talk.proceed();
    talk.skip();
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(screen().isUIVisible());
    EXPECT_TRUE(isPlayerInputEnabled());
}

TEST_F(DialogueTest, AHandThatIsStillFiringPassesByNoLine) {
    begin();
    for (int framesBetweenShots : {2, 12, 36, 48}) {
        SCOPED_TRACE(framesBetweenShots);
        Conversation talk("Levels/Scenarios/e1m1");
        auto fire = [&](int frames) {
            for (int frame = 0; frame < frames; ++frame) {
                const bool isDown = frame % framesBetweenShots == 0;
                game.input.add({.kind = InputEvent::PointerMove, .pixel = game.cameras.view().size / 2.f});
                game.input.add({.kind = isDown ? InputEvent::KeyDown : InputEvent::KeyUp, .key = "left button"});
                game.runFrames(1);
            }
        };
        fire(framesBetweenShots + 1);
        play(story, talk, "14", &ends);
        fire(85);
        EXPECT_EQ(talk.last(), "14") << "nobody can have read it";
        fire(100);
        EXPECT_NE(talk.last(), "14") << "but he is heard";
    }
}

TEST_F(DialogueTest, WhoClicksOnThroughATalkGivesNoAnswer) {
    begin();
    for (int framesBetweenClicks : {6, 15, 30}) {
        SCOPED_TRACE(framesBetweenClicks);
        Conversation talk("Levels/Scenarios/e1m1");
        std::string answered;
        talk.onChoiceSelected.subscribe(story, [&](auto& action) { answered = action.nextId; });
        play(story, talk, "14", &ends);
        Vector2 answer{640, 600};
        auto click = [&] {
            pointAt(answer, 0);
            for (auto kind : {InputEvent::KeyDown, InputEvent::KeyUp}) send({.kind = kind, .key = "left button"}, 0);
            game.runFrames(framesBetweenClicks);
        };
        for (int clicks = 0; clicks < 100 && screen().model.choices.empty(); ++clicks) click();
        ASSERT_FALSE(screen().model.choices.empty());
        answer = game.interface->find("Answer")->box.centre() * game.interface->pixelsPerUnit();
        for (int frames = framesBetweenClicks; frames + framesBetweenClicks < 45; frames += framesBetweenClicks) {
            click();
            EXPECT_FALSE(game.interface->handle({.kind = InputEvent::KeyDown, .key = "1"}));
            game.interface->handle({.kind = InputEvent::KeyUp, .key = "1"});
        }
        EXPECT_EQ(answered, "") << "he cannot have read it";
        game.runFrames(45);
        click();
        EXPECT_NE(answered, "");
        talk.skip();
        game.runFrames(60);
    }
}

TEST_F(DialogueTest, AMissionTakesOverAtItsTriggersAndAlsoWhenThePlayerSkips) {
    begin();
    for (bool skips : {false, true}) {
        Conversation talk("Levels/Scenarios/e1m2");
        std::vector<std::string> heard;
        talk.onContentBlock.subscribe(story, [&](Scenario::ContentBlock& block) { heard.push_back(block.currentId); });
        play(story, talk, "start", &ends);
        game.runFrames(2);
        talk.canSkip = skips;
        game.runFrames(2);
        EXPECT_EQ(tap("skip"), skips);
        if (!skips) listen();
        EXPECT_EQ(ends, 1 + skips);
        EXPECT_TRUE(talk.passed("3"));
        EXPECT_EQ(talk.last(), "3.1");
        EXPECT_EQ(heard.size(), 5);
        EXPECT_EQ(talk.isSkipped(), skips);
    }
}

TEST_F(DialogueTest, EachPartIsSkippedOnlyWhereTheMissionsScriptSaysSo) {
    begin();
    for (auto [mission, from, skips] : {std::tuple{"e1m6", "start", true},
                                        {"e1m6", "11", false},
                                        {"e0m2", "start", false},
                                        {"outlaws_fetch_scenario_1", "start", true}}) {
        Conversation talk("Levels/Scenarios/" + std::string(mission));
        play(story, talk, from, &ends);
        game.runFrames(2);
        EXPECT_EQ(tap("skip"), skips) << mission << " " << from;
    }
}

TEST_F(DialogueTest, WhatIsBrokenOrLeadsNowhereIsOverAtOnce) {
    begin();
    const std::string blocks =
        content("type='dialog' id='start' next='gone'", "<speaker>nobody</speaker><text>a</text>");
    for (auto [scenario, from] : {std::pair{Scenario(), "start"}, {read(blocks), "nowhere"}}) {
        Conversation talk(scenario);
        play(story, talk, from, &ends);
    }
    EXPECT_EQ(ends, 2);
    EXPECT_EQ(takeLog().size(), 1u) << "the block that is not there";
    Conversation talk(read(blocks));
    play(story, talk, "start", &ends);
    game.runFrames(2);
    EXPECT_EQ(screen().model.line, "a");
    EXPECT_FALSE(screen().model.left);
    listen();
    EXPECT_EQ(ends, 3);
    EXPECT_EQ(takeLog().size(), 1u);
}

TEST_F(DialogueTest, AConversationEndsWithItsScript) {
    begin();
    {
        Conversation talk("Levels/Scenarios/e1m1");
        play(story, talk, "start", &ends);
        game.runFrames(2);
    }
    game.runFrames(1);
    EXPECT_FALSE(screen().isUIVisible());
    EXPECT_FALSE(isWatching());
    game.interface = nullptr;
    Conversation unseen("Levels/Scenarios/e1m1");
    play(story, unseen, "start", &ends);
    EXPECT_EQ(ends, 2);
}

TEST_F(DialogueTest, TheBattleWaitsForItsOpeningDialogueAndNeverForABrokenOne) {
    mission.skipAllIntro = false;
    for (const char* path : {"Levels/Scenarios/e1m1", "Levels/Scenarios/none"}) {
        mission.initialScenarioPath = path;
        begin();
        if (game.runUntil([] { return screen().isUIVisible(); }, 5)) {
            game.runFrames(60 * 60);
            EXPECT_EQ(state().currentState(), BattleState::WillPrepare);
            listen();
        }
        EXPECT_TRUE(game.runUntil([] { return state().gameDidStart(); }, 10)) << path;
        EXPECT_EQ(state().didSkipIntro(), path == std::string("Levels/Scenarios/none"));
    }
    mission.initialScenarioPath = "Levels/Scenarios/e1m1";
    mission.display.code = mission.display.names[DisplayLanguage::English] = "E1";
    begin();
    const auto& canvas = battleUI<BattleCanvasUIController>();
    EXPECT_TRUE(game.runUntil([&] { return canvas.isTitleCardShown(); }, 2));
    EXPECT_TRUE(game.runUntil([] { return screen().isUIVisible(); }, 10));
    EXPECT_FALSE(canvas.isTitleCardShown()) << "nobody speaks into the title";
    EXPECT_TRUE(tap("skip"));
    EXPECT_TRUE(game.runUntil([] { return state().gameDidStart(); }, 10));
    EXPECT_TRUE(state().didSkipIntro());
}
