#pragma once

#include <functional>
#include <map>
#include <sstream>

#include "engine/timelines/cue.h"

NAMED_ENUM(AtEnd, Stop, Stay, Repeat, TurnBack);

/// Plays a cut-scene or a small animation: what happens when stands in its cues, see cue.h. However it ends, whether by
/// itself, skipped or because its object goes, what it activated is again as it was, what it animated is where it would
/// have got to, and `stopped` is raised once. One that stays at its end leaves its last picture, until it is disabled.
class TimelineDirector : public Component {
public:
    std::vector<Cue> cues;
    /// How long it takes, in seconds; 0 is until the end of the last cue.
    float length = 0;
    AtEnd atEnd = AtEnd::Stop;
    /// Begins by itself each time it is enabled.
    bool playAtOnce = false;

    /// Both may change while it plays.
    Timeline timeline = Timeline::Game;
    float speed = 1;
    bool paused = false;

    /// Plays it from the beginning, or backwards from the end when the speed is negative.
    void play(float speed = 1);
    /// Goes to its end at once, without the signals and effects on the way. Harmless when it does not play.
    void skip();
    bool playing() const { return isPlaying; }

    float time() const { return float(now); }
    /// Everything is at once as it is then; what would have happened on the way does not.
    void setTime(float time);
    float duration() const;
    bool hasCameras() const;

    Event<> started, stopped;

    /// Lets signals call an operation by this name. Arguments are words: texts without blanks, numbers. Whoever allows
    /// it stands in the same template and does so by its start, where `tools/content` looks for misspelt ones.
    ///
    ///     director.allow("shake", *this, &BossAnimController::shake);
    template <class T, class Base, class... Args>
    void allow(const std::string& name, T& owner, void (Base::*operation)(Args...)) {
        operations[name] = [owner = Handle<T>(owner), operation](std::istream& words) {
            std::tuple<std::decay_t<Args>...> arguments;
            std::apply([&](auto&... argument) { ((words >> argument), ...); }, arguments);
            if (words.fail() || !(words >> std::ws).eof()) return false;
            if (owner) std::apply([&](auto&... argument) { ((*owner).*operation)(argument...); }, arguments);
            return true;
        };
    }

    void fields(Fields& f) override;
    void onCreate() override;
    void onEnable() override;
    void onFrame(float seconds) override;
    void onDisable() override;

private:
    void switchObjects();
    void animate(float from, bool atOnce);
    bool runMoments(double from, double to);
    void call(const std::string& signal);
    void finish();
    void restore();

    std::map<std::string, std::function<bool(std::istream& words)>> operations;
    /// What was active before the play.
    std::vector<std::pair<Handle<SceneObject>, bool>> before;
    /// The sounds that this play has begun.
    std::vector<int> sounds;
    double now = 0;
    /// Counts the jumps in time, because a signal may make one.
    int jumps = 0;
    bool isPlaying = false;
};
