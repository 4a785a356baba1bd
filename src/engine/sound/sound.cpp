#include "engine/sound/sound.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/data/enum_values.h"
#include "engine/engine.h"
#include "engine/sound/clips.h"
#include "engine/sound/mixer.h"

/// More at once would be mud. The softest give way.
static constexpr size_t mostVoices = 48;
/// Units within which a sound has its full volume.
static constexpr float fullWithin = 100;
/// How much duller, and not only softer, a sound gets farther away.
static constexpr float dullness = 0.7f;
/// Seconds over which a sound fades at least, and music.
static constexpr float softest = 0.03f, softestMusic = 1;
/// While somebody speaks, music and effects have this share of their volume.
static constexpr float underVoices = 0.45f;
/// How fast a channel gets softer and louder, in shares a second. It gets louder slowly, so that it does not breathe
/// between two lines.
static constexpr float sinks = 2, rises = 0.8f;
/// Seconds below which a voice says no words: somebody presses the key of his radio.
static constexpr double shortestWord = 0.5;

struct Sound::Playing {
    int number;
    std::shared_ptr<Clip> clip;
    SoundSetting setting;
    Home home;
    double position;
    float pitch = 1;
    /// The volume on its way to that of the setting, and its change in a second.
    float volume = 0, volumeStep = 0;
    int64_t moment = 0;
    bool ending = false, over = false;
    /// While its scene sleeps, or its channel is lowered to nothing: afterwards it goes on where it was. What fades out
    /// does so all the same.
    bool standsStill = false;
};

Sound::Sound(Engine& e) : engine(e), clips(std::make_unique<Clips>()) {}
Sound::~Sound() = default;

void Sound::openDevice() { mixer = Mixer::open(); }

void Sound::setHushed(bool hushed) {
    if (mixer) mixer->hushed = hushed;
}

int Sound::play(const std::string& name, const SoundSetting& setting) {
    std::shared_ptr<Clip> clip = clips->choose(name);
    if (!clip) return 0;
    if (mixer) clips->decode(clip);
    const Home home = setting.on ? setting.on->home() : Home::current();
    if (setting.channel == SoundChannel::Music)
        for (Playing& sound : sounds)
            if (sound.setting.channel == SoundChannel::Music && !sound.home.asleep()) stop(sound.number);
    if (setting.channel == SoundChannel::Music && setting.loop)
        for (Playing& sound : sounds) {
            if (sound.clip != clip || sound.over || sound.home.asleep()) continue;
            // Two screens with the same music are one piece: it goes on where it is.
            sound.setting = setting;
            sound.home = home;
            sound.ending = false;
            setVolume(sound.number, setting.volume, std::max(setting.fadeIn, softestMusic));
            return sound.number;
        }
    int number = ++lastNumber;
    Playing& sound = sounds.emplace_back(Playing{number, clip, setting, home, setting.start});
    // What is heard often enough to have versions never sounds quite the same, nor do two motors of one kind. Guns vary
    // by a half-tone, people by less.
    const bool isShot = !setting.loop && setting.channel == SoundChannel::Effects;
    if (clip->isOneOfSeveral || (setting.loop && setting.on)) sound.pitch = clips->varyPitch(isShot ? 0.06f : 0.03f);
    constexpr double momentsASecond = 20;
    if (!setting.loop) sound.moment = int64_t(engine.clock.realSeconds * momentsASecond) + 1;
    setVolume(number, setting.volume, setting.fadeIn);
    return number;
}

void Sound::setVolume(int number, float volume, float seconds) {
    Playing* found = get(number);
    if (!found || found->ending) return;
    Playing& sound = *found;
    sound.setting.volume = volume;
    if (seconds <= 0) sound.volume = volume;
    else sound.volumeStep = std::abs(volume - sound.volume) / seconds;
}

void Sound::stop(int number, float seconds) {
    Playing* found = get(number);
    if (!found) return;
    const float least = found->setting.channel == SoundChannel::Music ? softestMusic : softest;
    setVolume(number, 0, std::max({seconds, found->setting.fadeOut, least}));
    found->ending = true;
}

const Sound::Playing* Sound::get(int number) const {
    auto found = std::ranges::lower_bound(sounds, number, {}, &Playing::number);
    return found == sounds.end() || found->number != number ? nullptr : &*found;
}
Sound::Playing* Sound::get(int number) { return const_cast<Playing*>(std::as_const(*this).get(number)); }

bool Sound::playing(int number) const { return get(number) && !get(number)->ending; }

int Sound::find(const std::string& clip) const {
    for (auto sound = sounds.rbegin(); sound != sounds.rend(); ++sound)
        if (sound->clip->name == clip && !sound->ending) return sound->number;
    return 0;
}

double Sound::position(int number) const { return get(number) ? get(number)->position : 0; }

double Sound::length(const std::string& name) {
    double longest = 0;
    for (auto& clip : clips->versions(name)) longest = std::max(longest, clip->seconds);
    return longest;
}

void Sound::prepare(const std::string& name) {
    if (!mixer) return;
    for (auto& clip : clips->versions(name)) clips->decode(clip);
}

void Sound::endScene(std::optional<Home> scene) {
    for (Playing& sound : sounds) {
        if (scene && !(sound.home == *scene)) continue;
        if (sound.home.asleep() || sound.standsStill) sound.over = true;
        else if (sound.setting.loop && !sound.setting.lasting) stop(sound.number);
    }
    clips->forgetUnused();
}

void Sound::step() {
    for (Playing& sound : sounds) {
        const bool isMuted = channel(sound.setting.channel).lowered.lowest(1) == 0;
        sound.standsStill = sound.home.asleep() || (isMuted && !sound.ending);
        if (!sound.standsStill) goOn(sound);
    }
    moveChannels();
    if (mixer) tellMixer();
    std::erase_if(sounds, [](const Playing& sound) { return sound.over; });
}

void Sound::goOn(Playing& sound) {
    auto& [channel, volume, loop, start, position, on, owner, lasting, fadeIn, fadeOut] = sound.setting;
    constexpr float seconds = float(Clock::frameSeconds);
    sound.position += seconds * sound.pitch;
    if (loop) sound.position = std::fmod(sound.position, sound.clip->seconds);
    else sound.over |= sound.position >= sound.clip->seconds;

    bool carried = on && on->active();
    if (carried) position = on->transform.position();
    bool lostOwner = owner.number() && !(owner && owner->mayWork()), lostCarrier = loop && on.number() && !carried;
    if (!sound.ending && (lostOwner || lostCarrier)) stop(sound.number);

    sound.volume = moveTowards(sound.volume, volume, sound.volumeStep * seconds);
    if (sound.ending && sound.volume == 0) sound.over = true;
}

void Sound::moveChannels() {
    bool speaking = std::ranges::any_of(sounds, [](const Playing& sound) {
        return sound.setting.channel == SoundChannel::Voices && sound.clip->seconds > shortestWord &&
               !sound.home.asleep();
    });
    for (SoundChannel c : valuesOf<SoundChannel>()) {
        bool underneath = c == SoundChannel::Effects || c == SoundChannel::Music;
        float share = channel(c).lowered.lowest(1) * (speaking && underneath ? underVoices : 1);
        float& now = channel(c).now;
        const float aSecond = share < now ? sinks : rises;
        // Else nobody would hear the first shots after a pause, however short it is. Music comes back softly.
        const bool isAtOnce = c == SoundChannel::Effects && std::min(now, share) == 0;
        now = isAtOnce ? share : moveTowards(now, share, aSecond * float(Clock::frameSeconds));
    }
}

void Sound::tellMixer() {
    Pose ear = engine.cameras.view().eye;
    std::vector<Mixer::Voice> voices;
    for (Playing& sound : sounds) {
        const SoundSetting& setting = sound.setting;
        const Channel& own = channel(setting.channel);
        float loudness = sound.standsStill ? 0 : volume * own.volume * own.now * sound.volume, aside = 0, bright = 1;
        if (setting.position) {
            Vector3 way = inverse(ear.rotation) * (*setting.position - ear.position);
            const float near = fullWithin / std::max(fullWithin, glm::length(way));
            loudness *= near;
            bright = std::pow(near, dullness);
            aside = 0.8f * normalized(way).x;
        }
        // A sound is equally strong wherever it is, and 1 on both sides in the middle.
        float turn = (1 + aside) * 0.785398f, both = 1.414214f * loudness;
        voices.push_back({sound.number, sound.clip, setting.loop, sound.pitch, both * std::cos(turn),
                          both * std::sin(turn), bright, setting.start, sound.position, sound.standsStill,
                          sound.moment});
    }
    Mixer::blendEqual(voices);
    if (voices.size() > mostVoices) {
        auto loudness = [](const Mixer::Voice& voice) { return voice.left + voice.right; };
        std::ranges::nth_element(voices, voices.begin() + mostVoices, std::greater(), loudness);
        for (size_t i = mostVoices; i < voices.size(); ++i) voices[i].left = voices[i].right = 0;
    }
    mixer->play(voices);
}
