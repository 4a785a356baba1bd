#pragma once

#include "engine/base/log.h"
#include "engine/engine.h"

/// The way to a component of which a scene has one, such as the state of the battle:
///
///     class BattleStateService : public Component, public SceneService<BattleStateService> { … };
///     if (auto* state = BattleStateService::instance()) …
template <class T> class SceneService {
public:
    /// The service of the scene whose code asks; else that of the current scene; else of another one that is open, of
    /// those that sleep last. Inactive ones count, too. Null when there is none.
    static T* instance() {
        static Handle<T> last;
        if (T* service = last.get(); service && service->home() == Home::current()) return service;
        T* best = nullptr;
        for (SceneService* entry : all()) {
            T* service = static_cast<T*>(entry);
            bool isThere = Owner::find(service->number()) && service->isInScene();
            if (isThere && (!best || nearness(*service) > nearness(*best))) best = service;
        }
        last = best;
        return best;
    }
    /// The same, for plain state that needs no template: a scene without one gets it now.
    static T& current() {
        if (T* found = instance()) return *found;
        return Engine::current().scene().create(ComponentType::of<T>().name).template add<T>();
    }

protected:
    // It becomes a T only after this, and is none any more before that.
    SceneService() { all().push_back(this); }
    ~SceneService() { std::erase(all(), this); }

private:
    static int nearness(const T& service) {
        if (service.home() == Home::current()) return 3;
        if (&service.scene() == &Engine::current().scene()) return 2;
        return !service.asleep();
    }
    /// All services, also those of templates, which stand in no scene. Never freed, because those live to the end of
    /// the program.
    static std::vector<SceneService*>& all() {
        static auto& services = *new std::vector<SceneService*>;
        return services;
    }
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
            logWarning("[Singleton] Instance '" + name + "' already destroyed. Returning null.");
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
