/*
 * Chooses the ambience and two pieces of music for a battle, and changes between the pieces as the
 * battle goes on. `onStart` picks the clips, starts the ambience and subscribes to state and
 * intensity; both lead through `playMusic` to `play`. `currentClip` and `music` describe the
 * running piece and must change together. Once `ignoreIntensity` is set, changes of intensity no
 * longer reach the music. The tempo in a clip's name serves to match the pieces and to align them
 * when they change.
 */
#include "battle/background_music_service.h"

#include "battle/battle_intensity_service.h"
#include "battle/battle_state_service.h"
#include "battle/mission_config_service.h"
#include "engine/base/log.h"
#include "engine/files/resources.h"
#include "engine/math/random.h"
#include "foundation/scenes/game_session.h"

static const RegisterComponent<BackgroundMusicService> registered;

static constexpr float ambienceVolume = 0.4f, fadeSeconds = 5;

static void tell(const std::string& what) { logInfo("(♫) BackgroundMusicService " + what); }

/// "Music/Normal/lanterns_120bpm" has 120. 0 when the name does not say.
static int tempoOf(const std::string& clip) {
    size_t end = clip.find("bpm");
    // The check for 0 keeps `end - 1` below from wrapping around.
    if (end == std::string::npos || end == 0) return 0;
    // Steps back over the digits to the character before them. If there is none, `npos + 1` wraps
    // to 0, the start of the name; if there are no digits, `atoi` meets a letter and gives 0.
    size_t first = clip.find_last_not_of("0123456789", end - 1) + 1;
    return std::atoi(clip.c_str() + first);
}

/// A clip that keeps step with the tempo, if there is any; where there is a choice, not the one of the battle before.
static std::string randomClip(const std::string& folder, int tempo = 0) {
    std::vector<std::string> all = resources::names(folder, ".ogg"), inStep;
    std::ranges::copy_if(all, std::back_inserter(inStep), [&](const std::string& clip) {
        // Half and double tempo count as in step: for 120, clips with 60, 120 and 240 qualify.
        int own = tempoOf(clip);
        return tempo > 0 && (own == tempo || own == 2 * tempo || 2 * own == tempo);
    });
    if (all.empty()) return {};
    // When no clip is in step, or no tempo was asked for, the whole folder is open to choice.
    return folder + "/" + Random::another(inStep.empty() ? all : inStep, GameSession::instance()->lastClips[folder]);
}

void BackgroundMusicService::choose(const MissionAudio& audio) {
    auto clipOf = [&](const std::string& named, const std::string& folder, const char* what, int tempo) {
        if (!resources::find(named + ".ogg").empty()) return named;
        if (!named.empty()) tell(std::string("WARNING - no ") + what + " audio found at " + named);
        // With chance ruled out, the name goes back as it is, even if no file was found.
        if (!audio.useRandomMusic) return named;
        const std::string clip = randomClip(folder, tempo);
        tell("loadRandomClip - loaded " + clip + ", path: " + folder);
        return clip;
    };
    ambienceClip = clipOf(audio.ambiencePath, "Music/Ambience", "ambience", 0);
    normalClip = clipOf(audio.battleMusicPath, "Music/Normal", "bgm", 0);
    // Must come after `normalClip` is settled, whose tempo it has to match.
    intenseClip = clipOf(audio.intenseMusicPath, "Music/Intense", "bgm intense", tempoOf(normalClip));
}

static BattleMusicMode modeFor(BattleIntensity intensity) {
    return intensity == BattleIntensity::High       ? BattleMusicMode::Intense
           : intensity == BattleIntensity::Moderate ? BattleMusicMode::Battle
                                                    : BattleMusicMode::Ambience;
}

void BackgroundMusicService::onStart() {
    // A mission without audio settings leaves all three clips to chance.
    choose(require<MissionConfigService>().missionConfig.audio.value_or(MissionAudio{.useRandomMusic = true}));
    Sound& sound = engine().sound;
    tell("PLAYING " + ambienceClip);
    sound.play(
        ambienceClip,
        {.channel = SoundChannel::Ambience, .volume = ambienceVolume, .loop = true, .owner = *this, .fadeIn = 1});
    sound.prepare(normalClip);
    sound.prepare(intenseClip);
    // Before the hooks of scripts, who may want silence.
    require<BattleStateService>().onBattleStateChanged.subscribe(*this, &BackgroundMusicService::follow);
    require<BattleIntensityService>().onIntensityChanged.subscribe(
        *this, [this](BattleIntensity, BattleIntensity now) { followIntensity(modeFor(now)); });
}

void BackgroundMusicService::follow(BattleState, BattleState now) {
    // States other than these two and `DidStart` leave the music as it is.
    if (now == BattleState::Idle || now == BattleState::DidEnd) stopCurrentMusic();
    if (now != BattleState::DidStart) return;
    // If a script has set `ignoreIntensity` by now, the battle opens with the normal piece however
    // near the enemy is.
    playMusic(ignoreIntensity ? BattleMusicMode::Battle : modeFor(require<BattleIntensityService>().intensity()));
}

/// The results have music of their own.
void BackgroundMusicService::followIntensity(BattleMusicMode mode) {
    if (!ignoreIntensity && !require<BattleStateService>().gameDidEnd()) playMusic(mode);
}

void BackgroundMusicService::playMusic(BattleMusicMode wanted) {
    mode = wanted;
    if (mode == BattleMusicMode::Ambience) stopCurrentMusic();
    else play(mode == BattleMusicMode::Intense ? intenseClip : normalClip);
}

void BackgroundMusicService::playMusic(const std::string& clip) {
    // `mode` stays untouched, so `currentMode` goes on giving the mode asked for last.
    ignoreIntensity = true;
    play(clip);
}

/// While one piece fades into another of the same tempo, their drums keep step: the new one begins on a beat.
void BackgroundMusicService::play(const std::string& clip) {
    // Asking again for the running piece does not restart it.
    if (clip.empty() || clip == currentClip) return;
    const int tempo = tempoOf(clip);
    const bool keepsStep = tempo > 0 && tempo == tempoOf(currentClip);
    // At 120 beats a minute a beat lasts 0.5 seconds: if the old piece is at 10.3, the new one
    // starts at 0.3. This needs the old `music` and `currentClip`, so it comes before both are
    // replaced. Pieces at 60 and 120 start from 0.
    const double intoBeat = keepsStep ? std::fmod(engine().sound.position(music), 60.0 / tempo) : 0;
    currentClip = clip;
    tell("PLAYING " + clip);
    music = engine().sound.play(clip, {.channel = SoundChannel::Music,
                                       .loop = true,
                                       .start = intoBeat,
                                       .owner = *this,
                                       .fadeIn = fadeSeconds,
                                       .fadeOut = fadeSeconds});
}

void BackgroundMusicService::stopCurrentMusic() {
    if (currentClip.empty()) return;
    tell("STOPPING " + currentClip);
    engine().sound.stop(music);
    // Without this, `play` would take the same clip for still running and refuse to start it
    // again.
    currentClip.clear();
}
