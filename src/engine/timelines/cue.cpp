/*
 * Lists a cue's fields for data, finds its end and reads its keys. A key is a row of numbers, the
 * time first and the values after it, and rows are sorted by time. `valuesAt` blends the two keys
 * around a moment, along a curve if there is one, else by a cubic with slopes from `slopeAt`.
 */
#include "engine/timelines/cue.h"

#include <algorithm>
#include <cmath>

void Cue::fields(Fields& f) {
    f("at", at);
    f("until", until);
    f("activate", activate);
    f("camera", camera);
    f("blend", blend);
    f("animate", animate);
    f("position", position);
    f("rotation", rotation);
    f("scale", scale);
    f("field", field);
    f("values", values);
    f("curve", curve);
    f("effect", effect);
    f("sound", sound);
    f("on", on);
    f("volume", volume);
    f("signal", signal);
}

float Cue::end() const {
    float end = std::max(at, until);
    // The last key stands for the whole list, which relies on that order.
    for (const Keys* keys : {&position, &rotation, &scale, &values})
        if (!keys->empty()) end = std::max(end, keys->back()[0]);
    return end;
}

/// How fast a value passes a key: not at all where it turns round, begins, ends or jumps, and never so fast that it
/// would swing over.
static float slopeAt(const Cue::Keys& keys, size_t i, size_t value) {
    if (i == 0 || i + 1 == keys.size()) return 0;
    auto slope = [&](size_t from) {
        float seconds = keys[from + 1][0] - keys[from][0];
        return seconds > 0 ? (keys[from + 1][value] - keys[from][value]) / seconds : 0;
    };
    float before = slope(i - 1), after = slope(i);
    // The harmonic mean stays near the flatter side: slopes of 1 and 3 give 1.5. Opposite signs or
    // a flat side give 0, which also avoids dividing by zero.
    return before * after > 0 ? 2 * before * after / (before + after) : 0;
}

std::vector<float> valuesAt(const Cue::Keys& keys, float time, const std::optional<Curve>& curve) {
    // Finds the first key later than `time`, so of two keys at one time the second holds from then
    // on, and `seconds` below is above 0. There must be at least one key.
    auto next = std::ranges::upper_bound(keys, time, {}, [](auto& key) { return key[0]; });
    if (next == keys.begin()) return {keys[0].begin() + 1, keys[0].end()};
    if (next == keys.end()) return {keys.back().begin() + 1, keys.back().end()};

    const size_t i = size_t(next - keys.begin()) - 1;
    const float seconds = keys[i + 1][0] - keys[i][0], part = (time - keys[i][0]) / seconds;
    std::vector<float> values;
    for (size_t v = 1; v < keys[i].size(); ++v) {
        const float from = keys[i][v], to = keys[i + 1][v];
        if (curve) {
            values.push_back(std::lerp(from, to, along(*curve, part)));
        } else {  // a cubic through both keys with the slopes there
            // Slopes are per second but `part` runs from 0 to 1, hence the factor. From 0 to 10
            // with flat ends, a part of 0.25 gives 1.5625.
            const float back = 1 - part, out = slopeAt(keys, i, v) * seconds, in = slopeAt(keys, i + 1, v) * seconds;
            values.push_back(back * back * ((1 + 2 * part) * from + part * out) +
                             part * part * ((3 - 2 * part) * to - back * in));
        }
    }
    return values;
}
