/*
 * Plays one clip for its object through the engine's sound and remembers only the number of the
 * latest play, by which it is later stopped, queried and made louder or softer.
 */
#include "engine/sound/sound_player.h"

#include "engine/engine.h"

static const RegisterComponent<SoundPlayer> registered;

void SoundPlayer::fields(Fields& f) {
    f("clip", clip);
    f("channel", channel);
    f("volume", volume);
    f("loop", loop);
    f("playsOnEnable", playsOnEnable);
    f("inWorld", inWorld);
}

void SoundPlayer::play() {
    if (loop && playing()) return;
    SoundSetting setting{.channel = channel, .volume = volume, .loop = loop};
    if (channel == SoundChannel::Music) setting.fadeIn = 1;
    if (inWorld) setting.on = object();
    // A shot played again sounds over the earlier one, which stop and a new volume then no longer
    // reach.
    played = engine().sound.play(clip, setting);
    volumeNow = volume;
}

void SoundPlayer::stop(float seconds) { engine().sound.stop(played, seconds); }
bool SoundPlayer::playing() const { return engine().sound.playing(played); }
double SoundPlayer::length() const { return engine().sound.length(clip); }

void SoundPlayer::onCreate() {
    if (!clip.empty()) engine().sound.prepare(clip);
}

void SoundPlayer::onEnable() {
    if (playsOnEnable && !clip.empty()) play();
}

void SoundPlayer::onFrame(float) {
    // The new volume is noted in the same call, so an unchanged one costs only a comparison.
    if (volume != volumeNow) engine().sound.setVolume(played, volumeNow = volume);
}

void SoundPlayer::onDisable() {
    if (loop) stop();
}
