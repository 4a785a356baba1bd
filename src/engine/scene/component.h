#pragma once

#include "engine/data/fields.h"
#include "engine/scene/component_type.h"
#include "engine/scene/transform.h"
#include "engine/time/routine.h"

class Engine;
class Scene;
class SceneObject;
struct Clock;
struct Contact;

/// A piece of behaviour or data on a scene object. A game class derives from it, overrides the hooks it needs,
/// lists its fields, and registers itself with one line in its .cpp:
///
///     static const RegisterComponent<TurretController> registered;
///
/// While it is disabled it gets no frames and physics steps, but still contacts and events, and its routines go on.
/// While its object is inactive it gets only events and plain calls; its routines have ended for good. While its scene
/// sleeps it gets the same, but its routines stand still.
class Component : public Owner {
public:
    /// Lists what templates may set and copies take over.
    virtual void fields(Fields&) {}

    /// Once, when all components of the new object exist. Look up neighbours here.
    virtual void onCreate() {}
    /// Each time the component begins to be active: after all creation hooks of the same call.
    virtual void onEnable() {}
    /// Once, before its first physics step or frame.
    virtual void onStart() {}
    virtual void onPhysicsStep(float /*seconds*/) {}
    /// The frame time is 0 while the battle stands still.
    virtual void onFrame(float /*seconds*/) {}
    /// After all frame hooks and routines: for cameras and what follows others.
    virtual void onLateFrame(float /*seconds*/) {}
    /// Each time it stops being active, also before it is destroyed.
    virtual void onDisable() {}
    /// Once, at the end of the frame in which it was destroyed. It still sees its object and what is below; lists that
    /// it entered are left by number. `scene().unloading()` tells why.
    virtual void onDestroy() {}

    /// Its object, or one above it, has got another parent.
    virtual void onParentChange() {}

    /// A collider of this object, or of the body this object carries, touches another one: see physics/contact.h.
    /// Triggers report the same way. There is no exit for a collider that died or was switched off: whoever keeps a set
    /// drops those itself.
    virtual void onContactEnter(const Contact&) {}
    virtual void onContactStay(const Contact&) {}
    virtual void onContactExit(const Contact&) {}

    SceneObject& object() const { return *owner; }
    Scene& scene() const;
    const Clock& clock() const;
    /// Physics, scenes, effects, sound and all else that the game stands on.
    Engine& engine() const;
    Transform& transform() const;
    /// The first component of this type, or of one derived from it, on the same object.
    template <class T> T* get() const;
    /// The same for what must be there: throws and names it when it is not.
    template <class T> T& require() const;

    bool enabled() const { return isEnabled; }
    void setEnabled(bool enabled);
    /// Enabled, on an active object, and not destroyed.
    bool running() const { return isOn && alive(); }
    /// Those of templates are in none.
    bool isInScene() const;
    /// Removes this component alone.
    void destroy();

    bool mayWork() const override;
    std::string title() const override;
    const ComponentType& type() const { return *componentType; }
    /// Which of its class it is in its scene, counted from 1 by creation hooks. Unlike its number it does not change
    /// when others make more or fewer things, so turns are taken and lots are drawn by it: the same dice, the same
    /// game.
    Number ordinal() const { return ownOrdinal; }
    /// Whether this is its class itself, and not one derived from it.
    template <class T> bool isExactly() const { return componentType == &ComponentType::of<T>(); }

private:
    friend class ComponentType;
    friend class Scene;
    friend class SceneObject;

    SceneObject* owner = nullptr;
    const ComponentType* componentType = nullptr;
    Number ownOrdinal = 0;
    bool isEnabled = true;
    bool isCreated = false, isOn = false, isStarted = false, isListed = false;
};

#include "engine/scene/scene_object.h"

template <class T> T* Component::get() const { return owner->get<T>(); }
template <class T> T& Component::require() const { return owner->require<T>(); }
