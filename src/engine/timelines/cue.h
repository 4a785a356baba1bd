#pragma once

#include <string>
#include <vector>

#include "engine/scene/component.h"
#include "engine/time/tween.h"

/// One thing that happens on a timeline. Of the words with which one begins, each cue has one:
///
///     { "activate": "stage/wreck", "at": 2, "until": 6 }
///     { "camera": "close", "at": 3, "until": 8, "blend": 1.5 }
///     { "animate": "stage/boss", "position": [[0, 0, 0, -80], [4, 0, 0, 0]], "rotation": [[2, 0, 90, 0]] }
///     { "animate": "close", "field": "VirtualCamera.degreesHigh", "values": [[3, 50], [8, 20]] }
///     { "effect": "ship_death_3", "on": "stage/boss", "at": 7 }
///     { "sound": "Sound/ship_lift", "at": 7.5 }
///     { "signal": "showSubtitle e1m1_before_3", "at": 4 }
///
/// Objects are named by their path from the one with the TimelineDirector. A key is a time, followed by the values
/// then; between keys things start and stop gently and pass the middle ones without a halt. Two keys of one time are a
/// jump.
struct Cue {
    using Keys = std::vector<std::vector<float>>;

    /// When it begins, in seconds from the start of the timeline.
    float at = 0;
    /// When it ends, in seconds from the start; 0 is the end of the timeline.
    float until = 0;

    /// This object is active from `at` to `until` only.
    Handle<SceneObject> activate;
    /// The player looks through this camera from `at` to `until`; its object is active then.
    Handle<SceneObject> camera;
    /// How many seconds it takes to get to that camera.
    float blend = 0;

    /// This object is moved, turned and scaled relative to its parent. Angles are pitch, yaw and roll in degrees.
    Handle<SceneObject> animate;
    Keys position, rotation, scale;
    /// Or a number or vector of one of its components gets these `values`: "VirtualCamera.degreesHigh".
    std::string field;
    Keys values;
    /// The curve of all ways from key to key, instead of the gentle course.
    std::optional<Curve> curve;

    /// Played once, at the object `on`. Without one, a sound is heard everywhere.
    std::string effect, sound;
    Handle<SceneObject> on;
    float volume = 1;

    /// An operation that the director's owner allows, and its arguments.
    std::string signal;

    void fields(Fields& f);
    float end() const;
};

/// The values at a time; before the first key and after the last one, theirs.
std::vector<float> valuesAt(const Cue::Keys& keys, float time, const std::optional<Curve>& curve);
