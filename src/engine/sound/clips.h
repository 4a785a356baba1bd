#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <random>
#include <string>
#include <thread>
#include <unordered_map>
#include <vector>

/// One recording. Its length is known without a sound device; its samples are there some milliseconds after they were
/// first asked for, because they are decoded in the background.
struct Clip {
    /// The name by which it was asked for, perhaps as one of several versions.
    std::string name;
    bool isOneOfSeveral = false;
    /// Its path from the resources folder: "Sound/turret_rail_shot_2.ogg".
    std::string file;
    double seconds = 0;

    struct Frame {
        int16_t left, right;
    };
    std::vector<Frame> frames;
    bool asked = false;
    std::atomic<bool> decoded = false;
};

/// The recordings of the game. One is named by its path without the ending, and several versions of one sound by what
/// they share: "Sound/turret_rail_shot" is any of turret_rail_shot_1, _2, _3 but the one that was chosen last.
class Clips {
public:
    Clips() = default;
    ~Clips();

    /// All versions of a sound; none when there is no such sound.
    const std::vector<std::shared_ptr<Clip>>& versions(const std::string& name) { return known(name).versions; }
    /// One of the versions of a sound; null when there is no such sound.
    std::shared_ptr<Clip> choose(const std::string& name);
    /// A pitch that is a little higher or lower each time, at most by this share.
    float varyPitch(float most);
    /// Begins to decode a clip, unless that has happened.
    void decode(const std::shared_ptr<Clip>& clip);
    /// Frees the samples of the clips that nobody else holds.
    void forgetUnused();

private:
    struct Known {
        std::vector<std::shared_ptr<Clip>> versions;
        /// The one that was chosen last; any of them before the first choice.
        size_t last = 0;
    };
    Known& known(const std::string& name);
    void decodeAll();

    std::unordered_map<std::string, Known> byName;
    /// Not the dice of the game: no rule may change with what is heard. They fall otherwise after each start.
    std::minstd_rand random{std::random_device()()};

    std::thread decoder;
    std::mutex mutex;
    std::condition_variable wakeUp;
    /// By their length: a shot is decoded in no time, and does not wait for the music.
    std::multimap<double, std::shared_ptr<Clip>> waiting;
    bool ending = false;
};
