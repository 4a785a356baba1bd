/*
 * Times the arrival of drifting objects and offers subclasses the means to choose, place and
 * create them. While the battle is fought, onFrame calls onSpawnDue when the timer has run out and
 * there is room; the subclass then draws a kind and spawns it as a child, which counts towards
 * maxCount.
 */
#include "battle/field/drift_spawner.h"

#include "combat/battle_stage.h"
#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "foundation/cameras/camera_extensions.h"
#include "foundation/helpers/string_extensions.h"

void DriftSpawner::fields(Fields& f) {
    f("availablePrefabNames", availablePrefabNames);
    f("startDelay", startDelay);
    f("minSpawnDelay", minSpawnDelay);
    f("maxSpawnDelay", maxSpawnDelay);
    f("maxCount", maxCount);
}

void DriftSpawner::wait() {
    nextSpawn = {clock(), startDelay};
    spawningEnabled = false;
}

void DriftSpawner::startSpawning() {
    spawningEnabled = true;
    if (availablePrefabNames.empty())
        return logInfo(title() + " WARNING - startSpawning: found no " + things + " prefabs to spawn");
    logInfo(title() + " - startSpawning after delay " + FloatExtensions::prettyFormat(startDelay) + "s");
}

void DriftSpawner::onFrame(float) {
    // Restarts the delay in every frame without a fight, so it runs in full once the fight begins.
    if (!BattleStage::isFought()) return wait();
    if (!nextSpawn.isDue(clock())) return;
    if (!spawningEnabled) startSpawning();
    // The timer stays due while the spawner is full, so the next one comes as soon as a child is
    // gone.
    if (availablePrefabNames.empty() || int(object().children().size()) >= maxCount) return;
    nextSpawn = {clock(), Random::real(minSpawnDelay, maxSpawnDelay)};
    onSpawnDue();
}

const SceneObject* DriftSpawner::drawKind() const {
    std::vector<const SceneObject*> kinds;
    // A name listed twice enters the draw twice.
    for (const std::string& name : availablePrefabNames)
        if (const SceneObject* kind = engine().templates.find(name)) kinds.push_back(kind);
    return kinds.empty() ? nullptr : Random::pick(kinds);
}

std::optional<Vector3> DriftSpawner::placeBesidePicture(float pixels) const {
    const View view = engine().cameras.view();
    return CameraExtensions::pointOnIce(view, CameraExtensions::randomScreenEdgePoint(view, pixels));
}

SceneObject& DriftSpawner::spawn(const SceneObject& kind, Vector3 place) {
    return scene().instantiate(kind, {.position = place, .parent = &object(), .space = Space::World});
}
