/*
 * Makes a handful of markers once and has them ping at new random places with every sweep. watch,
 * begun in onStart, runs the endless loop and starts one ping for each marker; it does not wait
 * for them, so they run side by side.
 */
#include "menus/main_menu_background_controller.h"

#include "engine/effects/effect_player.h"
#include "engine/math/random.h"
#include "engine/scene/scene.h"

static const RegisterComponent<MainMenuBackgroundController> registered;

void MainMenuBackgroundController::fields(Fields& f) {
    f("marker", marker);
    f("minMarkerCount", minMarkerCount);
    f("maxMarkerCount", maxMarkerCount);
    f("sweepArea", sweepArea);
    f("excludeRadius", excludeRadius);
    f("sweepRadius", sweepRadius);
    f("startDelay", startDelay);
    f("sweepInterval", sweepInterval);
}

Routine MainMenuBackgroundController::watch() {
    co_await seconds(startDelay);
    sweepArea->setActive(true);
    std::vector<Handle<SceneObject>> markers(size_t(std::ceil(Random::real(minMarkerCount, maxMarkerCount))));
    for (auto& instance : markers) instance = scene().instantiate(marker, {.parent = &object()});
    while (true) {
        for (auto& instance : markers) ping(instance);
        co_await seconds(sweepInterval);
    }
}

Routine MainMenuBackgroundController::ping(Handle<SceneObject> instance) {
    Vector2 place = Random::onCircle(Random::real(excludeRadius, sweepRadius));
    instance->transform.setLocalPosition({place.x, 0, place.y});
    instance->require<EffectPlayer>().play();
    for (SceneObject* found : instance->children()) found->setActive(false);
    // The upper bound is half a sweep: by default the children appear after 1 to 2 seconds of 4,
    // well before the next ping moves the marker and hides them again.
    co_await seconds(Random::real(startDelay, sweepInterval / 2));
    for (SceneObject* found : instance->children()) found->setActive(true);
}
