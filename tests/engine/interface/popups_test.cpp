/*
 * Checks questions, explained links and drop-down lists by what a player could see and reach. A
 * test gives ui().ask a question and a Scope, lets frames pass, reads the label called "Text",
 * then taps an answer or presses a key; the callback receives the index of the answer. The Scope
 * sets how long a question may live: its end removes the question together with what links in it
 * have opened. Where pop-ups lie on one another, the front one is expected to be found, so shown()
 * also tells their order.
 */
#include "engine/interface/popups.h"
#include "engine/interface/widgets/label.h"
#include "interface_fixture.h"

using namespace interface_test;

struct PopupTest : InterfaceTest {
    PopupTest() { texts["btn_close"] = "Close"; }
    /// Of the pop-up that is there after a while; null when there is none.
    ui::Label* text() {
        // Forty frames let a new question appear and an answered one go, so text() and shown() can
        // follow at once on ask() or tap().
        frames(40);
        return dynamic_cast<ui::Label*>(ui().find("Text"));
    }
    std::string shown() {
        ui::Label* label = text();
        return label ? label->text : "";
    }
    // Looks along a single line, ten units in from the corner and four at a time, so the link has
    // to stand in the first line. A failed ASSERT leaves this helper, not the test that called it.
    void tapLink(ui::Label& label) {
        Vector2 at = label.box.min + 10.f;
        while (!label.linkAt(at) && at.x < 1280) at.x += 4;
        ASSERT_TRUE(label.linkAt(at));
        tap(at);
    }
    Scope asker;
};

TEST_F(PopupTest, ItsSizeFollowsTheLengthOfItsText) {
    // The width is read before `brief` ends, and that end takes the question away, so the next
    // call measures its own.
    auto widthOf = [&](int letters, std::optional<ui::PopUpSize> size = {}) {
        std::string words;
        for (int i = 0; i < letters; ++i) words += "冰";
        Scope brief;
        ui().ask(brief, {.text = words, .size = size});
        return text()->box.size().x;
    };
    // 59 characters are small, 60 to 179 medium and 180 large; a size given with the question
    // outweighs its length.
    float small = widthOf(59), medium = widthOf(60), large = widthOf(180);
    EXPECT_LT(small, medium);
    EXPECT_EQ(widthOf(179), medium);
    EXPECT_LT(medium, large);
    EXPECT_EQ(widthOf(500, ui::PopUpSize::Small), small);

    ui().ask(asker, {.text = std::string(200, '\n')});
    text();
    EXPECT_TRUE(ui().tap("answer")) << "a long text scrolls, and leaves the answers on the screen";
}

TEST_F(PopupTest, AQuestionCanOutliveOneOfItsAnswers) {
    std::vector<int> answers;
    // Answer 1, "update", is the one it stays after: giving it calls the callback and closes
    // nothing, and answer 0 then ends it.
    ui().ask(asker, {.text = "old", .answers = {"btn_close", "update"}, .staysAfter = 1},
             [&](int answer) { answers.push_back(answer); });
    for (int answer : {1, 1, 0}) {
        EXPECT_EQ(shown(), "old");
        EXPECT_TRUE(ui().tap("answer", answer));
    }
    EXPECT_EQ(shown(), "");
    EXPECT_EQ(answers, (std::vector{1, 1, 0}));
}

TEST_F(PopupTest, PagesAreLeafedThroughAndAnsweredOnTheLast) {
    int closed = 0;
    ui().ask(asker,
             {.answers = {"btn_close"},
              .pages = {{.text = "one"}, {.text = "two", .picture = "no/such"}, {.text = "three"}}},
             [&](int) { ++closed; });
    EXPECT_EQ(shown(), "one");
    EXPECT_TRUE(game.input.keyboardOff.held());
    // The first page has no way back, and the answers wait for the last; tap() is false for both.
    EXPECT_FALSE(ui().tap("previousPage"));
    EXPECT_FALSE(ui().tap("answer"));
    for (auto [button, page] :
         {std::pair{"nextPage", "two"}, {"previousPage", "one"}, {"nextPage", "two"}, {"nextPage", "three"}}) {
        EXPECT_TRUE(ui().tap(button));
        EXPECT_EQ(shown(), page);
    }
    EXPECT_FALSE(ui().tap("nextPage"));
    EXPECT_TRUE(ui().tap("answer"));
    EXPECT_EQ(shown(), "");
    EXPECT_EQ(closed, 1);
    EXPECT_FALSE(game.input.keyboardOff.held());
}

TEST_F(PopupTest, EnterGivesTheLastAnswerAndEscapeTheFirstOfWhatHasNoPages) {
    struct Case {
        ui::Question question;
        const char* key;
        // -1 where the key gives no answer; key() must then return false as well, which leaves the
        // key to others.
        int answer;
    };
    // `choice` names no answers and so gets two: escape gives 0 and enter 1.
    const ui::Question notice{.text = "one", .answers = {"btn_close"}}, choice{.text = "one"},
        lesson{.answers = {"btn_close"}, .pages = {{.text = "one"}}}, grave{.text = "one", .isGrave = true};
    for (const Case& c : {Case{notice, "enter", 0},
                          {notice, "escape", 0},
                          {choice, "enter", 1},
                          {choice, "escape", 0},
                          {lesson, "enter", 0},
                          {lesson, "escape", -1},
                          {grave, "enter", -1}}) {
        // Ends with the round and removes a question that the key has left open, which would
        // otherwise lie before the next.
        Scope here;
        int answer = -1;
        ui().ask(here, c.question, [&](int given) { answer = given; });
        EXPECT_EQ(shown(), "one");
        EXPECT_EQ(key(c.key), c.answer >= 0);
        EXPECT_EQ(answer, c.answer) << c.key;
    }
}

TEST_F(PopupTest, APressBesideItClosesOnlyWhatMerelyTells) {
    const ui::Question notice{.text = "one", .answers = {"btn_close"}}, choice{.text = "one"},
        lesson{.answers = {"btn_close"}, .pages = {{.text = "one"}}};
    for (auto& [question, closes] : {std::pair{notice, true}, {choice, false}, {lesson, false}}) {
        Scope here;
        int answer = -1;
        ui().ask(here, question, [&](int given) { answer = given; });
        tap(*text());
        EXPECT_EQ(shown(), "one");
        // Near the corner of the screen and beside the pop-up; the notice closes there as if its
        // one button had been tapped, with answer 0.
        tap({8, 8});
        EXPECT_EQ(shown(), closes ? "" : "one");
        EXPECT_EQ(answer, closes ? 0 : -1);
    }
}

TEST_F(PopupTest, EscapeLeavesPagesAloneAndTheMenuThatItOpensLiesOnTop) {
    ui().ask(asker, {.answers = {"btn_close"}, .pages = {{.text = "one"}, {.text = "two"}}});
    for (const char* page : {"one", "two"}) {
        EXPECT_EQ(shown(), page);
        EXPECT_FALSE(key("escape"));
        {
            ui().kit().templates.add("Menu", R"({ "modal": true, "layer": 40 })");
            ui::ScreenOf<interface_test::Model> menu("Menu");
            menu.show(ui());
            EXPECT_EQ(shown(), "");
            // Declared after `menu` and so gone before it; then the menu ends too, and the page
            // lies in front again.
            Scope quitting;
            ui().ask(quitting, {.text = "Quit?"});
            EXPECT_EQ(shown(), "Quit?") << "what the menu asks lies above it";
        }
        EXPECT_EQ(shown(), page);
        ui().tap("nextPage");
    }
}

TEST_F(PopupTest, WhatIsOnlyThereInFrontIsNotSeenBehindAQuestion) {
    show(R"({ "name": "Success", "inFront": true, "size": [100, 100] })");
    EXPECT_TRUE(ui().find("Success"));
    {
        Scope question;
        ui().ask(question, {.text = "Again?"});
        frames(2);
        EXPECT_FALSE(ui().find("Success"));
    }
    frames(2);
    EXPECT_TRUE(ui().find("Success"));
}

TEST_F(PopupTest, LinksOpenOneAboveTheOther) {
    // Links whose names begin so are explained: lore_drop opens the text lore_drop_description.
    // "tea" has a description too, but begins otherwise, so the third tap opens nothing.
    ui().explainedLinks = "lore_";
    texts.insert({{"lore_drop", "Drop"},
                  {"lore_drop_description", "It cracks the <link=lore_ice>ice</link>."},
                  {"lore_ice", "Ice"},
                  {"lore_ice_description", "Ask <link=tea>anybody</link>."},
                  {"tea", "Tea"},
                  {"tea_description", "No lore."}});
    int answer = -1;
    ui().ask(asker, {.text = "Shall we <link=lore_drop>drop</link>?"}, [&](int given) { answer = given; });
    tapLink(*text());
    // The label keeps the name of its text, not the wording, hence the names here.
    EXPECT_EQ(shown(), "lore_drop_description");
    tapLink(*text());
    tapLink(*text());
    EXPECT_EQ(shown(), "lore_ice_description");
    for (const char* below : {"lore_drop_description", "Shall we <link=lore_drop>drop</link>?"}) {
        EXPECT_TRUE(key("escape"));
        EXPECT_EQ(shown(), below);
    }
    EXPECT_EQ(answer, -1);
    EXPECT_TRUE(ui().tap("answer", 1));
    EXPECT_EQ(answer, 1);
}

TEST_F(PopupTest, WhatALinkHasOpenedGoesWithWhoAskedFirst) {
    ui().explainedLinks = "lore_";
    texts.insert({{"lore_ice", "Ice"}, {"lore_ice_description", "It is thin."}});
    {
        Scope scene;
        ui().ask(scene, {.text = "Mind the <link=lore_ice>ice</link>."});
        tapLink(*text());
        EXPECT_EQ(shown(), "lore_ice_description");
    }
    EXPECT_EQ(shown(), "");
    EXPECT_FALSE(game.input.keyboardOff.held());
}

TEST_F(PopupTest, ALongDropDownNeverCoversWhatItBelongsTo) {
    // The box is 32 high. At 270 it leaves 270 above and 418 below, at 400 it leaves 400 above and
    // 288 below, so a list higher than 300 must open downwards in the one case and upwards in the
    // other.
    for (int y : {10, 270, 400, 680}) {
        show(R"({ "children": [ { "name": "from", "at": "top-left", "size": [200, 32], "pos": [100, )" +
             std::to_string(y) + "] } ] }");
        const ui::Box from = widget("from").box;
        ui().popups().choose(widget("from"), std::vector<std::string>(30, "sky"), 0, {});
        frames(1);
        const ui::Box list = ui().find("OptionList")->box;
        EXPECT_TRUE(list.min.y >= from.max.y || list.max.y <= from.min.y) << y;
        EXPECT_TRUE(list.min.y >= 0 && list.max.y <= 720 && list.size().y > 300) << y;
        EXPECT_TRUE(key("escape"));
    }
}
