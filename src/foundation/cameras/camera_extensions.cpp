/*
 * Finds points on the screen and on the ice, and changes the picture through settings that are
 * held in the name of an owner. The two fades share `letFade`, which lowers a look's strength to 0
 * and then switches it off.
 */
#include "foundation/cameras/camera_extensions.h"

#include "engine/engine.h"
#include "engine/math/random.h"
#include "foundation/constants.h"

Vector2 CameraExtensions::randomScreenEdgePoint(const View& view, float offset) {
    const int x = Random::whole(0, int(view.size.x)), y = Random::whole(0, int(view.size.y));
    switch (Random::whole(0, 4)) {
    case 0: return {x, -offset};
    case 1: return {x, view.size.y + offset};
    case 2: return {-offset, y};
    default: return {view.size.x + offset, y};
    }
}

std::optional<Vector3> CameraExtensions::pointOnIce(const View& view, Vector2 pixel) {
    constexpr float farthest = 2500;
    const Vector3 way = view.directionThrough(pixel);
    // The eye's height is divided by the fall of the ray: from 100 up, a fall of 0.5 per unit
    // gives 200. A level ray gets -1 and so counts as a miss.
    const float depth = way.y == 0 ? -1 : -view.eye.position.y / way.y;
    if (depth < 0 || depth > farthest) return {};
    const Vector3 point = view.eye.position + way * depth;
    return Vector3{point.x, 0, point.z};
}

void CameraExtensions::toggleWorldUI(const Owner& owner, bool visible) {
    Engine::current().drawing.hiddenLayers[size_t(layerNumber(Constants::Layer::WorldUI))].set(owner, !visible);
}

/// Lets a look fade. Each look has one change at a time.
static void letFade(Tween& tween, Owner& owner, const std::string& look, float from, const Course& course) {
    tween.start(owner, from, 0.f, course, [&owner, look](float strength) {
        Engine::current().drawing.looks[look].set(owner, strength > 0, strength);
    });
}

void CameraExtensions::flashBloom(float intensity, float duration) {
    // Static, so that a new flash takes over the running one.
    static Tween flash;
    constexpr float ofLook = 0.2f;
    // An intensity of 25 starts at strength 5.
    letFade(flash, Engine::current().scene(), "bloom", intensity * ofLook,
            {.seconds = duration, .curve = Curve::QuadraticOut});
}

void CameraExtensions::blurFrom(Owner& owner, float amount, float duration, bool unscaled) {
    static Tween blur;
    letFade(blur, owner, "blur", amount,
            {.seconds = duration, .curve = Curve::Linear, .timeline = unscaled ? Timeline::Real : Timeline::Game});
}
