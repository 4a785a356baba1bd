/*
 * Moves a clock over a list of cues. Each frame advances the clock, sets the animated values for
 * the new time, runs the moments passed on the way and then switches objects on or off. `play`,
 * `setTime` and `skip` jump instead and run no moments. `jumps` goes up with such a change and at
 * the end of a play, so that a loop over due cues notices when a signal has moved or ended the
 * timeline. `before` keeps the earlier state of switched objects until `restore`.
 */
#include "engine/timelines/timeline_director.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/engine.h"
#include "engine/timelines/animated_field.h"

static const RegisterComponent<TimelineDirector> registered;

void TimelineDirector::fields(Fields& f) {
    f("cues", cues);
    f("length", length);
    f("atEnd", atEnd);
    f("playAtOnce", playAtOnce);
    f("timeline", timeline);
    f("speed", speed);
}

static void check(const Cue::Keys& keys, size_t values) {
    for (size_t i = 0; i < keys.size(); ++i)
        if (keys[i].size() != 1 + values || (i && keys[i][0] < keys[i - 1][0]))
            throw std::runtime_error("a key is a time, not before that of the last one, and " + std::to_string(values) +
                                     " values");
}

/// Whatever is wrong with its cues is said now, and not in the middle of a battle.
void TimelineDirector::onCreate() {
    // The cues are taken out meanwhile, so that a throw leaves the director with none instead of
    // unchecked ones.
    std::vector<Cue> checked = std::exchange(cues, {});
    for (const Cue& cue : checked) {
        for (const Cue::Keys* keys : {&cue.position, &cue.rotation, &cue.scale}) check(*keys, 3);
        if (cue.field.empty()) continue;
        const size_t count = cue.values.empty() ? 0 : cue.values[0].size() - 1;
        check(cue.values, count);
        if (!cue.animate || !AnimatedField(*cue.animate, cue.field, count))
            throw std::runtime_error("there is no " + cue.field + " to animate with " + std::to_string(count) +
                                     " values");
    }
    cues = std::move(checked);
}

void TimelineDirector::onEnable() {
    if (playAtOnce) play(speed);
}

float TimelineDirector::duration() const {
    float end = length;
    if (!length)
        for (const Cue& cue : cues) end = std::max(end, cue.end());
    return end;
}

bool TimelineDirector::hasCameras() const {
    return std::ranges::any_of(cues, [](const Cue& cue) { return bool(cue.camera); });
}

// The old speed decides where `skip` lands, so the new one is set after it; `setTime` switches
// objects only once `isPlaying` is true. `restore` undoes what an earlier play left with
// `AtEnd::Stay`.
void TimelineDirector::play(float atSpeed) {
    skip();
    restore();
    speed = atSpeed;
    isPlaying = true;
    setTime(speed < 0 ? duration() : 0);
    started.raise();
}

void TimelineDirector::setTime(float time) {
    ++jumps;
    const double from = std::exchange(now, std::clamp(time, 0.f, duration()));
    animate(from, true);
    if (isPlaying) switchObjects();
}

void TimelineDirector::onFrame(float seconds) {
    if (!isPlaying || paused) return;
    const double way = speed * (timeline == Timeline::Real ? Clock::frameSeconds : seconds);
    // Otherwise a speed of 0 at time 0 would pass for a backward run that has reached its start.
    if (way == 0) return;
    const double end = duration(), from = now, to = from + way;
    const bool ends = way > 0 ? to >= end - Clock::rounding : to <= Clock::rounding;
    now = std::clamp(to, 0.0, end);
    animate(from, false);
    // Moments run forwards only. The window leaves out its end, so the last frame opens it to
    // infinity; else a cue at 5 in a timeline of 5 seconds would not run.
    if (way > 0 && !runMoments(from, ends ? INFINITY : now)) return;
    if (ends && (atEnd == AtEnd::Stop || atEnd == AtEnd::Stay || end == 0)) return finish();
    if (ends && atEnd == AtEnd::TurnBack) speed = -speed;
    if (ends && atEnd == AtEnd::Repeat) {
        // The excess carries over: with an end of 10, a step to 10.2 goes on at 0.2, and one to
        // -0.2 at 9.8.
        now = way > 0 ? to - end : to + end;
        if (way > 0 && !runMoments(0, now)) return;
    }
    switchObjects();
}

void TimelineDirector::skip() {
    if (!isPlaying) return;
    const double from = std::exchange(now, speed < 0 ? 0 : duration());
    animate(from, true);
    constexpr float fadeOut = 0.3f;
    for (int sound : sounds) engine().sound.stop(sound, fadeOut);
    finish();
}

void TimelineDirector::onDisable() {
    if (scene().unloading()) {
        isPlaying = false;
        return;
    }
    skip();
    // `skip` does nothing after a play that has ended with `AtEnd::Stay`, so its objects are given
    // back here.
    restore();
}

void TimelineDirector::finish() {
    isPlaying = false;
    ++jumps;
    // Comes before the camera settings are taken back, because `switchObjects` may set them again.
    if (atEnd == AtEnd::Stay) switchObjects();
    else restore();
    engine().cameras.blendSeconds.set(*this, false);
    engine().cameras.realTime.set(*this, false);
    sounds.clear();
    stopped.raise();
}

void TimelineDirector::restore() {
    for (auto& [object, active] : std::exchange(before, {}))
        if (object && object->alive()) object->setActive(active);
}

/// Activates what its cues want now, and remembers how it was before the first time.
void TimelineDirector::switchObjects() {
    Cameras& cameras = engine().cameras;
    cameras.realTime.set(*this, timeline == Timeline::Real && hasCameras());
    // Cues may share an object, which is on if one of them wants it: with 2 to 6 and 5 to 9, it
    // stays on at 7.
    std::vector<std::pair<Handle<SceneObject>, bool>> wanted;
    for (const Cue& cue : cues) {
        const double reached = now + Clock::rounding;
        const bool on = cue.at <= reached && (reached < cue.until || !cue.until);
        for (const Handle<SceneObject>& object : {cue.activate, cue.camera}) {
            if (!object) continue;
            auto known = std::ranges::find(wanted, object, &decltype(wanted)::value_type::first);
            if (known == wanted.end()) wanted.emplace_back(object, on);
            else known->second |= on;
        }
        // The blend has to be known before the loop below activates the camera.
        if (cue.camera && on && !cue.camera->activeSelf()) cameras.blendSeconds.set(*this, true, cue.blend);
    }
    for (auto& [object, active] : wanted) {
        if (std::ranges::find(before, object, &decltype(before)::value_type::first) == before.end())
            before.emplace_back(object, object->activeSelf());
        if (object && object->activeSelf() != active) object->setActive(active);
    }
}

/// Two keys of one time are a jump.
static bool jumpsBetween(const Cue::Keys& keys, float from, float to) {
    // The start is left out and the end counts, so two keys at 4 jump in the frame from 3.9 to 4
    // and not again in the next.
    auto same = [&](auto& a, auto& b) {
        return a[0] == b[0] && a[0] > std::min(from, to) && a[0] <= std::max(from, to);
    };
    return std::ranges::adjacent_find(keys, same) != keys.end();
}

/// Sets all animated values. `atOnce`: nothing is drawn on the way there. Keys are floats, so these times are, too:
/// otherwise a frame that falls on a key might come just before it.
void TimelineDirector::animate(float from, bool atOnce) {
    const float to = time();
    for (const Cue& cue : cues) {
        if (!cue.animate) continue;
        auto values = [&](const Cue::Keys& keys) {
            // Before its first key a cue leaves the object alone. `from` counts too, so going back
            // from 3.1 to 2.9 over a first key at 3 still sets that key's values.
            bool begun = !keys.empty() && std::max(from, to) >= keys[0][0];
            return begun ? valuesAt(keys, to, cue.curve) : std::vector<float>{};
        };
        Transform& transform = cue.animate->transform;
        if (auto v = values(cue.position); !v.empty()) transform.setLocalPosition({v[0], v[1], v[2]});
        if (auto v = values(cue.rotation); !v.empty()) transform.setLocalRotation(fromAngles({v[0], v[1], v[2]}));
        if (auto v = values(cue.scale); !v.empty()) transform.setLocalScale({v[0], v[1], v[2]});
        if (auto v = values(cue.values); !v.empty())
            if (AnimatedField field(*cue.animate, cue.field, v.size()); field) field.set(v);
        if (atOnce || jumpsBetween(cue.position, from, to) || jumpsBetween(cue.rotation, from, to))
            transform.jumpTo(transform.position(), transform.rotation());
    }
}

/// What happens in one moment. False when that has changed the course of time.
bool TimelineDirector::runMoments(double from, double to) {
    std::multimap<float, const Cue*> due;
    // Both limits are shifted alike, so that the windows of successive frames meet without a gap
    // or an overlap.
    for (const Cue& cue : cues)
        if (cue.at >= from - Clock::rounding && cue.at < to - Clock::rounding) due.emplace(cue.at, &cue);
    const int before = jumps;
    for (auto& [at, cue] : due) {
        guarded([&] { return title() + ", " + cue->effect + cue->sound + cue->signal; },
                [&] {
                    if (!cue->effect.empty()) engine().effects.play(cue->effect, {.on = cue->on, .timeline = timeline});
                    if (!cue->sound.empty())
                        sounds.push_back(engine().sound.play(cue->sound, {.volume = cue->volume, .on = cue->on}));
                    if (!cue->signal.empty()) call(cue->signal);
                });
        // The remaining cues are dropped, since the stretch of time they were due in no longer
        // holds.
        if (jumps != before || !running()) return false;
    }
    return true;
}

// The first word finds the operation, which reads the rest of the stream itself and returns false
// when words are missing, wrong or left over.
void TimelineDirector::call(const std::string& signal) {
    std::istringstream words(signal);
    std::string name;
    words >> std::boolalpha >> name;
    auto operation = operations.find(name);
    if (operation == operations.end()) throw std::runtime_error("nobody allows " + name);
    if (!operation->second(words)) throw std::runtime_error("has other arguments");
}
