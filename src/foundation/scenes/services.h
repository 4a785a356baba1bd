#pragma once

#include "engine/engine.h"
#include "foundation/debug_utils.h"

/// The way to a component of which a scene has one, such as the state of the battle:
///
///     class BattleStateService : public Component, public SceneService<BattleStateService> { … };
///     if (auto* state = BattleStateService::instance()) …
template <class T> class SceneService {
public:
    /// The first of the open scenes, inactive ones included, the current scene first; null when there is none.
    static T* instance() {
        if (!known) known = search();
        return known.get();
    }
    /// The same, for plain state that needs no template: a scene without one gets it now.
    static T& current() {
        if (T* found = instance()) return *found;
        return Engine::current().scene().create(ComponentType::of<T>().name).template add<T>();
    }

private:
    static T* search() {
        auto& open = Engine::current().scenes.all();
        for (size_t i = 1; i < open.size(); ++i)
            if (T* found = open[i]->top().template getInChildren<T>(Which::All)) return found;
        return nullptr;
    }
    static inline Handle<T> known;
};

/// The way to a component that lives as long as the game runs, whatever scene is open. It is made on first use on an
/// object of its own, from the template of its name if there is one.
template <class T> class PersistentService {
public:
    /// Null only when the game ends.
    static T* instance() {
        if (known) return known.get();
        const std::string& name = ComponentType::of<T>().name;
        Scene& lasting = Engine::current().scenes.lasting();
        if (!lasting.alive() || lasting.unloading()) {
            DebugUtils::printWarning("[Singleton] Instance '" + name + "' already destroyed. Returning null.");
            return nullptr;
        }
        T* found = lasting.top().template getInChildren<T>(Which::All);
        if (!found) {
            const SceneObject* original = Engine::current().templates.find(name);
            SceneObject& object = original ? lasting.instantiate(*original) : lasting.create(name);
            object.name = name + " (Singleton)";
            found = original ? &object.template require<T>() : &object.template add<T>();
        }
        known = found;
        return found;
    }

private:
    static inline Handle<T> known;
};
