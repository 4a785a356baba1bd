/*
 * Turns the voices named for a frame into the samples that the device asks for on its own thread.
 * The game thread may even out its list with blendEqual and then hands it to play, which files the
 * voices by number under the mutex. The device calls fill, which takes the same mutex, lets add
 * mix each voice into one float buffer, has limit bring that down to the range of 16 bits and
 * writes it out. What play sets are targets: the audio side glides to them over a block and keeps
 * its own place in each clip.
 */
#include "engine/sound/mixer.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <cmath>
#include <tuple>

#include "engine/base/log.h"

static constexpr int framesPerSecond = 48000, framesAtOnce = 1024;

std::unique_ptr<Mixer> Mixer::open() {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) {
        // The last 0 allows no change of format: SDL converts for the device, so fill can count on
        // pairs of 16-bit samples at this rate.
        if (Mix_OpenAudioDevice(framesPerSecond, AUDIO_S16SYS, 2, framesAtOnce, nullptr, 0) == 0) {
            auto mixer = std::make_unique<Mixer>();
            mixer->hasDevice = true;
            auto fill = [](void* mixer, Uint8* stream, int bytes) {
                static_cast<Mixer*>(mixer)->fill(reinterpret_cast<Clip::Frame*>(stream),
                                                 bytes / int(sizeof(Clip::Frame)));
            };
            Mix_HookMusic(fill, mixer.get());
            return mixer;
        }
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    logWarning(std::string("the game plays without sound: ") + SDL_GetError());
    return nullptr;
}

Mixer::~Mixer() {
    if (!hasDevice) return;
    // The hook goes first, because it holds a bare pointer to this mixer and runs on the device's
    // thread.
    Mix_HookMusic(nullptr, nullptr);
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void Mixer::blendEqual(std::vector<Voice>& voices) {
    constexpr float most = 2;
    auto powerOf = [](const Voice& voice) { return voice.left * voice.left + voice.right * voice.right; };
    std::map<std::tuple<const Clip*, float, int64_t>, Voice*> heard;
    for (Voice& voice : voices) {
        if (voice.loop) continue;
        auto [equal, isFirst] = heard.try_emplace({voice.clip.get(), voice.pitch, voice.moment}, &voice);
        if (isFirst) continue;
        Voice* softer = &voice;
        // The map keeps the louder of the two, so a third equal voice is compared with the loudest
        // so far. The softer one is muted but stays in the list, and play still finds it named.
        if (powerOf(voice) > powerOf(*equal->second)) std::swap(softer, equal->second);
        softer->left = softer->right = 0;
    }
    struct Choir {
        float power = 0, loudest = 0;
    };
    std::map<std::pair<std::string_view, int64_t>, Choir> choirs;
    for (const Voice& voice : voices) {
        Choir& choir = choirs[{voice.clip->name, voice.moment}];
        choir.power += powerOf(voice);
        choir.loudest = std::max(choir.loudest, powerOf(voice));
    }
    for (Voice& voice : voices) {
        const Choir& choir = choirs[{voice.clip->name, voice.moment}];
        // Twenty voices of power 1 add up to 20, which is above 2 * 2 * 1, so each is scaled by 2
        // * sqrt(1 / 20) = 0.447; together they then have power 4, twice the amplitude of one. A
        // choir of silent voices stops here too, before the division by zero.
        if (choir.power <= most * most * choir.loudest) continue;
        const float share = most * std::sqrt(choir.loudest / choir.power);
        voice.left *= share;
        voice.right *= share;
    }
}

void Mixer::play(const std::vector<Voice>& voices) {
    std::lock_guard lock(mutex);
    for (auto& [number, voice] : playing) voice.named = false;
    for (const Voice& voice : voices) {
        Playing& now = playing[voice.number];
        // Only the Voice part is overwritten; position, present loudness and filter state carry on
        // from the last block.
        static_cast<Voice&>(now) = voice;
        now.named = true;
    }
    for (auto next = playing.begin(); next != playing.end();) {
        Playing& voice = next->second;
        if (!voice.named && voice.loop) voice.left = voice.right = 0;
        // A loop leaves only after a block has faded it out, since silent() looks at the present
        // loudness and not at the target. A voice that is over but still named stays, or the next
        // call would add it anew and start it again.
        next = !voice.named && (voice.over || voice.silent()) ? playing.erase(next) : std::next(next);
    }
}

/// What would be too loud for the device is turned down as a whole, within a millisecond, and comes back in a third of
/// a second: nothing crackles.
void Mixer::limit(int frames) {
    constexpr float most = 0.84f * 32767, returnSeconds = 0.33f;
    constexpr int quick = framesPerSecond / 1000;
    float loudest = most;
    for (float sample : sum) loudest = std::max(loudest, std::abs(sample));
    // A peak of twice the limit gives 0.5 at once, while the way back gains at most 1024 / 15840 =
    // 0.065 in a block of 1024 frames. As loudest starts at most, the share never passes 1.
    const float wanted = std::min(most / loudest, share + float(frames) / (returnSeconds * framesPerSecond));
    const int way = wanted < share ? std::min(quick, frames) : frames;
    const float step = (wanted - share) / float(way);
    for (int i = 0; i < frames; ++i) {
        share = i < way ? share + step : wanted;
        for (size_t side : {0, 1}) {
            float& sample = sum[size_t(i) * 2 + side];
            // While the share is still sinking, the first samples can be too loud; the clamp also
            // keeps the conversion in fill within 16 bits.
            sample = std::clamp(sample * share, -most, most);
        }
    }
}

void Mixer::fill(Clip::Frame* out, int frames) {
    std::lock_guard lock(mutex);
    sum.assign(size_t(frames) * 2, 0);
    if (!hushed)
        for (auto& [number, voice] : playing) add(voice, frames);
    limit(frames);
    for (size_t i = 0; i < size_t(frames); ++i) out[i] = {int16_t(sum[2 * i]), int16_t(sum[2 * i + 1])};
}

/// The game is always some frames ahead of the device. A shot is heard whole all the same, because its attack is what
/// makes it: only what comes very late joins in where it should be by now, as loops do.
void Mixer::begin(Playing& voice) {
    constexpr double mostLate = 0.2;
    // With start 0, a shot due at 0.1 begins at frame 0, and one due at 0.3 at frame 14400.
    const bool isWhole = !voice.loop && voice.due - voice.start < mostLate;
    voice.position = (isWhole ? voice.start : voice.due) * framesPerSecond;
    if (!voice.loop) {
        voice.leftNow = voice.left;
        voice.rightNow = voice.right;
    }  // a loop comes in softly, a shot with its full force
}

void Mixer::add(Playing& voice, int frames) {
    // Until the clip is decoded the position stays below 0, so begin later uses the newest due
    // time.
    if (voice.over || !voice.clip->decoded) return;
    const auto& clip = voice.clip->frames;
    if (voice.position < 0) begin(voice);
    // Nothing to mix, so only the position moves on, or stands while the voice waits. An empty
    // clip must not get here, as fmod by 0 is no number; the loop below ends it.
    if (voice.silent() && voice.left == 0 && voice.right == 0 && !clip.empty()) {
        if (voice.waits) return;
        voice.position += frames * voice.pitch;
        if (voice.loop) voice.position = std::fmod(voice.position, double(clip.size()));
        else voice.over = voice.position >= double(clip.size());
        return;
    }
    float left = voice.leftNow, right = voice.rightNow;
    float leftStep = (voice.left - left) / float(frames), rightStep = (voice.right - right) / float(frames);
    for (int i = 0; i < frames; ++i, voice.position += voice.pitch, left += leftStep, right += rightStep) {
        auto at = size_t(voice.position);
        if (at >= clip.size()) {
            if (!voice.loop || clip.empty()) {
                voice.over = true;
                return;
            }
            // Subtracting the length keeps the fraction, so the loop does not jump at its seam.
            voice.position -= double(clip.size());
            at = size_t(voice.position);
        }
        const Clip::Frame &a = clip[at], &b = clip[at + 1 < clip.size() ? at + 1 : 0];
        float part = float(voice.position - double(at));
        // At position 10.25 the sample is three quarters of frame 10 and one quarter of frame 11.
        // The filter then goes the share bright of the way there: all of it at 1, half at 0.5,
        // which swallows quick changes.
        voice.leftHeard += voice.bright * (a.left + part * float(b.left - a.left) - voice.leftHeard);
        voice.rightHeard += voice.bright * (a.right + part * float(b.right - a.right) - voice.rightHeard);
        sum[size_t(i) * 2] += left * voice.leftHeard;
        sum[size_t(i) * 2 + 1] += right * voice.rightHeard;
    }
    // Set exactly, because the summed steps may miss 0 by a rounding error and silent() would
    // never hold.
    voice.leftNow = voice.left;
    voice.rightNow = voice.right;
}
