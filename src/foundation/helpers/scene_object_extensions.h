#pragma once

#include <algorithm>
#include <optional>

#include "engine/scene/scene_object.h"

/// Ways to find scene objects, and to let them flicker.
/// Nothing in the game uses it at present.
namespace SceneObjectExtensions {

/// What belongs to an object, wherever it sits around it: on the object, below it, on its active parents, on its root.
/// So a collider, an effect or a part finds its ship. Null for no object.
template <class T> T* findComponent(SceneObject* object, bool includeInactive = false) {
    if (!object) return nullptr;
    if (T* own = object->get<T>()) return own;
    if (T* below = object->getInChildren<T>(includeInactive ? Which::All : Which::Active)) return below;
    if (T* above = object->getInParents<T>()) return above;
    return object->root().get<T>();
}
template <class T> T* findComponent(const Component& part, bool includeInactive = false) {
    return findComponent<T>(&part.object(), includeInactive);
}

/// All objects below this one, depth first.
std::vector<SceneObject*> getAllChildren(const SceneObject& object);

/// The nearest to a point, and how far it is; of equal ones the first. With a search range, nothing beyond it.
struct Closest {
    SceneObject* object = nullptr;
    float distance = -1;
};
Closest findClosestWithDistance(const std::vector<SceneObject*>& objects, Vector3 target, float searchRange = -1);
inline SceneObject* findClosest(const std::vector<SceneObject*>& objects, Vector3 target, float searchRange = -1) {
    return findClosestWithDistance(objects, target, searchRange).object;
}
/// The same for components, by the places of their objects.
template <class T> T* findClosest(const std::vector<T*>& parts, Vector3 target, float searchRange = -1) {
    std::vector<SceneObject*> objects;
    for (T* part : parts) objects.push_back(&part->object());
    SceneObject* closest = findClosest(objects, target, searchRange);
    return closest ? parts[size_t(std::ranges::find(objects, closest) - objects.begin())] : nullptr;
}

/// How something flickers: off and on so many times, each for the interval; without an end below 0.
struct Flicker {
    int count = 3;
    float interval = 0.005f, startDelay = 0;
    bool ignoreTimeScale = false;
    std::function<void()> onComplete = {};
};
/// Shows an object after it has flickered, or hides it at once. It belongs to the object, and so ends with it.
Routine flickerActive(SceneObject& object, bool enabled, Flicker flicker = {});
/// Reports off and on, and at the end the final value.
Routine flickerValue(Owner& owner, bool finalValue, std::function<void(bool)> onValueChanged,
                     Flicker flicker = {.interval = 0.01f});

}  // namespace SceneObjectExtensions
