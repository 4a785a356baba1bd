#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/base/holds.h"
#include "engine/data/per_value.h"
#include "engine/data/value_type.h"
#include "engine/math/vector.h"

class Clips;
class Engine;
class Mixer;
class SceneObject;

/// What the player can make louder and softer by itself.
NAMED_ENUM(SoundChannel, Effects, Interface, Ambience, Voices, Music);

/// How something is played.
struct SoundSetting {
    SoundChannel channel = SoundChannel::Effects;
    float volume = 1;
    bool loop = false;
    /// Where in the clip it begins, in seconds.
    double start = 0;

    /// The place in the world from which it is heard. With neither this nor `on` it is heard everywhere alike.
    std::optional<Vector3> position;
    /// The object that carries it: it is heard from there.
    Handle<SceneObject> on;
    /// It ends with this one. A loop also ends with the object that carries it; anything else is heard to its end.
    Handle<Owner> owner;
    /// A loop goes on in the next scene.
    bool lasting = false;

    /// Seconds in which it fades in and out. Music fades out by itself when other music begins.
    float fadeIn = 0, fadeOut = 0;
};

/// All that is heard, by the place of the main camera. Without a sound device it goes the same way in silence: what
/// plays, plays for the length of its clip, so rules may wait for it. A sound belongs to the scene whose code plays it,
/// and stands still while that sleeps.
///
///     engine().sound.play("Sound/explosion_far", {.position = place});
///     engine().sound.play("Music/menu", {.channel = SoundChannel::Music, .loop = true, .fadeIn = 2, .fadeOut = 2});
class Sound {
public:
    explicit Sound(Engine& engine);
    ~Sound();
    /// From here on sounds are really heard, if there is a device.
    void openDevice();
    /// Keeps all sounds still while the player is away.
    void setHushed(bool hushed);

    /// Starts a sound and gives its number, 0 when there is no such clip. Clips are named by their path without the
    /// ending; see Clips about those with versions. All calls with a number are harmless when that sound has ended.
    int play(const std::string& clip, const SoundSetting& setting = {});
    void setVolume(int number, float volume, float seconds = 0);
    /// Lets a sound fade out over so many seconds, at least over its own `fadeOut`.
    void stop(int number, float seconds = 0);

    bool playing(int number) const;
    /// The newest sound of this clip that plays; 0 when there is none.
    int find(const std::string& clip) const;
    /// Seconds into its clip.
    double position(int number) const;
    /// How long a clip is, in seconds; 0 when there is none.
    double length(const std::string& clip);
    /// Has a clip at hand, so that it comes without a delay the first time.
    void prepare(const std::string& clip);

    struct Channel {
        /// How loud the player wants it.
        float volume = 1;
        /// Whoever holds this lowers the channel to that share; the lowest one counts. It gets there smoothly. While it
        /// is lowered to 0 its sounds stand still, and then they go on where they were: effects at once, as loud as
        /// before.
        Holds lowered;
        float now = 1;
    };
    Channel& channel(SoundChannel c) { return channels[c]; }
    float volume = 1;

    // For the frame loop and a change of scene.
    void step();
    /// Loops end with their scene; a change of scene ends them all.
    void endScene(std::optional<Home> scene = {});

private:
    struct Playing;
    Playing* get(int number);
    const Playing* get(int number) const;
    void goOn(Playing& sound);
    void moveChannels();
    void tellMixer();

    Engine& engine;
    std::unique_ptr<Mixer> mixer;
    /// Ends before the device, which it needs for decoding.
    std::unique_ptr<Clips> clips;
    PerValue<SoundChannel, Channel> channels;
    /// All that play, by rising numbers.
    std::vector<Playing> sounds;
    int lastNumber = 0;
};
