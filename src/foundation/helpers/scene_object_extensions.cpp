/*
 * Walks the object tree, picks the nearest of a list and makes things flicker. What flickers goes
 * through the coroutine blink(), which switches off and on and then calls onComplete. Hiding an
 * object skips it.
 */
#include "foundation/helpers/scene_object_extensions.h"

std::vector<SceneObject*> SceneObjectExtensions::getAllChildren(const SceneObject& object) {
    std::vector<SceneObject*> all;
    for (SceneObject* child : object.children()) {
        all.push_back(child);
        for (SceneObject* below : getAllChildren(*child)) all.push_back(below);
    }
    return all;
}

SceneObjectExtensions::Closest SceneObjectExtensions::findClosestWithDistance(const std::vector<SceneObject*>& objects,
                                                                              Vector3 target, float searchRange) {
    Closest closest;
    for (SceneObject* object : objects) {
        float away = distance(object->transform.position(), target);
        if (!closest.object || away < closest.distance) closest = {object, away};
    }
    // A range of 0 or less sets no limit. With range 50 and the nearest 60 away the result is null
    // and -1, as for an empty list.
    return searchRange > 0 && closest.distance > searchRange ? Closest{} : closest;
}

// Setter and settings come by value, since the coroutine outlives the call. Count 3 at 0.005 s
// makes six waits, 0.03 s, and ends on true.
static Routine blink(Owner&, std::function<void(bool)> set, SceneObjectExtensions::Flicker flicker) {
    auto wait = [&](float amount) { return flicker.ignoreTimeScale ? seconds(amount).inRealTime() : seconds(amount); };
    if (flicker.startDelay > 0) co_await wait(flicker.startDelay);
    for (int cycle = 0; flicker.count < 0 || cycle < flicker.count; ++cycle)
        for (bool on : {false, true}) {
            co_await wait(flicker.interval);
            set(on);
        }
    if (flicker.onComplete) flicker.onComplete();
}

Routine SceneObjectExtensions::flickerActive(SceneObject& object, bool enabled, Flicker flicker) {
    if (enabled) return blink(object, [&object](bool on) { object.setActive(on); }, std::move(flicker));
    object.setActive(false);
    if (flicker.onComplete) flicker.onComplete();
    return {};
}

Routine SceneObjectExtensions::flickerValue(Owner& owner, bool finalValue, std::function<void(bool)> onValueChanged,
                                            Flicker flicker) {
    // Runs before the caller's own onComplete. A final false follows the last true of blink()
    // without a wait.
    flicker.onComplete = [=, then = std::move(flicker.onComplete)] {
        onValueChanged(finalValue);
        if (then) then();
    };
    return blink(owner, onValueChanged, std::move(flicker));
}
