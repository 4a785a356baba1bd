#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "engine/sound/clips.h"

/// The sound device. It is told every frame what is to be heard and how loudly, and gets there without a click.
class Mixer {
public:
    /// Null when there is no device.
    static std::unique_ptr<Mixer> open();
    Mixer() = default;
    ~Mixer();

    struct Voice {
        int number = 0;
        std::shared_ptr<const Clip> clip;
        bool loop = false;
        float pitch = 1, left = 1, right = 1;
        /// Below 1 its treble is lost on the way.
        float bright = 1;
        /// Where in the clip it begins, and where it should be by now, in seconds.
        double start = 0, due = 0;
        /// Once it is silent it goes no further, until this is over.
        bool waits = false;
        /// When a shot has begun, in twentieths of a second; the same for all loops.
        int64_t moment = 0;
    };
    /// Twenty motors of one kind are no roar, and twenty missiles that leave together no thunder: such voices get at
    /// most twice as loud together as the loudest of them. Of shots that are equal in clip, pitch and moment only the
    /// loudest is heard: sample upon sample, three would be one blow. Loops are hardly ever in step.
    static void blendEqual(std::vector<Voice>& voices);
    /// A voice that is no longer named runs to its end, if it has one.
    void play(const std::vector<Voice>& voices);
    /// All voices stand still, and nothing is heard.
    std::atomic<bool> hushed = false;
    /// For the device, on a thread of its own: the next piece of what is heard.
    void fill(Clip::Frame* out, int frames);

private:
    struct Playing : Voice {
        /// In frames of the clip; below 0 before it has begun.
        double position = -1;
        float leftNow = 0, rightNow = 0;
        /// The last sample as it was heard, before its loudness.
        float leftHeard = 0, rightHeard = 0;
        bool named = true, over = false;

        bool silent() const { return leftNow == 0 && rightNow == 0; }
    };
    void begin(Playing& voice);
    void add(Playing& voice, int frames);
    void limit(int frames);

    std::mutex mutex;
    std::map<int, Playing> playing;
    std::vector<float> sum;
    /// Below 1 while all together would be too loud for the device.
    float share = 1;
    bool hasDevice = false;
};
