/*
 * Layouts written as JSON are shown and worked with keys, mouse and fingers, and the tests then
 * look at the model, the events and the boxes of the widgets. Input takes two ways: ui().handle()
 * gives an event straight to the interface, while game.input.add() with runFrames() also shows
 * what is left for the game. Handlers and show conditions work on screen->model, and widgets
 * follow a change there as frames pass, which is why many checks run some first. Sixty frames make
 * a second.
 */
#include "engine/interface/hands.h"
#include "engine/interface/widgets/label.h"
#include "engine/interface/widgets/text_field.h"
#include "interface_fixture.h"

namespace interface_test {

// What the player does, and what comes of it.

TEST_F(InterfaceTest, ControlsWriteIntoTheModel) {
    write(R"({ "column": 4, "size": [600, 300], "children": [
        { "use": "Slider", "text": "btn_buy", "value": "hull" }, { "use": "Toggle", "text": "btn_back", "value": "on" },
        { "use": "Choice", "text": "btn_next", "value": "choice", "options": ["btn_buy", "btn_back", "btn_next"] },
        { "name": "Tab", "set": "page=Missile", "size": [0, 20] } ] })");
    // The whole drag of the slider adds 1 and the toggle adds 1, which makes the 2 expected below.
    int changes = 0;
    screen->on("changed", [&] { ++changes; });
    screen->show(ui());
    screen->model.hull = 0.25f;
    frames(1);
    EXPECT_EQ(changes, 0) << "only the player's changes are told";
    // The second child of a row is the part that is worked; rows 0, 1 and 2 are the slider, the
    // toggle and the choice.
    auto control = [&](size_t row) -> ui::Widget& { return *screen->root->children[row]->children[1]; };
    // One unit inside the corner, so the finger still lies on the slider while the value reaches
    // its end, 1.
    Vector2 end = control(0).box.max - 1.f;
    touch(InputEvent::FingerDown, control(0).box.centre());
    touch(InputEvent::FingerMove, end);
    touch(InputEvent::FingerUp, end);
    EXPECT_FLOAT_EQ(screen->model.hull, 1);
    tap(control(1));
    EXPECT_TRUE(screen->model.on);
    EXPECT_EQ(changes, 2);
    tap(widget("Tab"));
    EXPECT_EQ(screen->model.page, Kind::Missile);

    tap(control(2));  // opens; the arrows and Enter choose
    frames(20);
    for (const char* name : {"down", "down", "enter"}) EXPECT_TRUE(key(name)) << name;
    EXPECT_EQ(screen->model.choice, 1);
    frames(20);
    tap(control(2));
    tap({1, 700});  // outside
    EXPECT_EQ(screen->model.choice, 1);
}

TEST_F(InterfaceTest, ALongDropDownOpensAtWhatIsChosen) {
    std::string options = R"("btn_buy")";
    for (int i = 0; i < 40; ++i) options += R"(, "btn_next")";
    write(
        R"({ "children": [ { "name": "Choice", "use": "DropDown", "at": "top-left", "size": [200, 32], "value": "choice",
        "options": [)" +
        options + "] } ] }");
    screen->on("changed", [] {});
    // With -1 nothing is chosen, and the first of the 41 entries has to be in sight. Entry 30 lies
    // far down, so the list must open scrolled.
    for (int chosen : {-1, 30}) {
        screen->model.choice = chosen;
        screen->show(ui());
        frames(1);
        tap(widget("Choice"));
        const ui::Widget& offered = *ui().find("Offered");
        const ui::Widget& inSight = *offered.children[size_t(std::max(0, chosen))];
        EXPECT_TRUE(offered.parent->box.contains(inSight.box.centre())) << chosen;
        tap({1, 700});  // outside
        frames(20);
    }
}

TEST_F(InterfaceTest, ADoubleClickDoesNotReachWhatItsFirstHalfBringsUp) {
    write(R"({ "size": [600, 300], "children": [
        { "name": "Start", "set": "page=Missile", "show": "$page=Gun", "at": "top-fill", "size": [0, 40] },
        { "name": "Quit", "tap": "quit", "show": "$page=Missile", "at": "top-fill", "size": [0, 40] } ] })");
    int quits = 0;
    screen->on("quit", [&] { ++quits; });
    screen->show(ui());
    frames(1);
    tap(widget("Start"));
    frames(6);
    // Start and Quit lie at the same place. The tap 6 frames after Start is ignored, the one 20
    // frames later counts, and the next counts at once, for by then Quit has been there long
    // enough to be meant.
    for (int expected : {0, 1, 2}) {
        tap(widget("Quit"));
        EXPECT_EQ(quits, expected);
        if (!expected) frames(20);
    }
}

TEST_F(InterfaceTest, ADoubleClickDoesNotReachTheItemThatMovesUp) {
    write(R"({ "column": 0, "each": "items", "by": "id", "item": { "size": [100, 40], "children": [
        { "name": "Take", "tap": "take", "size": [40, 40] } ] } })");
    // A reference to the model's own list: what the handler erases leaves the screen, and the next
    // row moves up to the same place.
    auto& items = screen->model.items = {{"a"}, {"b"}, {"c"}};
    screen->on("take",
               [&](const Item& taken) { std::erase_if(items, [&](auto& item) { return item.id == taken.id; }); });
    screen->show(ui());
    frames(1);
    // Frames before the tap, and items left after it. The first tap takes a, the second hits b,
    // which has just moved up, and is ignored, and the third comes after 20 frames and takes b.
    for (auto [pause, left] : {std::pair{0, 2}, {0, 2}, {20, 1}}) {
        frames(pause);
        tap(widget("Take"));
        EXPECT_EQ(items.size(), left);
    }
}

TEST_F(InterfaceTest, ADoubleClickOnTheWayBackGoesBackOnce) {
    write(R"({ "name": "Back", "tap": "back", "key": "escape", "size": [100, 40] })");
    int pages = 3;
    screen->on("back", [&] { --pages; });
    screen->show(ui());
    frames(1);
    // Unlike Quit above, this button does not count a quick second tap: 3 pages become 2, stay 2,
    // and become 1 after 20 frames.
    for (auto [pause, left] : {std::pair{0, 2}, {0, 2}, {20, 1}}) {
        frames(pause);
        tap(widget("Back"));
        EXPECT_EQ(pages, left);
    }
}

TEST_F(InterfaceTest, ADoubleClickDoesNotFallThroughWhatItsFirstHalfCloses) {
    write(R"({ "children": [
        { "name": "Close", "set": "page=Missile", "show": "$page=Gun", "at": "top-left", "size": [100, 40] },
        { "row": 2, "at": "bottom-left", "children": [
            { "name": "Minus", "tap": "minus", "size": [40, 40] }, { "name": "Plus", "tap": "plus", "size": [40, 40] } ] } ] })");
    int value = 0;
    screen->on("minus", [&] { --value; });
    screen->on("plus", [&] { ++value; });
    screen->show(ui());
    frames(1);
    // Clicks and tells whether the game saw the button held. It runs two frames, one for the press
    // and one for the release, which add to the pauses below.
    auto reachesGame = [&](Vector2 at) {
        game.input.add({.kind = InputEvent::PointerMove, .pixel = at});
        game.input.add({.kind = InputEvent::KeyDown, .key = "left button"});
        game.runFrames(1);
        const bool isPressed = game.input.held("left button");
        game.input.add({.kind = InputEvent::KeyUp, .key = "left button"});
        game.runFrames(1);
        return isPressed;
    };
    const Vector2 place = widget("Close").box.centre();
    // The presses fall on frames 0, 6, 28 and 40. The first closes the widget and the next two are
    // kept from the game. The last gets through although it comes just 12 frames after the third,
    // so ignored clicks do not prolong the waiting time.
    for (auto [frames, expected] : {std::pair{4, false}, {20, false}, {10, false}, {0, true}}) {
        EXPECT_EQ(reachesGame(place), expected) << frames;
        // Here frames is the number from the loop, which hides the fixture's function of that
        // name.
        game.runFrames(frames);
    }
    screen->model.page = Kind::Gun;
    frames(1);
    // Closes the widget again. The next click follows at once, 10 units to the side and still
    // inside the old box of 100 x 40, so the distance between the clicks decides and not the box.
    reachesGame(place);
    EXPECT_TRUE(reachesGame(place + Vector2(10, 0))) << "whoever aims at something else means it";

    const Vector2 minus = widget("Minus").box.centre(), plus = widget("Plus").box.centre();
    // Four times plus and once minus make 3: buttons that stay where they are lose no click.
    for (Vector2 at : {plus, plus, minus, plus, plus}) reachesGame(at);
    EXPECT_EQ(value, 3) << "however quick he is";

    // The press lies one unit inside Plus, then the pointer goes 80 up and lets go. The click
    // after it lies one unit outside, in the gap of 2 beside Minus, close enough to the press to
    // be taken for a double click.
    const Vector2 edge(widget("Plus").box.min.x, plus.y);
    game.runFrames(60);
    for (const InputEvent& event : {InputEvent{.kind = InputEvent::PointerMove, .pixel = edge + Vector2(1, 0)},
                                    {.kind = InputEvent::KeyDown, .key = "left button"},
                                    {.kind = InputEvent::PointerMove, .pixel = edge - Vector2(0, 80)},
                                    {.kind = InputEvent::KeyUp, .key = "left button"}}) {
        game.input.add(event);
        game.runFrames(1);
    }
    EXPECT_TRUE(reachesGame(edge - Vector2(1, 0))) << "who drags has not clicked";
}

TEST_F(InterfaceTest, TextIsWrittenSelectedCopiedAndTakenBack) {
    write(R"({ "column": 4, "size": [600, 300], "children": [
        { "name": "Field", "input": "$text", "most": 8, "done": "renamed", "size": [0, 30] }, { "name": "Other", "tap": "other", "size": [0, 30] } ] })");
    std::string events;
    screen->on("renamed", [&] { events += "renamed " + screen->model.text + ", "; });
    screen->on("other", [&] { events += "other, "; });
    screen->show(ui());
    frames(1);
    tap(widget("Field"));
    EXPECT_TRUE(ui().writingPlace());
    // Text that is still being composed must not reach the model.
    ui().handle({.kind = InputEvent::Composing, .text = "shuang"});
    EXPECT_EQ(screen->model.text, "");
    // The caret goes before 号, backspace deletes 降, and of the nine letters six fit, as 2 + 6 = 8.
    // Characters are counted and not bytes, of which 霜 takes three in UTF-8.
    type("霜降号");
    key("left");
    key("backspace");
    type("abcdefghi");
    EXPECT_EQ(screen->model.text, "霜abcdef号") << "8 characters";

    // The caret stands behind f, so two steps with shift mark ef. Cut, and pasted at the start, it
    // gives ef霜abcd号. Shift and control stay down until their own KeyUp.
    ui().handle({.kind = InputEvent::KeyDown, .key = "shift"});
    key("left");
    key("left");
    ui().handle({.kind = InputEvent::KeyUp, .key = "shift"});
    ui().handle({.kind = InputEvent::KeyDown, .key = "control"});
    key("x");
    key("home");
    key("v");
    ui().handle({.kind = InputEvent::KeyUp, .key = "control"});
    EXPECT_EQ(screen->model.text, "ef霜abcd号");
    tap(widget("Other"));
    EXPECT_EQ(events, "renamed ef霜abcd号, other, ") << "it ends before the tap that ended it";

    tap(widget("Field"));
    key("delete");
    key("backspace");
    type("x");
    // Escape takes back everything done since the tap on the field, here two deletions and an x,
    // and ends the writing.
    key("escape");
    EXPECT_EQ(screen->model.text, "ef霜abcd号");
    EXPECT_FALSE(ui().writingPlace());
}

TEST_F(InterfaceTest, LinesBreakAndTheCaretGoesUpAndDown) {
    show(
        R"({ "children": [ { "name": "Report", "input": "$text", "lines": true, "most": 200, "at": "top-left", "size": [200, 0] } ] })");
    // With height 0 the field is as high as its text, so the height of one line is measured while
    // it is still empty.
    float oneLine = widget("Report").box.size().y;
    tap(widget("Report"));
    type("one");
    key("enter");
    type("two");
    key("enter");
    type("three");
    frames(1);
    EXPECT_NEAR(widget("Report").box.size().y, 3 * oneLine, 0.1f);
    // From the end of three the caret goes up to two and then to one. Both are shorter, so it
    // stands at their ends, and the ! lands behind one.
    key("up");
    key("up");
    type("!");
    EXPECT_EQ(screen->model.text.substr(0, 4), "one!");
}

TEST_F(InterfaceTest, KeysWorkOnlyWhereTheyCanBeSeen) {
    write(R"({ "children": [ { "use": "Button", "text": "btn_buy", "key": "b", "tap": "buy", "show": "$open" },
        { "column": 4, "each": "items", "by": "id", "item": { "use": "Button", "text": "$level", "key": "$id", "tap": "take" } } ] })");
    texts["key_name_escape"] = "Esc";
    int bought = 0, taken = 0;
    screen->on("buy", [&] { ++bought; });
    screen->on("take", [&](const Item& item) { taken = item.level; });
    screen->model.items = {{"1", 10}, {"escape", 20}};
    screen->show(ui());
    frames(1);
    EXPECT_TRUE(key("b"));
    EXPECT_TRUE(key("1"));
    EXPECT_EQ(taken, 10);
    EXPECT_FALSE(key("w")) << "the game's";
    screen->model.open = false;
    EXPECT_FALSE(key("b"));
    screen->model.open = true;

    int answer = -1;
    // Escape is also the key of the second row, but the question on top gets it and answers 0. The
    // -1 would show that no answer came.
    ui().ask(*screen, {.title = "btn_buy", .text = "btn_back"}, [&](int a) { answer = a; });
    frames(30);
    EXPECT_FALSE(key("b")) << "a question lies over it";
    EXPECT_TRUE(key("escape"));
    EXPECT_EQ(answer, 0);
    frames(30);
    EXPECT_TRUE(key("b"));
    // The first b and the last one count; the two between, pressed while the button was hidden and
    // while the question lay over it, do not.
    EXPECT_EQ(bought, 2);
}

TEST_F(InterfaceTest, EnterTakesWhatThePlayerHasMarkedBeforeTheButtonThatHasThisKey) {
    write(R"({ "children": [ { "column": 4, "at": "top-left", "size": [200, 200], "children": [
        { "name": "Buy", "use": "Button", "text": "btn_buy", "key": "enter", "tap": "buy" },
        { "use": "Button", "text": "btn_back", "tap": "back" } ] } ] })");
    std::string taken;
    screen->on("buy", [&] { taken += "buy "; });
    screen->on("back", [&] { taken += "back "; });
    screen->show(ui());
    frames(1);
    // Nothing is marked at first, so enter presses Buy by its key. Tab and down mark the second
    // button, and enter presses that one. After the tap on Buy, enter presses Buy again.
    for (const char* name : {"enter", "tab", "down", "enter"}) key(name);
    tap(widget("Buy"));
    key("enter");
    EXPECT_EQ(taken, "buy back buy buy ");
}

TEST_F(InterfaceTest, QuestionsQueueAndGoWithWhoAsked) {
    std::vector<int> answers;
    auto note = [&](int answer) { answers.push_back(answer); };
    // Held by a pointer so that it can end before the test does: its question then goes without an
    // answer, and the next in the queue comes up.
    auto asker = std::make_unique<Scope>();
    Scope other;
    ui().ask(*asker, {.text = "btn_buy"}, note);
    ui().ask(other, {.text = "btn_back", .answers = {"btn_back", "btn_next", "btn_buy"}}, note);
    frames(1);
    asker.reset();
    frames(60);
    // Index 1 is the second of three answers. It is the one number in the list, so the withdrawn
    // question has not called note.
    EXPECT_TRUE(ui().tap("answer", 1));
    EXPECT_EQ(answers, std::vector{1});
    frames(60);
    EXPECT_FALSE(ui().tap("answer"));
}

TEST_F(InterfaceTest, AnEventMayEndItsScreen) {
    // The handler destroys the screen whose toggle is just being worked, so the interface must not
    // touch that screen after the event.
    write(R"({ "use": "Toggle", "text": "btn_buy", "value": "on" })").on("changed", [&] { screen.reset(); });
    screen->show(ui());
    frames(1);
    tap(*screen->root->children[1]);
    EXPECT_FALSE(screen);
    // An exception from a handler does not leave tap(): it is logged with the screen's name and
    // the event, and the tap still counts as used.
    write(R"({ "tap": "fail", "size": [100, 100] })").on("fail", [] { throw std::runtime_error("no such ship"); });
    screen->show(ui());
    frames(1);
    EXPECT_TRUE(ui().tap("fail"));
    EXPECT_EQ(takeLog(), std::vector<std::string>{screen->name + ", event 'fail': no such ship"});
}

TEST_F(InterfaceTest, TwoFingersDoTwoThings) {
    write(
        R"({ "row": 0, "children": [ { "name": "A", "tap": "a", "size": [100, 100] }, { "name": "B", "tap": "b", "hold": "held", "size": [100, 100] } ] })");
    std::string events;
    // The name is copied into the handler, since the loop variable is gone when the handler runs.
    for (const char* event : {"a", "b", "held"}) screen->on(event, [&events, event] { events += event; });
    screen->show(ui());
    frames(1);
    // Finger 1 rests on B while finger 2 taps A, so a comes first. b and held then stand once
    // each, and lifting finger 1 adds no second b.
    ui().handle({.kind = InputEvent::FingerDown, .finger = 1, .pixel = widget("B").box.centre()});
    ui().handle({.kind = InputEvent::FingerDown, .finger = 2, .pixel = widget("A").box.centre()});
    ui().handle({.kind = InputEvent::FingerUp, .finger = 2, .pixel = widget("A").box.centre()});
    frames(80);  // a bit more than a second
    ui().handle({.kind = InputEvent::FingerUp, .finger = 1, .pixel = widget("B").box.centre()});
    EXPECT_EQ(events, "abheld") << "what was held is not tapped again";
}

TEST_F(InterfaceTest, WhatRepeatsItselfBeginsAtOnce) {
    // Here tap and hold name the same event, and holding repeats it; in the test before, with two
    // events, held came once in 80 frames.
    write(R"({ "name": "More", "tap": "more", "hold": "more", "size": [100, 100] })");
    int times = 0;
    screen->on("more", [&times] { ++times; });
    screen->show(ui());
    frames(1);
    const Vector2 at = widget("More").box.centre();
    ui().handle({.kind = InputEvent::PointerMove, .pixel = at});
    ui().handle({.kind = InputEvent::KeyDown, .key = "left button"});
    // Added up, the button is down for 2, 58, 62 and 77 frames: the event comes at once, again
    // after about a second, and then at a shorter interval.
    for (auto [frames, expected] : {std::pair(2, 1), {56, 1}, {4, 2}, {15, 3}}) {
        this->frames(frames);
        EXPECT_EQ(times, expected);
    }
    ui().handle({.kind = InputEvent::KeyUp, .key = "left button"});
    ui().handle({.kind = InputEvent::FingerDown, .finger = 1, .pixel = at});
    // A finger gets nothing in 50 frames of resting, unlike the mouse, and its one event when it
    // is lifted.
    frames(50);
    EXPECT_EQ(times, 3) << "the finger may begin to scroll";
    ui().handle({.kind = InputEvent::FingerUp, .finger = 1, .pixel = at});
    frames(1);
    EXPECT_EQ(times, 4);
}

TEST_F(InterfaceTest, AFingerOnASliderMovesItOnlyAlongIt) {
    show(R"({ "scroll": true, "at": "top-left", "size": [400, 100], "children": [ { "column": 0, "children": [
        { "name": "Volume", "slider": "$hull", "size": [400, 40] }, { "size": [0, 400] } ] } ] })");
    ui::Widget& slider = widget("Volume");
    // Goes a fifth of the way first and then all of it, so the direction shows in a small step
    // before the large one.
    auto dragBy = [&](Vector2 way) {
        const Vector2 at = slider.box.centre();
        touch(InputEvent::FingerDown, at);
        for (float part : {0.2f, 1.f}) touch(InputEvent::FingerMove, at + way * part);
        touch(InputEvent::FingerUp, at + way);
        frames(1);
    };
    screen->model.hull = 0.25f;
    // 8 across and 60 up is meant for the page, so the value must stay as it is.
    dragBy({8, -60});
    EXPECT_EQ(screen->model.hull, 0.25f);
    EXPECT_LT(slider.box.min.y, -30) << "the page has moved";
    frames(60);
    // 100 before the right end of a slider 400 wide is 300 / 400 = 0.75. The drag after it goes
    // from the centre, 200, to 100, which is 0.25.
    tap(slider.box.max - Vector2(100, 1));
    EXPECT_FLOAT_EQ(screen->model.hull, 0.75f);
    dragBy({-100, 8});
    EXPECT_FLOAT_EQ(screen->model.hull, 0.25f);
}

TEST_F(InterfaceTest, AFingerPressesTheNearestControlWithinItsReach) {
    std::string pressed;
    write(R"({ "children": [ { "tap": "a", "at": "top-left", "pos": [100, 100], "size": [40, 40] },
                             { "tap": "b", "at": "top-left", "pos": [160, 100], "size": [40, 40] },
                             { "tap": "c", "at": "top-left", "pos": [210, 100], "size": [40, 40], "enabled": false } ] })");
    for (const char* event : {"a", "b", "c"}) screen->on(event, [&pressed, event] { pressed += event; });
    screen->show(ui());
    frames(1);
    // The controls span 100 to 140, 160 to 200 and 210 to 250. At 86 the nearest is 14 away and
    // out of reach, at 90 it is 10. 148 is 8 from a and 12 from b, 152 the other way round. 208 is
    // nearest to c, which is disabled, and b does not get the tap instead.
    for (auto [x, expected] : {std::pair(86, ""), {90, "a"}, {148, "a"}, {152, "b"}, {203, "b"}, {208, ""}}) {
        const Vector2 at(x, 120);
        touch(InputEvent::FingerDown, at);
        touch(InputEvent::FingerUp, at + Vector2(0, 3));
        frames(1);
        EXPECT_EQ(std::exchange(pressed, ""), expected) << x;
    }
    ui().handle({.kind = InputEvent::PointerMove, .pixel = {90, 120}});
    EXPECT_FALSE(key("left button")) << "a mouse points exactly";
}

TEST_F(InterfaceTest, WhatItDoesNotUseIsTheGames) {
    write(R"({ "children": [ { "tap": "buy", "at": "top-left", "size": [100, 100] },
                             { "panel": "", "at": "bottom-left", "size": [100, 100] } ] })")
        .on("buy", [] {});
    screen->show(ui());
    frames(1);
    // Tells whether the game sees the button held and whether the mouse, as a finger, is over the
    // interface. Both are read before the release, after which that finger goes away.
    auto drag = [&](Vector2 from) {
        game.input.add({.kind = InputEvent::PointerMove, .pixel = from});
        game.input.add({.kind = InputEvent::KeyDown, .key = "left button"});
        game.input.add({.kind = InputEvent::PointerMove, .pixel = from + 3.f});
        game.runFrames(1);
        auto state = std::pair(game.input.held("left button"), game.input.fingers.all().back().overInterface);
        game.input.add({.kind = InputEvent::KeyUp, .key = "left button"});
        game.runFrames(2);
        return state;
    };
    EXPECT_EQ(drag({50, 50}), std::pair(false, true));
    EXPECT_EQ(drag({500, 500}), std::pair(true, false));
    EXPECT_EQ(drag({50, 700}), std::pair(true, false)) << "a panel that shows nothing only keeps marks away";
}

TEST_F(InterfaceTest, WhatIsPressedBeforeASceneIsSeenIsForgotten) {
    game.templates.add("next scene", "{}");
    // Runs one frame for each key, so a, b and c fall on the first, second and third frame after
    // the change is asked for.
    auto arrives = [&](const char* key) {
        game.input.add({.kind = InputEvent::KeyDown, .key = key});
        game.runFrames(1);
        return game.input.held(key);
    };
    game.scenes.change("next scene");
    EXPECT_FALSE(arrives("a")) << "it was meant for the last scene";
    EXPECT_FALSE(arrives("b")) << "the last one was still to be seen while this one was made";
    EXPECT_TRUE(arrives("c"));
}

TEST_F(InterfaceTest, HastyClicksAtDifferentPlacesAreForgottenWithTheLastScene) {
    int taps = 0;
    write(R"({ "at": "fill", "tap": "go" })").on("go", [&] { ++taps; });
    screen->show(ui());
    game.templates.add("next scene", "{}");
    // A click begins with a move, which waits until the click before it has been told. Five of
    // them therefore reach over several frames, past those in which input is dropped, and still
    // have to be forgotten.
    auto click = [&](float x) {
        game.input.add({.kind = InputEvent::PointerMove, .pixel = {x, 50}});
        for (auto kind : {InputEvent::KeyDown, InputEvent::KeyUp}) game.input.add({.kind = kind, .key = "left button"});
    };
    game.scenes.change("next scene");
    game.runFrames(1);
    // The places lie 40 apart, so it is not the rule about double clicks that swallows them.
    for (float x : {10, 50, 90, 130, 170}) click(x);
    frames(10);
    EXPECT_EQ(taps, 0);
    click(10);
    frames(2);
    EXPECT_EQ(taps, 1);
}

TEST_F(InterfaceTest, MarksAndMessagesLetTheOtherButtonsThrough) {
    write(R"({ "children": [ { "mark": "$ship", "tap": "go", "size": [80, 20] },
                             { "panel": "card", "at": "top-left", "size": [100, 100] },
                             { "panel": "card", "at": "top-right", "size": [100, 100], "hidesMarks": true, "children": [
                                 { "panel": "chip", "tap": "go", "at": "top-left", "size": [50, 50] } ] } ] })")
        .on("go", [] {});
    screen->model.ship = game.scene().create("ship", {.position = {0, 0, 100}});
    screen->show(ui());
    frames(2);
    // The ship appears at (640, 360) with its mark above it, so (640, 350) is on the mark. (1230,
    // 80) is on the message beside its button, and (1200, 20) on the button.
    auto isTheGames = [&](const char* button, Vector2 place) {
        game.input.add({.kind = InputEvent::PointerMove, .pixel = place});
        game.input.add({.kind = InputEvent::KeyDown, .key = button});
        game.runFrames(1);
        const bool result = game.input.held(button);
        game.input.add({.kind = InputEvent::KeyUp, .key = button});
        game.runFrames(1);
        return result;
    };
    EXPECT_FALSE(isTheGames("left button", {640, 350}));
    EXPECT_TRUE(isTheGames("right button", {640, 350}));
    EXPECT_FALSE(isTheGames("right button", {50, 50})) << "a panel has all of them";
    EXPECT_FALSE(isTheGames("left button", {1230, 80}));
    EXPECT_TRUE(isTheGames("right button", {1230, 80})) << "a message may lie where the player wants to go";
    EXPECT_FALSE(isTheGames("right button", {1200, 20})) << "its buttons stay buttons";

    // Goes through the game's input, unlike the fixture's touch, whose name it hides, and tells
    // whether the finger is over the interface.
    auto touch = [&](InputEvent::Kind kind, Vector2 place) {
        game.input.add({.kind = kind, .finger = 1, .pixel = place});
        game.runFrames(1);
        return game.input.fingers.all().back().overInterface;
    };
    EXPECT_FALSE(touch(InputEvent::FingerDown, {500, 500}));
    // To a moving finger a mark does not count as interface, though a left click on it belongs to
    // the mark.
    EXPECT_FALSE(touch(InputEvent::FingerMove, {640, 350})) << "a course may end on a mark";
    EXPECT_TRUE(touch(InputEvent::FingerMove, {50, 50}));
}

TEST_F(InterfaceTest, APopUpIsClosedBesideItAndNotThroughIt) {
    write(R"({ "children": [
        { "panel": "card", "at": "fill", "tap": "close" },
        { "panel": "card", "at": "center", "size": [400, 200], "children": [
            { "panel": "card", "at": "left", "size": [100, 40], "tap": "launch", "enabled": false } ] } ] })");
    int closed = 0;
    screen->on("close", [&] { ++closed; });
    screen->on("launch", [] {});
    screen->show(ui());
    frames(1);
    const Vector2 middle = ui().size() / 2.f;
    // The card reaches from x 440 to 840. The middle is bare card and 490 its disabled button, and
    // neither lets the tap through to the panel beneath that closes. 940 lies beside the card.
    tap(middle);
    tap(middle - Vector2(150, 0));
    EXPECT_EQ(closed, 0);
    tap(middle + Vector2(300, 0));
    EXPECT_EQ(closed, 1);
}

TEST_F(InterfaceTest, ArrowsLeadToWhatLiesThere) {
    write(R"({ "children": [
        { "name": "Left", "tap": "x", "at": "top-left", "size": [200, 60] },
        { "at": "right-fill", "size": [400, 0], "column": 10, "children": [
            { "name": "Top", "tap": "x", "size": [0, 40] },
            { "row": 10, "children": [ { "name": "One", "tap": "x", "size": [60, 40] }, { "name": "Two", "tap": "x", "size": [60, 40] } ] } ] } ] })");
    screen->on("x", [] {});
    screen->show(ui());
    frames(1);
    key("tab");
    std::string way;
    // Tab has marked Left. From Top, with its centre at x 1080, down takes Two at 980 rather than
    // One at 910. The second right in a row finds nothing beyond Two and stays there.
    for (const char* name : {"right", "down", "left", "right", "right", "up", "left"}) {
        key(name);
        way += ui().hands().focused()->name + " ";
    }
    EXPECT_EQ(way, "Top Two One Two Two Top Left ");
}

TEST_F(InterfaceTest, TheFirstArrowSetsOutFromWhatEnterPresses) {
    // Second has the key enter, so up and down lead to its neighbours. Left finds nothing and
    // marks Second itself, and tab begins at the front.
    for (auto [way, name] : {std::pair{"up", "First"}, {"down", "Third"}, {"left", "Second"}, {"tab", "First"}}) {
        // Written anew in each round, so no mark from the round before is left.
        write(R"({ "modal": true, "children": [ { "column": 4, "at": "top-left", "size": [200, 200], "children": [
            { "name": "First", "tap": "x", "size": [0, 40] }, { "name": "Second", "tap": "x", "key": "enter", "size": [0, 40] },
            { "name": "Third", "tap": "x", "size": [0, 40] } ] } ] })");
        screen->on("x", [] {});
        screen->show(ui());
        frames(1);
        key(way);
        ASSERT_TRUE(ui().hands().focused()) << way;
        EXPECT_EQ(ui().hands().focused()->name, name) << way;
    }
}

TEST_F(InterfaceTest, NoButtonTakesTheKeysWhileTheyAreTheGames) {
    int taps = 0;
    auto& button = write(R"({ "children": [ { "name": "Pause", "tap": "x", "at": "top-left", "size": [60, 60] } ] })");
    button.on("x", [&] { ++taps; });
    button.show(ui());
    ui::ScreenOf<Model> controls("Controls");
    ui().kit().templates.add("Controls", "{}");
    // While this screen is shown the keys are the game's, so tab and space do not reach Pause on
    // the other screen.
    controls.hasGameKeys = true;
    controls.show(ui());
    for (const char* name : {"tab", "right", "space"}) EXPECT_FALSE(key(name)) << name;
    {
        // With the keyboard taken from the game, the interface may use the keys: tab marks Pause
        // and space presses it. The hold ends with this block, and space then passes Pause by.
        Hold cutscene(game.input.keyboardOff);
        for (const char* name : {"tab", "space"}) EXPECT_TRUE(key(name)) << name;
        EXPECT_EQ(taps, 1);
    }
    EXPECT_FALSE(key("space")) << "the game has its keys again";
    EXPECT_EQ(taps, 1);
}

TEST_F(InterfaceTest, AJoystickFollowsTheFingerThatHoldsIt) {
    show(R"({ "children": [ { "use": "Joystick", "value": "stick", "at": "bottom-left" } ] })");
    const ui::Box dish = widget("Knob").parent->box;
    const Vector2 centre = dish.centre(), half = dish.size() / 2.f;
    auto finger = [&](InputEvent::Kind kind, int64_t finger, Vector2 at) {
        // Boxes are measured in units and events in pixels, hence the factor.
        ui().handle({.kind = kind, .finger = finger, .pixel = at * ui().pixelsPerUnit()});
        frames(1);
    };
    finger(InputEvent::FingerDown, 1, centre + half * Vector2(0.5f, 0));
    EXPECT_EQ(screen->model.stick, Vector2(0.5f, 0));
    // A second finger comes down and moves elsewhere between two steps of the first, and must not
    // disturb the stick.
    finger(InputEvent::FingerDown, 2, {900, 100});
    finger(InputEvent::FingerMove, 2, {950, 200});
    // Nine times the radius upwards still gives 1. Up is positive in the model although y grows
    // downwards on the screen, hence the minus.
    finger(InputEvent::FingerMove, 1, centre - half * Vector2(0, 9));
    EXPECT_EQ(screen->model.stick, Vector2(0, 1)) << "upwards, and not beyond its rim";
    EXPECT_NEAR(widget("Knob").box.min.y, dish.min.y, 0.01f);
    finger(InputEvent::FingerUp, 1, centre);
    EXPECT_EQ(screen->model.stick, Vector2());
}

TEST_F(InterfaceTest, TipsAppearWhereThePointerRests) {
    show(R"({ "children": [
        { "panel": "row", "name": "Row", "tip": "btn_buy", "at": "top-fill", "size": [0, 40], "show": "$open" },
        { "panel": "card", "set": "page=Gun", "at": "fill", "show": "$page=Missile" } ] })");
    // Counts what is drawn after 40 frames, enough for a tip to come or go. A tip shows as
    // additional vertices.
    auto drawn = [&] {
        frames(40);
        return ui().paint().vertices.size();
    };
    size_t before = drawn();
    ui().handle({.kind = InputEvent::PointerMove, .pixel = widget("Row").box.centre()});
    EXPECT_GT(drawn(), before);
    ui().handle({.kind = InputEvent::PointerMove, .pixel = {1, 700}});
    EXPECT_EQ(drawn(), before);

    ui().handle({.kind = InputEvent::PointerMove, .pixel = widget("Row").box.centre()});
    const size_t explained = drawn();
    for (const char* button : {"left button", "right button"}) {
        ui().handle({.kind = InputEvent::KeyDown, .key = button});
        ui().handle({.kind = InputEvent::KeyUp, .key = button});
        // The left button leaves the tip of a plain panel standing. The right one takes it away
        // until the pointer has left the row and come back.
        const bool isAsked = button == std::string("left button");
        EXPECT_EQ(drawn() == explained, isAsked) << "what is no button tells what it is";
        ui().handle({.kind = InputEvent::PointerMove, .pixel = {1, 700}});
        ui().handle({.kind = InputEvent::PointerMove, .pixel = widget("Row").box.centre()});
        EXPECT_EQ(drawn(), explained);
    }
    // The card that fills the screen now covers the row. Moving the pointer away then changes
    // nothing, which shows that no tip was left.
    screen->model.page = Kind::Missile;
    const size_t covered = drawn();
    ui().handle({.kind = InputEvent::PointerMove, .pixel = {1, 700}});
    EXPECT_EQ(drawn(), covered) << "nothing explains what lies under something else";
    screen->model.page = Kind::Gun;
    frames(20);
    ui().handle({.kind = InputEvent::PointerMove, .pixel = widget("Row").box.centre()});
    EXPECT_EQ(drawn(), explained);
    screen->model.open = false;
    const size_t without = drawn();
    ui().handle({.kind = InputEvent::PointerMove, .pixel = {1, 700}});
    EXPECT_EQ(drawn(), without) << "it goes with what it explains";
}

TEST_F(InterfaceTest, MotionsShowHideAndSettle) {
    show(
        R"({ "children": [ { "name": "Box", "panel": "card", "motion": "fade", "show": "$open", "play": "shake", "cue": "$points" },
                            { "name": "Text", "label": "btn_buy", "letters": 2 } ] })");
    frames(30);
    screen->model.open = false;
    frames(2);
    EXPECT_TRUE(widget("Box").visible()) << "on its way out";
    EXPECT_FALSE(widget("Box").usable()) << "and already out of reach";
    // settle() ends what is under way and tells whether there was anything, so the second call
    // gives false.
    EXPECT_TRUE(screen->settle()) << "ends the typing, too";
    EXPECT_FALSE(widget("Box").visible());
    EXPECT_FALSE(screen->settle());
    screen->model.open = true;
    frames(30);
    // points is the cue, so changing it starts the shake. With the clock's scale held, 200 frames
    // pass and the shake is still there to be ended.
    screen->model.points = 1;
    Hold frozen(game.clock.scale);
    frames(200);
    EXPECT_TRUE(screen->settle("Box")) << "the shake goes by game time, which stands still";
}

TEST_F(InterfaceTest, WhatPulsesKeepsItsBeatForDays) {
    show(R"({ "children": [ { "panel": "card", "at": "center", "size": [200, 200], "idle": "beckon" } ] })");
    // Adds up the way of the first vertex over 60 frames, back and forth alike, so a pulse that
    // stalls or jumps changes the sum.
    auto wayInASecond = [this] {
        float way = 0, last = ui().paint().vertices[0].at.x;
        for (int i = 0; i < 60; ++i) {
            frames(1);
            const float now = ui().paint().vertices[0].at.x;
            way += std::abs(now - std::exchange(last, now));
        }
        return way;
    };
    const float atFirst = wayInASecond();
    EXPECT_GT(atFirst, 50);
    // After 4 days, or 345,600 s, a float moves in steps of 1/32 s, longer than a frame of 1/60 s,
    // and after 7 days in steps of 1/16 s. A beat taken from such a sum would stutter.
    for (int days : {4, 3}) {
        ui().update(float(days * 24 * 3600), 0);
        EXPECT_NEAR(wayInASecond(), atFirst, atFirst / 10);
    }
}

TEST_F(InterfaceTest, TheEndOfAMotionCanBeWaitedFor) {
    show(R"({ "column": 0, "children": [
        { "name": "Card", "clip": true, "show": "$open", "motion": "unfold", "children": [ { "size": [50, 200] } ] },
        { "name": "Below", "size": [50, 10] } ] })");
    frames(1);
    // Below comes next in the column, so its top tells how far Card has unfolded on the way from 0
    // to 200.
    const float midway = widget("Below").box.min.y;
    EXPECT_TRUE(midway > 20 && midway < 180) << midway << ": it makes way for what grows";
    frames(20);
    EXPECT_EQ(widget("Below").box.min.y, 200);

    struct Story : Scope {
        int told = 0;
        Routine tell(Wait motion) {
            // The wait gives true when the motion has run to its end, which falls between frames
            // 55 and 65 here.
            if (co_await motion) ++told;
        }
    } story;
    story.tell(screen->play("Card", "dusk"));  // takes a second
    frames(55);
    EXPECT_EQ(story.told, 0);
    frames(10);
    EXPECT_EQ(story.told, 1);
}

TEST_F(InterfaceTest, AMotionIsSeenOnWhatIsOnlyAboutToAppear) {
    show(R"({ "children": [ { "show": "$open", "children": [ { "name": "Find", "size": [50, 50] } ] } ] })");
    screen->model.open = false;
    frames(1);
    screen->model.open = true;
    // No frame has run since open was set, so the parent of Find has not appeared yet. The motion
    // must not be lost, and it is still running 10 frames later.
    screen->play("Find", "dusk");
    frames(10);
    EXPECT_TRUE(screen->settle("Find"));
}

TEST_F(InterfaceTest, RowsAreFoundByTheirNumberAndTheirKey) {
    write(
        R"({ "children": [ { "name": "Offers", "list": true, "size": [200, 100], "each": "items", "by": "id", "sort": "-level",
        "item": { "size": [0, 40], "tap": "buy", "children": [ { "name": "Price", "label": "$id" } ] } } ] })");
    // Sorted by falling level, item29 is row 0 and item3 is row 26, far below the 100 units in
    // sight, which hold two and a half rows of 40.
    for (int i = 0; i < 30; ++i) screen->model.items.push_back({"item" + std::to_string(i), i});
    screen->on("buy", [](const Item&) {});
    screen->show(ui());
    frames(2);
    auto textOf = [&](const std::string& name) {
        // The first find() makes the list go to the row, a frame lets the row appear, and the
        // second find() gets the label.
        ui().find(name);
        frames(1);
        auto* label = dynamic_cast<ui::Label*>(ui().find(name));
        return label ? label->text : "none";
    };
    EXPECT_EQ(textOf("Offers#0/Price"), "item29");
    EXPECT_EQ(textOf("Offers#2/Price"), "item27");
    EXPECT_EQ(textOf("Offers=item3/Price"), "item3") << "the list scrolls there";
    EXPECT_EQ(textOf("Offers=item99/Price"), "none");
    EXPECT_EQ(textOf("Offers#30/Price"), "none");
    // For a row that does not exist find() gives null, but reveal() throws.
    EXPECT_THROW(screen->reveal("Offers=item99"), std::runtime_error);
}

TEST_F(InterfaceTest, MarksFollowTheWorldAndStayAwayFromPanels) {
    write(R"({ "children": [
        { "name": "Near", "mark": "$ship", "size": [80, 20] },
        { "name": "Far", "mark": "$ship", "sight": "Beyond", "size": [30, 30], "children": [
            { "name": "Arrow", "icon": "pointer_offscreen", "at": "fill" }, { "name": "Beside", "size": [40, 10] } ] },
        { "name": "Next", "mark": "$ship", "sight": "Beyond", "size": [30, 30], "children": [
            { "name": "Beside", "size": [40, 10] } ] },
        { "name": "Card", "panel": "card", "anchor": [0, 0, 0, 0], "pos": [45, 330], "size": [10, 60], "children": [
            { "name": "Chip", "panel": "chip", "at": "top", "pos": [0, -30], "size": [10, 20] } ] },
        { "panel": "card", "at": "right-fill", "size": [200, 0], "solid": false, "hidesMarks": true } ] })");
    SceneObject& ship = game.scene().create("ship", {.position = {0, 0, 100}});
    screen->model.ship = ship;
    screen->show(ui());
    frames(2);
    // Near shows while the ship is on the screen, Far, with its sight Beyond, while it is not.
    // With the ship behind the panel on the right, neither shows.
    auto hidden = [&] { return std::pair(widget("Near").isHidden, widget("Far").isHidden); };
    EXPECT_EQ(hidden(), std::pair(false, true));
    EXPECT_NEAR(distance(widget("Near").box.centre(), Vector2(640, 350)), 0, 1.5f) << "over the middle of the screen";

    ship.transform.setPosition({-81, 30, 100});
    frames(2);
    EXPECT_FALSE(hidden().first);
    EXPECT_NEAR(widget("Near").box.min.x, 0, 1.5f) << "whole, though its ship is about to leave the screen";
    ship.transform.setPosition({75, 0, 100});  // behind the panel
    frames(2);
    EXPECT_EQ(hidden(), std::pair(true, true));
    ship.transform.setPosition({-500, 0, 100});
    frames(2);
    EXPECT_EQ(hidden(), std::pair(true, false));
    EXPECT_NEAR(widget("Far").box.min.x, 8, 1.5f);
    // Far is 30 wide and ends at 38, short of Card at 45. Its child Beside is 40 wide, and that is
    // what needs the additional room.
    for (const char* panel : {"Card", "Chip"})
        EXPECT_FALSE(widget("Beside").box.touches(widget(panel).box)) << "what stands beside it needs room, too";
    // Asks for a second layout with no frame between, after which the mark must still have its own
    // size.
    ui().kit().isChanged = true;
    ui().layOut();
    EXPECT_NEAR(widget("Far").box.size().x, 30, 0.1f) << "also when no picture comes between two frames";
    ship.transform.setPosition({500, 0, 100});
    frames(2);
    EXPECT_TRUE(hidden().second) << "the panel takes the whole edge";
    // A point behind the eye would be projected into the middle of the screen, yet the ship has to
    // count as Beyond.
    ship.transform.setPosition({0, 0, -100});
    frames(2);
    EXPECT_FALSE(hidden().second) << "behind the eye";
    auto beside = [&](const char* mark) { return widget(mark).find("Beside")->box; };
    EXPECT_FALSE(beside("Far").touches(beside("Next"))) << "each can be read";
    ship.destroy();
    frames(2);
    EXPECT_EQ(hidden(), std::pair(true, true));
}

TEST_F(InterfaceTest, AnArrowRestsBesideAPanelAndGlidesRoundItWhenItMust) {
    write(R"({ "children": [
        { "name": "Arrow", "mark": "$ship", "sight": "Beyond", "size": [30, 30] },
        { "panel": "card", "anchor": [0, 0.5, 0, 0.5], "pivot": [0, 0.5], "size": [60, 100] } ] })");
    SceneObject& ship = game.scene().create("ship", {.position = {-500, 40, 100}});
    screen->model.ship = ship;
    screen->show(ui());
    frames(2);
    const float above = widget("Arrow").box.min.y;
    float last = above, farthest = 0;
    std::set<float> whileAbove;
    // Moves the ship, runs one frame, and notes the arrow's largest step and, while the ship is
    // above the middle, its places.
    auto moveTo = [&](float height) {
        ship.transform.setPosition({-500, height, 100});
        frames(1);
        const float now = widget("Arrow").box.min.y;
        if (height > 0) whileAbove.insert(now);
        farthest = std::max(farthest, std::abs(now - std::exchange(last, now)));
    };
    for (float shaken : {25, 40, 25, 40}) moveTo(shaken);
    // The first half of the descent is still above the middle, so the set must hold a single
    // place. Then the arrow passes the panel, which is 100 high, in steps of less than 60 a frame
    // and not in one jump.
    for (float height = 40; height > -40; height -= 0.5f) moveTo(height);
    EXPECT_EQ(whileAbove, std::set{above}) << "whatever its ship does behind the panel";
    EXPECT_GT(last, above + 100);
    EXPECT_LT(farthest, 60);
}

TEST_F(InterfaceTest, AnArrowStaysWhereItIsWhileThePictureShakes) {
    write(R"({ "children": [
        { "name": "Arrow", "mark": "$ship", "sight": "Beyond", "size": [30, 30] },
        { "panel": "card", "anchor": [0, 0.5, 0, 0.5], "pivot": [0, 0.5], "size": [60, 100] },
        { "panel": "card", "at": "top-left", "size": [100, 100] } ] })");
    SceneObject& ship = game.scene().create("ship");
    screen->model.ship = ship;
    screen->show(ui());
    for (float height : {0, 272}) {  // beside the middle of one panel, and beyond the corner in which the other lies
        std::set<std::pair<float, float>> places;
        for (float shaken : {4, -4, 4, -4}) {
            ship.transform.setPosition({-500, height + shaken, 100});
            // 40 frames let a glide come to rest before the place is noted. The set compares
            // floats exactly, so even a tiny shift would add a second place.
            frames(40);
            places.emplace(widget("Arrow").box.min.x, widget("Arrow").box.min.y);
        }
        EXPECT_EQ(places.size(), 1u) << height;
    }
}

/// On a screen with more pictures than frames.
TEST_F(InterfaceTest, AMarkGlidesWithEveryPicture) {
    write(R"({ "children": [ { "name": "Name", "mark": "$ship", "size": [80, 20] },
                             { "panel": "card", "at": "center", "size": [200, 120], "show": "$open" } ] })");
    screen->model.ship = game.scene().create("ship", {.position = {0, 0, 100}});
    screen->model.open = true;
    screen->show(ui());
    frames(60);
    std::vector<float> places{widget("Name").box.min.y};
    // Paints once for each picture and begins to note places when the mark first moves, since the
    // pictures before that show the old place.
    game.draw = [&] {
        ui().paint();
        const float place = widget("Name").box.min.y;
        if (places.size() > 1 || place != places[0]) places.push_back(place);
    };
    screen->model.open = false;
    // 12 pictures at 144 a second take 1/12 s, or 5 frames at 60, so a mark that moved with the
    // frames alone would repeat its place.
    for (int i = 0; i < 12; ++i) game.advance(1 / 144.0);
    // The function refers to places and must not be called after that is gone.
    game.draw = {};
    ASSERT_GT(places.size(), 8);
    for (size_t i = 1; i < 8; ++i) EXPECT_NE(places[i], places[i - 1]) << "picture " << i;
}

TEST_F(InterfaceTest, ASignComesDownFromUnderAPanel) {
    write(R"({ "children": [
        { "name": "Near", "mark": "$ship", "pos": [0, -20], "size": [80, 20] },
        { "name": "High", "mark": "$ship", "pos": [0, -90], "size": [80, 20] },
        { "panel": "card", "at": "top-fill", "size": [0, 300] } ] })");
    screen->model.ship = game.scene().create("ship", {.position = {0, 0, 100}});
    screen->show(ui());
    frames(2);
    EXPECT_FALSE(widget("Near").isHidden || widget("High").isHidden);
    // The ship is at y 360. Near stands at 320 to 340, clear of the panel, which ends at 300. High
    // would stand at 250 to 270 and comes down to 300 to 320, just above Near.
    EXPECT_NEAR(widget("Near").box.centre().y, 330, 1.5f);
    EXPECT_NEAR(widget("High").box.centre().y, 310, 1.5f) << "not on whoever lies on the other side";
}

TEST_F(InterfaceTest, NearTheUpperEdgeANameStandsBelowTheSignOfItsShip) {
    write(R"({ "children": [
        { "name": "Name", "mark": "$ship", "pos": [0, -20], "size": [80, 20] },
        { "name": "Sign", "mark": "$ship", "free": true, "pivot": [0.5, 0.5], "size": [34, 34] } ] })");
    SceneObject& ship = game.scene().create("ship", {.position = {0, 30, 100}});
    screen->model.ship = ship;
    screen->show(ui());
    frames(2);
    // Name ends 20 above the ship and Sign reaches up 17, half of its 34, so 3 units lie between
    // them.
    EXPECT_LT(widget("Name").box.max.y, widget("Sign").box.min.y);
    // Closer to the edge there is no room for Name above the ship, so it changes sides; 60 frames
    // let it arrive.
    ship.transform.setPosition({0, 45, 100});
    frames(60);
    EXPECT_FALSE(widget("Name").isHidden);
    EXPECT_GT(widget("Name").box.min.y, widget("Sign").box.max.y);
}

TEST_F(InterfaceTest, MarksMakeWayForThoseBeforeThem) {
    write(R"({ "children": [
        { "name": "Brackets", "mark": "$ship", "free": true, "pivot": [0.5, 0.5], "size": [100, 60], "children": [
            { "name": "Next", "at": "right", "size": [20, 20], "tap": "go" } ] },
        { "name": "Name", "mark": "$ship", "pivot": [0.5, 0.5], "size": [40, 20], "show": "$open", "children": [
            { "name": "Number", "at": "left", "pos": [-20, 0], "size": [20, 20] } ] },
        { "name": "Hit", "mark": "$ship", "pivot": [0.5, 0.5], "size": [50, 16] } ] })")
        .on("go", [] {});
    screen->model.ship = game.scene().create("ship", {.position = {0, 0, 100}});
    screen->show(ui());
    frames(60);
    const char* const all[]{"Next", "Name", "Number", "Hit"};
    for (const char* one : all)
        for (const char* other : all)
            EXPECT_TRUE(one >= other || !widget(one).box.touches(widget(other).box)) << one << " " << other;
    const Vector2 ship(640, 360);
    auto isOn = [&](const char* mark) { return distance(widget(mark).box.centre(), ship) < 1.5f; };
    // Brackets are free and may share the place with Name. Name is written before Hit and keeps
    // the middle, so Hit has to leave it. Next, a child of Brackets that can be tapped, is kept
    // clear as well.
    EXPECT_TRUE(isOn("Brackets") && isOn("Name"));
    EXPECT_LT(distance(widget("Hit").box.centre(), ship), 25) << "no farther than it must";
    // With Name gone the middle is empty, and Hit returns to it.
    screen->model.open = false;
    frames(60);
    EXPECT_TRUE(isOn("Hit"));
}

TEST_F(InterfaceTest, ASpotlightLeadsToAWidgetOfAnotherScreen) {
    show(R"({ "children": [ { "name": "Missiles", "panel": "card", "at": "center", "size": [100, 50], "show": "$open",
        "children": [ { "keyHint": true, "panel": "chip", "at": "top", "pos": [0, -20], "size": [30, 18] } ] } ] })");
    // show() puts a new screen into screen, so the guided one is moved out first and stays alive.
    auto guided = std::move(screen);
    show(
        R"({ "spotlight": "Missiles", "children": [ { "name": "Arrow", "icon": "pointer_offscreen", "size": [20, 20] } ] })");
    frames(1);
    auto& arrow = widget("Arrow");
    EXPECT_NEAR(arrow.box.centre().x, 640, 0.1f);
    // Half of the panel is 25, the label of the key reaches 20 above it, and the arrow keeps a gap
    // of 6, so it ends at 309.
    EXPECT_NEAR(arrow.box.max.y, 360 - 25 - 20 - 6, 0.1f) << "over it and the label of its key";
    size_t lit = ui().paint().vertices.size();
    // For the moment neighbour holds the screen with the spotlight. After the exchange below that
    // one is back in screen, and above holds the newly shown one.
    auto neighbour = std::move(screen);
    show(
        R"({ "children": [ { "name": "Neighbour", "panel": "card", "at": "center", "pos": [0, -60], "size": [100, 40] } ] })");
    auto above = std::exchange(screen, std::move(neighbour));
    frames(1);
    // Neighbour covers y 280 to 320, where the arrow stood at 289 to 309, so the arrow has to move
    // but stays in line with Missiles at x 640.
    EXPECT_FALSE(arrow.box.touches(above->root->find("Neighbour")->box)) << "it would mean that one";
    EXPECT_NEAR(arrow.box.centre().x, 640, 0.1f);
    // Neighbour goes too, or its vertices would count against the number taken before it was
    // shown.
    above->hide();
    guided->model.open = false;
    frames(2);
    EXPECT_LT(ui().paint().vertices.size(), lit - 16) << "neither panel nor shade nor arrow";
}

TEST_F(InterfaceTest, TheArrowOfASpotlightStaysOnTheScreen) {
    show(
        R"({ "children": [ { "panel": "card", "at": "fill" }, { "name": "Fuel", "at": "top-right", "size": [100, 50] } ] })");
    auto guided = std::move(screen);
    show(
        R"({ "spotlight": "Fuel", "children": [ { "name": "Arrow", "icon": "pointer_offscreen", "size": [20, 20] } ] })");
    frames(1);
    const ui::Box arrow = widget("Arrow").box;
    // What the arrow shares with the screen equals the arrow itself, so no part of it is cut off.
    // Fuel lies in the upper right corner, which leaves no room above it.
    EXPECT_TRUE(arrow.shared({{}, ui().size()}) == arrow) << "though something lies on every side";
}

}  // namespace interface_test
