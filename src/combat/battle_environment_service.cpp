/*
 * Holds the limits of the battlefield and looks after its dust and light. One light is drawn at
 * the start; after that, darkness is shown for as long as anybody holds the lights off, which is
 * checked again in each frame. The fields are circles around the origin, measured without height.
 */
#include "combat/battle_environment_service.h"

#include "engine/drawing/dust_field.h"
#include "engine/math/random.h"

static const RegisterComponent<BattleEnvironmentService> registered;

void BattleEnvironmentService::fields(Fields& f) {
    f("playerMoveField", playerMoveField);
    f("npcMoveField", npcMoveField);
    f("boundary", boundary);
    f("boundaryHeight", boundaryHeight);
    f("elevation", elevation);
    f("dust", dust);
    f("lightsContainer", lightsContainer);
    f("darkness", darkness);
}

void BattleEnvironmentService::onStart() {
    std::vector<SceneObject*> lights = lightsContainer ? lightsContainer->children() : std::vector<SceneObject*>();
    if (lights.empty()) return;
    SceneObject* chosen = Random::pick(lights);
    // The lights may all be inactive in the scene, so the chosen one is switched on.
    chosen->setActive(true);
    for (SceneObject* light : lights)
        if (light != chosen) light->destroy();
}

void BattleEnvironmentService::toggleEnvironmentLights(const Owner& owner, bool active) {
    lightsOff.set(owner, !active);
    switchLights();
}

// Also called from onFrame, since an owner can be gone without switching the lights on again.
void BattleEnvironmentService::switchLights() {
    if (darkness) darkness->setActive(lightsOff.held());
}

void BattleEnvironmentService::setDustHaste(float haste, float seconds) {
    // Starts from the present haste, so a change in the middle of another one does not jump.
    if (dust)
        hastening.start(*dust, dust->haste, haste, {.seconds = seconds}, [this](float now) { dust->haste = now; });
}

void BattleEnvironmentService::turnDust(Quaternion heading) {
    if (dust) dust->transform().setRotation(heading);
}

void BattleEnvironmentService::addToSharedContainer(SceneObject& scenery) {
    if (!sharedEnvContainer) sharedEnvContainer = scene().create("sharedEnvContainer");
    scenery.setParent(sharedEnvContainer.get());
}

Bounds BattleEnvironmentService::battleBoundaryBounds() const {
    Vector3 half{boundary, boundaryHeight, boundary};
    return {-half, half};
}

Vector3 BattleEnvironmentService::getClosestPointInPlayerMoveField(Vector3 point) const {
    float away = length(Vector2(point.x, point.z));
    if (away <= playerMoveField) return point;
    // Shortens the way from the middle and keeps the height: with a field of 450, {600, 5, 800} is
    // 1000 away and becomes {270, 5, 360}.
    return {point.x * playerMoveField / away, point.y, point.z * playerMoveField / away};
}

Vector3 BattleEnvironmentService::getRandomPointOnPlayerMoveField() const {
    Vector2 edge = Random::onCircle(playerMoveField);
    return {edge.x, 0, edge.y};
}
