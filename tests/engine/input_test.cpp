/*
 * Raw events are put into game.input as a device would send them, frames are run, and the answers
 * a game gets are checked. Events wait until a frame takes them in, so add() has no effect before
 * the next runFrames() or advance(). pressed(), released(), wheel() and the spread and twist of
 * two fingers tell what happened in that frame, while held() lasts as long as the key is down.
 */
#include "engine/input/input.h"

#include "tests/engine/recorder.h"

struct InputTest : EngineTest {
    using Kind = InputEvent::Kind;
    Input& input = game.input;

    void key(Kind kind, const std::string& name) { input.add({.kind = kind, .key = name}); }
    void finger(Kind kind, int64_t device, Vector2 pixel) {
        input.add({.kind = kind, .finger = device, .pixel = pixel});
    }
    // The first two words bring a space with them, hence the one at the end of "pressed held ".
    std::string state(const std::string& name) const {
        return std::string(input.pressed(name) ? "pressed " : "") + (input.held(name) ? "held " : "") +
               (input.released(name) ? "released" : "");
    }
};

TEST_F(InputTest, KeysAreToldFrameByFrame) {
    key(Kind::KeyDown, "w");
    game.runFrames(1);
    EXPECT_EQ(state("w"), "pressed held ");
    key(Kind::KeyDown, "w");  // the keyboard repeats it
    game.runFrames(1);
    EXPECT_EQ(state("w"), "held ");
    key(Kind::KeyUp, "w");
    game.runFrames(1);
    EXPECT_EQ(state("w"), "released");
    key(Kind::KeyDown, "w");
    key(Kind::KeyUp, "w");
    game.runFrames(1);
    EXPECT_EQ(state("w"), "pressed released") << "nothing between two frames is lost";
    game.runFrames(1);
    EXPECT_EQ(state("w"), "");
    EXPECT_THROW(input.pressed("spcae"), std::invalid_argument);
}

TEST_F(InputTest, ClicksStayWhereTheyWereMade) {
    auto move = [&](Vector2 pixel) { input.add({.kind = Kind::PointerMove, .pixel = pixel}); };
    move({100, 100});
    key(Kind::KeyDown, "right button");
    key(Kind::KeyUp, "right button");
    // This move follows a complete click, so it waits for the next frame; otherwise the right
    // click would seem to be made at (700, 500).
    move({700, 500});
    key(Kind::KeyDown, "left button");
    game.runFrames(1);
    EXPECT_EQ(state("right button"), "pressed released");
    EXPECT_EQ(input.pointer(), Vector2(100, 100));
    game.runFrames(1);
    EXPECT_EQ(state("left button"), "pressed held ");
    EXPECT_EQ(input.pointer(), Vector2(700, 500));
}

TEST_F(InputTest, HoldsHideTheHandsFromTheGame) {
    Scope cutScene;
    key(Kind::KeyDown, "escape");
    key(Kind::KeyDown, "left button");
    input.add({.kind = Kind::Wheel, .way = {0, 1}});
    input.keyboardOff.hold(cutScene);
    game.runFrames(1);
    EXPECT_EQ(state("escape"), "");
    EXPECT_TRUE(input.pressed("escape", Input::Always));
    EXPECT_EQ(state("left button"), "pressed held ");
    EXPECT_EQ(input.wheel(), Vector2(0, 1));
    // Works at once, without another frame: the click and the wheel that were already taken in are
    // hidden as well.
    input.mouseOff.hold(cutScene);
    EXPECT_EQ(state("left button"), "");
    EXPECT_EQ(input.wheel(), Vector2());
}

TEST_F(InputTest, WhatTheInterfaceUsesIsNotForTheGame) {
    input.interfaceAt = [](Vector2 pixel) { return pixel.x > 1000; };
    // True means that the event is used up. That holds for enter and for the wheel at x 1100, but
    // not for w.
    input.first = [&](const InputEvent& e) { return e.key == "enter" || e.pixel.x > 1000; };
    key(Kind::KeyDown, "enter");
    key(Kind::KeyDown, "w");
    input.add({.kind = Kind::Wheel, .pixel = {1100, 0}, .way = {0, 1}});
    finger(Kind::FingerDown, 3, {1100, 500});
    game.runFrames(1);
    EXPECT_EQ(state("enter"), "");
    EXPECT_EQ(state("w"), "pressed held ");
    EXPECT_EQ(input.wheel(), Vector2());
    finger(Kind::FingerMove, 3, {900, 500});
    game.runFrames(1);
    // Where a finger began is remembered: it went down at 1100 and now is at 900, so the two
    // answers differ.
    EXPECT_TRUE(input.fingers.all()[0].startedOverInterface);
    EXPECT_FALSE(input.fingers.all()[0].overInterface);
}

/// The same gesture on a small and on a large screen, at any rate of pictures.
TEST_F(InputTest, GesturesAreTheSameOnEveryScreen) {
    struct Case {
        std::vector<Vector2> way;  // parts of the screen's height, one for each 1/30 s
        std::string gesture;
    };
    // On a height of 720 units, 0.01 is 7.2 and still a tap, and 0.4 in three samples is a swipe.
    // 0.04 is 28.8, too much for the one and too little for the other. The last finger rests for
    // 20/30 s, too long for a tap.
    for (Case c : {Case{{{0.5f, 0.5f}, {0.51f, 0.5f}}, "tap"},
                   {{{0.5f, 0.5f}, {0.7f, 0.5f}, {0.9f, 0.5f}}, "swipe"},
                   {{{0.5f, 0.5f}, {0.54f, 0.5f}}, ""},
                   {std::vector<Vector2>(20, {0.5f, 0.5f}), ""}})
        for (float high : {600.f, 2160.f})
            for (int pictures : {30, 144}) {
                game.cameras.size = {high * 16 / 9, high};
                std::string gesture;
                float moved = 0, together = 0;
                // Declared after the variables the handlers refer to, so in each round the
                // subscriptions end before those do.
                Scope owner;
                input.fingers.tapped.subscribe(owner, [&](const Finger&) { gesture += "tap"; });
                input.fingers.swiped.subscribe(owner, [&](const Finger&) { gesture += "swipe"; });
                input.fingers.touching.subscribe(owner, [&](const Finger& f) {
                    moved += f.moved.x;
                    together = f.movedSinceDown.x;
                });
                auto wait = [&](double seconds) {
                    // The 1e-9 keeps a rounding error from adding a picture. 1/30 s takes 1 step
                    // at 30 pictures a second and 5 at 144.
                    for (double t = 0; t < seconds - 1e-9; t += 1.0 / pictures) game.advance(1.0 / pictures);
                };
                for (size_t i = 0; i < c.way.size(); ++i) {
                    finger(i ? Kind::FingerMove : Kind::FingerDown, 1, c.way[i] * high);
                    wait(1 / 30.0);
                }
                finger(Kind::FingerUp, 1, c.way.back() * high);
                wait(0.1);
                EXPECT_EQ(gesture, c.gesture) << high << " pixels, " << pictures << " pictures a second";
                // Ways are told in units of 1/720 of the height, so 0.4 gives 288 on 600 pixels as
                // on 2160.
                EXPECT_NEAR(moved, (c.way.back().x - c.way[0].x) * 720, 0.01f);
                EXPECT_NEAR(together, moved, 0.01f);
                EXPECT_TRUE(input.fingers.all().empty());
            }
}

TEST_F(InputTest, TwoFingersSpreadAndTurn) {
    finger(Kind::FingerDown, 7, {500, 300});
    finger(Kind::FingerDown, 9, {600, 300});
    game.runFrames(1);
    EXPECT_EQ(input.fingers.spread(), 1);
    // Finger 9 goes from 100 to the right of finger 7 to 200 below it: twice the distance and a
    // quarter turn. Both values compare with the frame before, so an idle frame gives 1 and 0
    // again.
    finger(Kind::FingerMove, 9, {500, 500});
    game.runFrames(1);
    EXPECT_FLOAT_EQ(input.fingers.spread(), 2);
    EXPECT_NEAR(input.fingers.twist(), 90, 0.01f) << "clockwise";
    game.runFrames(1);
    EXPECT_EQ(input.fingers.spread(), 1);
    EXPECT_EQ(input.fingers.twist(), 0);
}

TEST_F(InputTest, TheMouseCountsAsAFinger) {
    for (bool counts : {true, false}) {
        input.mouseIsFinger = counts;
        std::vector<float> way;
        Scope owner;
        input.fingers.touching.subscribe(owner, [&](const Finger& finger) { way.push_back(finger.position.x); });
        for (float x : {100.f, 110.f, 120.f}) {
            input.add({.kind = Kind::PointerMove, .pixel = {x, 50}});
            if (x == 110) key(Kind::KeyDown, "left button");
            game.runFrames(1);
        }
        key(Kind::KeyUp, "left button");
        game.runFrames(2);
        // At 100 no button is down, so nothing is told. The press comes at 110, and the frame of
        // the release tells 120 once more; the frame after that adds nothing.
        EXPECT_EQ(way, counts ? (std::vector<float>{110, 120, 120}) : std::vector<float>{});
    }
}
