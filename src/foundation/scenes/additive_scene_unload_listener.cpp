/*
 * Notes which root objects of its scene are active, waits until the one scene named in save is
 * unloaded, then puts the states back and destroys its own object, so one listener serves one
 * round trip.
 */
#include "foundation/scenes/additive_scene_unload_listener.h"

#include "foundation/constants.h"

static const RegisterComponent<AdditiveSceneUnloadListener> registered;

void AdditiveSceneUnloadListener::save(int index) {
    opened = Constants::Scene::toString(index);
    activeStates.clear();
    for (SceneObject* object : SceneLoadingService::getSceneRootObjects(scene()))
        activeStates[object->number()] = object->activeSelf();
    if (SceneLoadingService* service = SceneLoadingService::instance())
        service->onSceneUnloadedCallback.subscribe(*this, &AdditiveSceneUnloadListener::onUnloaded);
}

void AdditiveSceneUnloadListener::onUnloaded(Scene& unloaded) {
    if (unloaded.name != opened) return;
    for (SceneObject* object : SceneLoadingService::getSceneRootObjects(scene())) {
        auto known = activeStates.find(object->number());
        // An object that came after the save has no entry and keeps its present state.
        if (known != activeStates.end()) object->setActive(known->second);
    }
    object().destroy();
}
