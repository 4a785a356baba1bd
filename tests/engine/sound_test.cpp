/*
 * Checks sound on two levels, without an audio device. The SoundTest cases drive a whole engine
 * frame by frame, 60 frames to the second, and ask for the positions of sounds, which advance with
 * the frames that are run. The Mixer cases do without the engine: they hand over a list of voices,
 * let the mixer fill a buffer and look at single samples, from clips built of simple numbers so
 * that the result can be worked out. The two tests of blending compare the volumes of the voices
 * and need no samples.
 */
#include "engine/sound/clips.h"
#include "engine/sound/mixer.h"
#include "engine/sound/sound_player.h"
#include "recorder.h"

struct SoundTest : EngineTest {
    Sound& sound = game.sound;
    SoundTest() { game.templates.add("next", "{}"); }
    /// In seconds, to the frame.
    double timeOf(int number) {
        // The wait gives up after 20 seconds, so a sound that never ends fails the comparison
        // instead of hanging the test.
        double start = game.clock.realSeconds;
        while (sound.playing(number) && game.clock.realSeconds < start + 20) game.runFrames(1);
        return game.clock.realSeconds - start;
    }
};

TEST_F(SoundTest, PlaysForItsLengthWithoutADevice) {
    EXPECT_NEAR(sound.length("Sound/ui_launch"), 1.997, 0.001);
    int number = sound.play("Sound/ui_launch", {.channel = SoundChannel::Interface});
    EXPECT_EQ(sound.find("Sound/ui_launch"), number);
    game.clock.normalScale = 0;  // also while the battle stands still
    EXPECT_NEAR(timeOf(number), sound.length("Sound/ui_launch"), 0.02);
    EXPECT_EQ(sound.find("Sound/ui_launch"), 0);
    // Starting at 1.5 of 1.997 s leaves 0.497 s, about 30 frames.
    EXPECT_NEAR(timeOf(sound.play("Sound/ui_launch", {.start = 1.5})), sound.length("Sound/ui_launch") - 1.5, 0.02);

    EXPECT_EQ(sound.play("Sound/no_such_thing"), 0);
    EXPECT_EQ(sound.length("Sound/no_such_thing"), 0);
    sound.stop(0);
    sound.setVolume(number, 1);
}

TEST_F(SoundTest, MusicFadesIntoOtherMusic) {
    SoundSetting setting{.channel = SoundChannel::Music, .loop = true, .fadeIn = 1, .fadeOut = 2};
    int calm = sound.play("Music/Normal/lanterns_120bpm", setting);
    game.runFrames(300);
    EXPECT_NEAR(sound.position(calm), 5, 0.01);
    int intense = sound.play("Music/Intense/lanterns_120bpm", setting);
    // A fading piece no longer counts as playing, yet its position runs on: 5 s when the other
    // begins, 6 s after 60 frames, and 0 once its fade of 2 s, which is 120 frames, is over.
    EXPECT_FALSE(sound.playing(calm));
    game.runFrames(60);
    EXPECT_NEAR(sound.position(intense), 1, 0.01);
    EXPECT_NEAR(sound.position(calm), 6, 0.01) << "it still fades";
    game.runFrames(61);
    EXPECT_EQ(sound.position(calm), 0);
    EXPECT_TRUE(sound.playing(intense));
}

TEST_F(SoundTest, TwoScenesWithTheSameMusicAreOnePiece) {
    for (const char* scene : {"menu", "levels"})
        game.templates.add(scene, R"({ "components": { "SoundPlayer": {
            "clip": "Music/menu", "channel": "Music", "loop": true, "inWorld": false } } })");
    game.scenes.change("menu");
    game.runFrames(180);
    const int theme = sound.find("Music/menu");
    game.scenes.change("levels");
    game.runFrames(60);
    // The same number means that the piece was handed on and not started again: 3 s in the menu
    // and 1 s here make 4.
    EXPECT_EQ(sound.find("Music/menu"), theme);
    EXPECT_NEAR(sound.position(theme), 4, 0.1);
    game.scenes.change("next");
    game.runFrames(30);
    EXPECT_GT(sound.position(theme), 0) << "it fades";
    game.runFrames(60);
    EXPECT_EQ(sound.position(theme), 0);
}

TEST_F(SoundTest, EndsWithItsOwnerObjectOrScene) {
    struct Case {
        const char* name;
        bool loop, lasting;
        std::function<void(SceneObject&)> end;
        bool playsOn;
    };
    auto destroy = [](SceneObject& object) { object.destroy(); };
    auto deactivate = [](SceneObject& object) { object.setActive(false); };
    auto change = [](SceneObject& object) { object.scene().scenes.change("next"); };
    for (const Case& c : {Case{"loop, destroyed", true, false, destroy, false},
                          {"loop, inactive", true, false, deactivate, false},
                          {"loop, change of scene", true, false, change, false},
                          {"shot, destroyed", false, false, destroy, true},
                          {"shot, change of scene", false, false, change, true}}) {
        // The object is created inactive so that clip and loop are set before the player wakes up.
        SceneObject& object = game.scene().create("ship", {.active = false});
        auto& player = object.add<SoundPlayer>();
        player.clip = c.loop ? "Sound/ship_frigate_loop" : "Sound/ui_launch";
        player.loop = c.loop;
        object.setActive(true);
        game.runFrames(30);
        int number = sound.find(player.clip);
        EXPECT_TRUE(player.playing()) << c.name;
        c.end(object);
        game.runFrames(4);
        EXPECT_EQ(sound.playing(number), c.playsOn) << c.name;
        // A shot has played about 34 frames of its 1.997 s by now. Left alone, it would still be
        // there for find to return in the next case with the same clip.
        sound.stop(number);
    }
    int theme = sound.play("Music/menu", {.channel = SoundChannel::Music, .loop = true, .lasting = true});
    Scope screen;
    // The owner is a scope outside the scene, so the change leaves this sound alone and the end of
    // the scope stops it.
    int siren = sound.play("Sound/ui_launch", {.owner = screen});
    game.scenes.change("next");
    game.runFrames(4);
    EXPECT_TRUE(sound.playing(theme));
    EXPECT_TRUE(sound.playing(siren));
    screen.end();
    game.runFrames(4);
    EXPECT_FALSE(sound.playing(siren));
}

TEST_F(SoundTest, VersionsOfASoundTakeTurns) {
    Clips clips;
    ASSERT_EQ(clips.versions("Sound/turret_gatling_shot").size(), 4u);
    std::map<std::string, int> counts;
    std::string last;
    for (int i = 0; i < 100; ++i) {
        std::string now = clips.choose("Sound/turret_gatling_shot")->file;
        EXPECT_NE(now, last);
        ++counts[last = now];
    }
    EXPECT_EQ(counts.size(), 4u);
    std::set<std::string> first;
    // A fresh Clips shows its very first choice. If four versions are equally likely, the chance
    // that 100 draws miss one of them is around one in 10^12.
    for (int i = 0; i < 100; ++i) first.insert(Clips().choose("Sound/turret_gatling_shot")->file);
    EXPECT_EQ(first.size(), 4u) << "whichever it is, each start of the game may begin with it";
}

TEST_F(SoundTest, AChannelIsLoweredSmoothly) {
    Sound::Channel& music = sound.channel(SoundChannel::Music);
    sound.play("Voices/PlayerShip/MissileLaunch_05", {.channel = SoundChannel::Voices});
    game.runFrames(3);
    EXPECT_EQ(music.now, 1) << "only the key of a radio";
    int line = sound.play("Voices/PlayerShip/MissileLaunch_01", {.channel = SoundChannel::Voices});
    game.runFrames(3);
    // The volume is down by 0.1 after three frames, so the channel glides to 0.45 instead of
    // jumping, and then rests exactly there.
    EXPECT_NEAR(music.now, 0.9f, 0.01f);
    game.runFrames(40);
    EXPECT_EQ(music.now, 0.45f) << "while somebody speaks";
    sound.stop(line);
    game.runFrames(60);
    EXPECT_EQ(music.now, 1);
    Scope dialogue;
    music.lowered.hold(dialogue, 0.1f);
    game.runFrames(60);
    EXPECT_FLOAT_EQ(music.now, 0.1f);
}

TEST_F(SoundTest, AChannelLoweredToNothingStandsStill) {
    const int blast = sound.play("Sound/nuke_explosion"),
              click = sound.play("Sound/ui_launch", {.channel = SoundChannel::Interface});
    game.runFrames(60);
    Scope pause;
    sound.channel(SoundChannel::Effects).lowered.hold(pause);
    game.runFrames(600);
    EXPECT_FALSE(sound.playing(click));
    // Ten seconds have passed, but the position is still that of the moment when the channel was
    // lowered. The click, in another channel, has run out meanwhile.
    EXPECT_NEAR(sound.position(blast), 1, 0.02);
    pause.end();
    game.runFrames(60);
    EXPECT_NEAR(sound.position(blast), 2, 0.02);
    sound.channel(SoundChannel::Effects).lowered.hold(pause);
    game.runFrames(10);
    pause.end();
    game.runFrames(1);
    EXPECT_EQ(sound.channel(SoundChannel::Effects).now, 1) << "at once as loud as before";
    // This hold belongs to the top object of the old scene and goes with it. The blast must not be
    // heard again when the channel opens.
    sound.channel(SoundChannel::Effects).lowered.hold(game.scene().top());
    game.runFrames(1);
    game.scenes.change("next");
    game.runFrames(2);
    EXPECT_FALSE(sound.playing(blast)) << "nothing of a paused battle is heard in the menu";
}

/// What the device gets, from a clip whose samples are all 1000.
TEST(Mixer, RaisesLoopsSoftlyAndPlaysShotsToTheirEnd) {
    auto clip = std::make_shared<Clip>();
    clip->frames.assign(600, {1000, 1000});
    clip->decoded = true;
    Mixer mixer;
    std::vector<Clip::Frame> heard(400);
    auto next = [&](std::vector<Mixer::Voice> voices) {
        // A loop that is missing from the new list fades out, while a shot plays to its end
        // without being named again.
        mixer.play(voices);
        mixer.fill(heard.data(), int(heard.size()));
    };
    Mixer::Voice shot{.number = 1, .clip = clip, .left = 0.5f}, loop{.number = 2, .clip = clip, .loop = true};
    next({shot});
    EXPECT_EQ(heard[0].left, 500) << "at once with its full force";
    EXPECT_EQ(heard[0].right, 1000);
    next({});
    // The clip has 600 samples and the first buffer took 400 of them, so 200 are left.
    EXPECT_EQ(heard[199].right, 1000) << "nobody stopped it";
    EXPECT_EQ(heard[200].right, 0);
    next({loop});
    EXPECT_EQ(heard[0].left, 0);
    // A loop rises from zero over one buffer of 400 samples, so it has reached half of its 1000 at
    // 200. Leaving the list takes it down in the same way.
    EXPECT_NEAR(heard[200].left, 500, 5);
    next({loop});
    EXPECT_EQ(heard[399].left, 1000) << "past its end";
    next({});
    EXPECT_NEAR(heard[200].left, 500, 5);
    next({});
    EXPECT_EQ(heard[0].left, 0);
}

/// Each sample of the clip says where it stands, in hundredths of a second.
TEST(Mixer, PlaysAShotWholeUnlessItIsVeryLate) {
    auto clip = std::make_shared<Clip>();
    // At 48000 samples a second, 480 make a hundredth, so sample 24000 holds 50.
    for (int i = 0; i < 48000; ++i) clip->frames.push_back({int16_t(i / 480), int16_t(i / 480)});
    clip->decoded = true;
    struct Case {
        const char* name;
        bool loop;
        double start, due;
        int heard;
    };
    // A shot that is 0.05 s late still plays from its start, while one that is 0.5 s late jumps to
    // where it should be, at 50. A loop goes straight to its due place, even to one that lies
    // before its start: due at 0.1 gives 10, not 50.
    for (const Case& c : {Case{"shot", false, 0, 0.05, 0}, Case{"shot from its middle", false, 0.5, 0.55, 50},
                          Case{"late shot", false, 0, 0.5, 50}, Case{"loop", true, 0, 0.05, 5},
                          Case{"loop, again", true, 0.5, 0.1, 10}}) {
        Mixer mixer;
        std::vector<Clip::Frame> heard(480);
        mixer.play({{.number = 1, .clip = clip, .loop = c.loop, .start = c.start, .due = c.due}});
        mixer.fill(heard.data(), int(heard.size()));
        // A loop is still rising during its first buffer, so the last sample is the one to read.
        EXPECT_NEAR(heard.back().left, c.heard, 1) << c.name;
    }
}

TEST(Mixer, WhatIsFarAwayLosesItsTreble) {
    auto hiss = std::make_shared<Clip>(), hum = std::make_shared<Clip>();
    for (int i = 0; i < 1000; ++i) {
        // A change of sign with each sample is the highest tone that the sample rate can carry;
        // the hum does not change at all.
        const auto sample = int16_t(i % 2 ? 1000 : -1000);
        hiss->frames.push_back({sample, sample});
        hum->frames.push_back({1000, 1000});
    }
    hiss->decoded = hum->decoded = true;
    auto heard = [](std::shared_ptr<Clip> clip, float bright) {
        Mixer mixer;
        std::vector<Clip::Frame> out(500);
        mixer.play({{.number = 1, .clip = clip, .bright = bright}});
        mixer.fill(out.data(), int(out.size()));
        return std::abs(out.back().left);
    };
    EXPECT_EQ(heard(hiss, 1), 1000);
    EXPECT_LT(heard(hiss, 0.4f), 300);
    EXPECT_NEAR(heard(hum, 0.4f), 1000, 1);
}

TEST(Mixer, WhatIsTooLoudIsTurnedDownAsAWhole) {
    auto blast = std::make_shared<Clip>(), hum = std::make_shared<Clip>();
    blast->frames.assign(4800, {30000, -30000});
    hum->frames.assign(48000, {1000, 1000});
    blast->decoded = hum->decoded = true;
    Mixer mixer;
    std::vector<Clip::Frame> heard(24000);
    mixer.play({{.number = 1, .clip = blast}, {.number = 2, .clip = blast}, {.number = 3, .clip = hum}});
    mixer.fill(heard.data(), 1000);
    // The left side adds up to 2 * 30000 + 1000 = 61000 and is turned down to 27524. The right
    // side, -59000, gets the same factor of about 0.45, which keeps the balance between them.
    EXPECT_NEAR(heard[999].left, 27524, 2) << "1.5 dB below the most that there is";
    EXPECT_NEAR(heard[999].right, -27524 * 59 / 61, 2);
    mixer.fill(heard.data(), 3800);
    mixer.fill(heard.data(), int(heard.size()));
    // The blasts ended after 1000 + 3800 samples. The hum comes back gradually: about 1000 * 0.45
    // at first, and its full 1000 by the end of this half second.
    EXPECT_LT(heard[0].left, 600) << "as it was beside the blast";
    EXPECT_NEAR(heard.back().left, 1000, 1);
}

TEST(Mixer, ManyEqualVoicesAreNoRoar) {
    const auto motor = std::make_shared<Clip>(), siren = std::make_shared<Clip>();
    motor->name = "motor";
    siren->name = "siren";
    for (int motors : {1, 4, 25}) {
        std::vector<Mixer::Voice> voices;
        for (int i = 0; i < motors; ++i)
            voices.push_back({.clip = motor, .pitch = 1 + 0.001f * float(i), .left = 0.5f, .right = 0.5f});
        voices.push_back({.clip = motor, .left = 0.3f, .moment = 1});
        voices.push_back({.clip = siren, .left = 0.3f});
        Mixer::blendEqual(voices);
        // One or four motors stay as they are. With 25, each goes to 0.4 of its volume, which is
        // sqrt(4 / 25), so together they carry the power of four.
        EXPECT_NEAR(voices[0].left, motors <= 4 ? 0.5f : 0.2f, 1e-5f) << motors;
        EXPECT_EQ(voices[size_t(motors)].left, 0.3f);
        EXPECT_EQ(voices[size_t(motors) + 1].left, 0.3f);
    }
}

TEST(Mixer, EqualRecordingsAreHeardOnce) {
    const auto crate = std::make_shared<Clip>();
    // Shots with the same clip, pitch and moment count as one recording: the loudest, 0.6, stays,
    // and the others go to 0 but keep their place in the list. Another moment, another pitch or a
    // loop is left alone.
    std::vector<Mixer::Voice> voices{{.clip = crate, .left = 0.4f, .moment = 7},
                                     {.clip = crate, .left = 0.6f, .moment = 7},
                                     {.clip = crate, .left = 0.5f, .moment = 7},
                                     {.clip = crate, .left = 0.3f, .moment = 8},
                                     {.clip = crate, .pitch = 1.02f, .left = 0.2f, .moment = 7},
                                     {.clip = crate, .loop = true, .left = 0.4f},
                                     {.clip = crate, .loop = true, .left = 0.1f}};
    Mixer::blendEqual(voices);
    std::vector<float> heard;
    for (const Mixer::Voice& voice : voices) heard.push_back(voice.left);
    EXPECT_EQ(heard, (std::vector{0.f, 0.6f, 0.f, 0.3f, 0.2f, 0.4f, 0.1f}));
}
