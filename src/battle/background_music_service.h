#pragma once

#include "engine/scene/component.h"
#include "foundation/scenes/services.h"

struct MissionAudio;
enum class BattleState;

NAMED_ENUM(BattleMusicMode, Ambience, Battle, Intense);

/// The music of a battle: an ambience that always lies below, one piece for when the enemy is near, and one for when he
/// is close. A mission names them or leaves them to chance. They follow the BattleIntensityService until a script takes
/// over. Whoever wants it softer for a while holds the music channel of the engine's sound.
class BackgroundMusicService : public Component, public SceneService<BackgroundMusicService> {
public:
    void playMusic(BattleMusicMode wanted);
    /// The one that the intensity or a script has asked for last.
    BattleMusicMode currentMode() const { return mode; }
    /// Another piece altogether, such as a boss's; from then on the intensity is ignored.
    void playMusic(const std::string& clip);
    /// The music fades away; the ambience stays.
    void stopCurrentMusic();
    /// A script chooses the music, and the intensity of the battle does not.
    bool ignoreIntensity = false;

    /// The piece that plays; empty while there is only the ambience.
    const std::string& currentMusicClip() const { return currentClip; }

    void onStart() override;

private:
    void choose(const MissionAudio& audio);
    void follow(BattleState before, BattleState now);
    void followIntensity(BattleMusicMode mode);
    void play(const std::string& clip);

    std::string ambienceClip, normalClip, intenseClip, currentClip;
    BattleMusicMode mode = BattleMusicMode::Ambience;
    /// The number of the music among the sounds.
    int music = 0;
};
