/*
 * Checks that a scene with another opened over it freezes and later goes on as if nothing had come
 * between. One play of a battle runs without a break and gives a printed state for each of 240
 * frames; further plays are interrupted after 1, 100 or 101 frames and must give the same list.
 * The second test holds a scene asleep directly: an event still reaches its component, but a
 * routine that waits for the event goes on after waking.
 */
#include "engine/cameras/virtual_camera.h"
#include "engine/effects/effect.h"
#include "engine/effects/picture.h"
#include "engine/interface/interface.h"
#include "engine/interface/kit.h"
#include "engine/interface/screen.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "engine/time/tween.h"
#include "tests/engine/recorder.h"

struct SleepSign {
    int shown = 0;
    void fields(Fields& f) { f("shown", shown); }
};

/// A small battle in which everything that the engine runs is under way.
struct SleepStory : Component {
    void onStart() override {
        // This needs the engine's interface and the "Sign" template, so play sets up both before
        // the scene opens.
        screen.show(*engine().interface);
        rock = scene().create("rock", {.position = {5, 0, 0}, .rotation = fromAngles({0, 30, 0})});
        rock->add<SphereCollider>();
        rock->add<RigidBody>().setVelocity({1, 0, 2});
        rock->get<RigidBody>()->setAngularVelocity({0, 20, 0});
        // The rock starts 2 units from the middle of this trigger of radius 3, so the two overlap
        // from the beginning.
        SceneObject& zone = scene().create("zone", {.position = {5, 0, 2}});
        SphereCollider& around = zone.add<SphereCollider>();
        around.isTrigger = true;
        around.radius = 3;
        inZone = zone.add<Recorder>();

        blast = engine().effects.play("test_sparks", {.position = {0, 5, 0}});
        hum = engine().sound.play("Sound/ship_frigate_loop", {.loop = true});
        call = engine().sound.play("Music/menu", {.channel = SoundChannel::Music});
        rising.start(*this, 0.f, 1.f, {.seconds = 3}, [this](float now) { height = now; });
        telling = tell();
    }
    Routine tell() {
        // The scope lives in the routine's own frame, so the beat ends when the routine does.
        Scope chapter;
        every(chapter, 0.1, [this] { ++beats; });
        for (;; ++screen.model.shown) {
            co_await seconds(0.25);
            co_await seconds(0.25).inRealTime();
            co_await nextFrame();
            co_await physicsStep();
            co_await endOfFrame();
        }
    }

    std::string now() {
        // Numbers are printed with the stream's default of six significant digits, so two states
        // count as equal when they agree to that many.
        std::ostringstream now;
        auto write = [&](auto... values) { ((now << values << ' '), ...); };
        Pose place = rock->transform.pose();
        write(screen.model.shown, beats, height, place.position.x, place.position.z, place.rotation.y);
        write(rock->get<RigidBody>()->velocity().z, std::ranges::count(Recorder::calls, 'y'), Recorder::calls.size());
        write(clock().gameSeconds, clock().realSeconds, clock().gameFrame, engine().effects.age(blast));
        write(engine().effects.particleCount(blast), engine().sound.position(hum), engine().sound.position(call));
        return now.str();
    }

    ui::ScreenOf<SleepSign> screen{"Sign"};
    Handle<SceneObject> rock;
    Handle<Recorder> inZone;
    Tween rising;
    Routine telling;
    int blast = 0, hum = 0, call = 0, beats = 0;
    float height = 0;
};
static const RegisterComponent<SleepStory> registeredStory;

/// The state after each of its frames. Another scene may be opened over it, after so many of them.
static std::vector<std::string> play(int framesBeforeSleep) {
    // The log is static and outlives an engine; entries left from an earlier play would change the
    // length that the state prints.
    Recorder::take();
    Engine game;
    game.effects.watched = true;
    game.interface = std::make_unique<ui::Interface>(game);
    game.interface->kit().templates.add("Sign", R"({"children": [{"name": "Light", "size": [40, 20]}]})");
    game.templates.add("battle", R"({"children": {
        "story": {"components": {"SleepStory": {}}},
        "camera": {"position": [0, 50, 0], "components": {"VirtualCamera": {}}}}})");
    game.templates.add("hangar", "{}");
    game.scenes.change("battle");
    game.runFrames(1);
    Scene& battle = game.scene();
    SleepStory& story = *battle.first<SleepStory>();
    // The story is the owner, so the hold must lapse while its scene sleeps and count again
    // afterwards.
    game.input.keyboardOff.hold(story);
    auto isSensed = [&] {
        fx::Picture picture;
        game.effects.draw(picture);
        // A flag is true when its thing is missing, so a battle that is awake gives five times
        // false.
        return std::tuple(picture.sprites.empty(), game.interface->find("Light") == nullptr,
                          game.physics.overlap(story.rock->transform.position(), 1).empty(),
                          game.cameras.live() == nullptr, !game.input.keyboardOff.held());
    };

    const std::tuple all(false, false, false, false, false), nothing(true, true, true, true, true);
    std::vector<std::string> states;
    for (int frame = 1; frame <= 240; ++frame) {
        game.runFrames(1);
        states.push_back(story.now());
        EXPECT_EQ(isSensed(), all);
        // Frames count from 1, so with 0 the battle is never interrupted.
        if (frame != framesBeforeSleep) continue;
        Handle<Scene> hangar = game.scenes.addOver("hangar");
        game.runFrames(100);
        // Even the real time that the story reads stands still during these 100 frames.
        EXPECT_EQ(story.now(), states.back());
        EXPECT_EQ(isSensed(), nothing);
        EXPECT_EQ(&game.scene(), hangar.get());
        game.scenes.remove(*hangar);
    }
    EXPECT_EQ(&game.scene(), &battle);
    return states;
}

TEST(Sleep, ASceneGoesOnExactlyWhereItWas) {
    fx::AddedEffects added(R"({"test_sparks": {"lasting": true, "particles": [{"rate": 60, "life": 1, "speed": 5}]}})");
    const std::vector<std::string> awake = play(0);
    // Two neighbouring states must differ, or the comparison below would also pass for a battle in
    // which nothing moves.
    EXPECT_NE(awake[100], awake[101]);
    for (int frames : {1, 100, 101}) EXPECT_EQ(play(frames), awake) << frames;
}

struct SleepGuard : Component {
    int heard = 0, wentOn = 0;
    void hear() { ++heard; }
    Routine wait(Event<>* door) {
        for (;; ++wentOn) co_await *door;
    }
};

TEST(Sleep, EventsReachSleepersAndTheirRoutinesGoOnAfterwards) {
    Engine game;
    Event<> door;
    Scope dream;
    SleepGuard& guard = game.scene().create("guard").add<SleepGuard>();
    door.subscribe(guard, &SleepGuard::hear);
    guard.wait(&door);
    game.scene().sleep.hold(dream);
    game.runFrames(1);
    door.raise();
    game.runFrames(1);
    EXPECT_EQ(guard.heard, 1);
    // The raise is not lost on the routine: it stays put while asleep and takes one turn in the
    // first frame after waking.
    EXPECT_EQ(guard.wentOn, 0);
    dream.end();
    game.runFrames(1);
    EXPECT_EQ(guard.wentOn, 1);
}
