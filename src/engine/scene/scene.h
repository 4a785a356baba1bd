#pragma once

#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/scene/component.h"
#include "engine/time/clock.h"

class Engine;
class Scenes;

/// Vector3 that can be left out: {.position = {1, 2, 3}}.
struct OptionalPosition : std::optional<Vector3> {
    using optional::optional;
    OptionalPosition(float x, float y, float z) : optional(Vector3{x, y, z}) {}
};

/// Where a new object goes. What is left out is as in its template. An inactive one runs its creation hooks when it is
/// first activated, so its maker can set fields before.
struct Placement {
    OptionalPosition position = {};
    std::optional<Quaternion> rotation = {};
    SceneObject* parent = nullptr;
    bool active = true;
    /// Position and rotation are those in the parent, or in the world.
    Space space = Space::Local;
};

/// The tree of all objects and the moments of their lives. As an owner it bounds work that belongs to the scene as a
/// whole.
class Scene : public Owner {
public:
    explicit Scene(Engine& engine, std::string name = "");
    ~Scene() override;
    /// The template that fills it.
    const std::string name;

    SceneObject& create(const std::string& name, const Placement& placement = {});
    SceneObject& instantiate(const std::string& templateName, const Placement& placement = {});
    /// A copy of a template, or of a live object as it is now; the copy of an inactive one is inactive.
    SceneObject& instantiate(const SceneObject& original, const Placement& placement = {});

    SceneObject& top() { return *root; }
    /// The first object of that path from the top.
    SceneObject* find(const std::string& path) { return root->at(path); }
    /// All components of a type, in tree order, or the first one.
    template <class T> std::vector<T*> all(Which which = Which::Active) { return root->allInChildren<T>(which); }
    template <class T> T* first(Which which = Which::Active) { return root->getInChildren<T>(which); }

    Engine& engine;
    /// From here other scenes are opened.
    Scenes& scenes;
    /// Goes with the engine's clock, except while the scene sleeps.
    Clock clock;

    /// While anybody holds this, the scene sleeps, from the end of the frame on: a battle holds still beneath the
    /// hangar that is open over it. It has no hooks, and its routines and tweens stand still; its colliders are in
    /// nobody's way, and nothing of it is seen or heard. Afterwards everything goes on where it was. Events and plain
    /// calls still reach it, and a routine whose wait ends meanwhile goes on when the scene wakes.
    Holds sleep{Holds::EvenAsleep};

    /// Lets a hook tell whether its object dies alone or with the scene.
    bool unloading() const { return isUnloading; }

    // The parts of a frame, called for all scenes by the frame loop, in this order.
    void startHooks();
    void physicsStepHooks();
    void frameHooks();
    void lateFrameHooks();
    void destructionHooks();
    void freeMemory();
    /// Its clock shows the time of the engine's, without what it has slept.
    void followClock();
    /// Falls asleep or wakes, when the holds on `sleep` say so.
    void settleSleep();
    /// Destroys everything, the newest first, and runs the last hooks.
    void unload();

private:
    friend class Component;
    friend class SceneObject;
    using Parts = std::vector<std::reference_wrapper<Component>>;

    SceneObject& place(std::unique_ptr<SceneObject> object, const Placement& placement);
    /// After something changed that decides whether objects are active.
    void updateActive(SceneObject& object);
    void markActive(SceneObject& object, bool active, Parts& changed);
    void activate(const Parts& parts);
    void updateRunning(Component& component);
    /// Puts a component among those with frame hooks, and those that have to start.
    void list(Component& component);
    /// Takes an object from another scene, with all below it.
    void takeOver(SceneObject& object);
    void turnOff(Component& component);

    void destroy(SceneObject& object);
    void destroy(Component& component);
    static void vanish(SceneObject& object, Parts& parts);
    static void stopRoutines(SceneObject& object);
    static void appear(SceneObject& object, bool visible);

    /// Calls a hook of one component; an exception ends that call alone.
    static void call(Component& component, const char* hook, const auto& function);
    static void callFrameHooks(const std::vector<Component*>& list, const char* hook,
                               void (Component::*function)(float), float seconds);

    std::unique_ptr<SceneObject> root;
    /// How many components of each class there have been, for their ordinals.
    std::unordered_map<const ComponentType*, Number> created;
    std::vector<Handle<Component>> toStart;
    /// Components with that hook, in the order in which they were first enabled. Who is disabled is passed over. Null
    /// has gone to another scene.
    std::vector<Component*> withFrame, withLateFrame, withPhysicsStep;

    struct Dying {
        std::unique_ptr<SceneObject> object;
        std::unique_ptr<Component> component;
        Parts parts;
        bool unloading;
    };
    std::vector<Dying> dying, dead;
    bool isUnloading = false;
    /// How much of the time of the engine's clock the scene has slept.
    Clock slept;
};
