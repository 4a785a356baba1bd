#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/owner.h"
#include "engine/scene/component_type.h"
#include "engine/scene/transform.h"

class Component;
class Scene;

/// Whether a look-up also finds what is inactive.
enum class Which { Active, All };

/// A node of the scene tree: a place, children in order, and the components that make it something.
/// Work that belongs to the object itself goes on while it is inactive; that of its components does not.
class SceneObject : public Owner {
public:
    explicit SceneObject(std::string name = "");
    ~SceneObject() override;

    std::string name, tag;
    /// Decides what its colliders touch; set it before the object is active.
    int layer = 0;
    Transform transform;

    /// On an active object the creation and enable hooks run inside this call.
    template <class T> T& add() { return static_cast<T&>(add(ComponentType::of<T>())); }
    Component& add(const ComponentType& type);
    /// As they are now, in order. A loop over this may destroy and add.
    std::vector<Component*> components() const;

    /// Look-ups find derived types too. The object itself comes first, its own state does not matter to `get`.
    template <class T> T* get() const;
    /// For what must be there: throws and names it when it is not.
    template <class T> T& require() const;
    template <class T> T* getInChildren(Which which = Which::Active) const;
    template <class T> T* getInParents(Which which = Which::Active) const;
    template <class T> std::vector<T*> allInChildren(Which which = Which::Active) const;

    SceneObject* parent() const { return above && above->above ? above : nullptr; }
    SceneObject& root();
    /// As they are now, in order. A loop over this may destroy, add and move.
    std::vector<SceneObject*> children() const;
    /// The children of exactly this name.
    std::vector<SceneObject*> children(const std::string& name) const;
    /// By path: "hull/turret 1", "../shield"; "" is the object itself. Null when there is none.
    SceneObject* at(const std::string& path);
    /// What `at` would need to come from here to there.
    std::string pathTo(const SceneObject& target) const;
    /// It becomes the last child there, and keeps its pose in the world, or the one that it has in its parent. Null
    /// makes it a top object of its scene. Below the `top()` of another scene it lives on there.
    void setParent(SceneObject* parent, Space kept = Space::World);
    /// Which child of its parent it is: 0 is the first. Set to -1, it becomes the last.
    int siblingIndex() const;
    void setSiblingIndex(int index);

    /// Its own switch; it is active when all its parents are, too.
    bool activeSelf() const { return ownActive; }
    bool active() const { return isActive; }
    void setActive(bool active);

    /// Gone at once for everybody else; its hooks run at the end of the frame. Harmless when repeated.
    void destroy();
    /// Destroys it after so much game time. Of several requests the first counts.
    void destroyAfter(double seconds);

    Scene& scene() const { return *ownScene; }
    std::string title() const override { return "'" + name + "'"; }

    /// A deep copy outside of any scene. Handles that point into the original point into the copy.
    std::unique_ptr<SceneObject> copy() const;
    void addChild(std::unique_ptr<SceneObject> child);

private:
    friend class Component;
    friend class Scene;
    template <class T> void collect(Which which, std::vector<T*>& found) const;
    struct Copies;
    std::unique_ptr<SceneObject> copyTo(Copies& copies) const;
    void pointInto(const Copies& copies);
    [[noreturn]] void missing(const std::type_info& type) const;

    SceneObject* above = nullptr;
    Scene* ownScene = nullptr;
    std::vector<std::unique_ptr<SceneObject>> below;
    std::vector<std::unique_ptr<Component>> parts;
    bool ownActive = true, isActive = false, isExpiring = false;
};

#include "engine/scene/component.h"

template <class T> T* SceneObject::get() const {
    for (auto& part : parts)
        if (T* found = castTo<T>(*part)) return found;
    return nullptr;
}

template <class T> T& SceneObject::require() const {
    if (T* found = get<T>()) return *found;
    missing(typeid(T));
}

template <class T> T* SceneObject::getInChildren(Which which) const {
    if (which == Which::Active && !isActive) return nullptr;
    if (T* found = get<T>()) return found;
    for (auto& child : below)
        if (T* found = child->getInChildren<T>(which)) return found;
    return nullptr;
}

template <class T> T* SceneObject::getInParents(Which which) const {
    for (const SceneObject* o = this; o; o = o->above)
        if (which == Which::All || o->isActive)
            if (T* found = o->get<T>()) return found;
    return nullptr;
}

template <class T> std::vector<T*> SceneObject::allInChildren(Which which) const {
    std::vector<T*> found;
    collect(which, found);
    return found;
}

template <class T> void SceneObject::collect(Which which, std::vector<T*>& found) const {
    if (which == Which::Active && !isActive) return;
    for (auto& part : parts)
        if (T* t = castTo<T>(*part)) found.push_back(t);
    for (auto& child : below) child->collect(which, found);
}
