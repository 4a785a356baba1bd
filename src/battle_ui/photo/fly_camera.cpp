/*
 * Enabling this remembers the pose of the main camera and releases it from its usual control;
 * disabling puts both back. In between, keys, mouse and outside callers all end in move() and
 * turn(), which work along the eye's own axes, so several steps in one frame add up. Steps are
 * scaled by the fixed length of a frame, not by the seconds passed in.
 */
#include "battle_ui/photo/fly_camera.h"

#include "engine/engine.h"

static const RegisterComponent<FlyCamera> registered;

/// The seconds of a frame: the camera goes by the real clock.
static constexpr float frame = float(Clock::frameSeconds);

void FlyCamera::fields(Fields& f) {
    f("moveSpeed", moveSpeed);
    f("mouseSensitivity", mouseSensitivity);
    f("twistSpeed", twistSpeed);
    f("rollSensitivity", rollSensitivity);
    f("elevationSensitivity", elevationSensitivity);
    f("isFlightMode", isFlightMode);
}

Transform& FlyCamera::eye() const { return engine().cameras.main().transform; }

void FlyCamera::onEnable() {
    before = eye().pose();
    // Speed left over from an earlier flight would carry the camera off at once.
    drift = {};
    engine().cameras.released.hold(*this);
}

/// The camera does not glide back: the eye is where it was.
static Routine cutBack() {
    // The hold lives in the routine and so outlasts onDisable(): the blend has to be zero in the
    // following frame too, when the other cameras have taken over.
    Hold cut(Engine::current().cameras.blendSeconds, 0);
    co_await nextFrame();
    co_await endOfFrame();
}

void FlyCamera::onDisable() {
    eye().jumpTo(before.position, before.rotation);
    engine().cameras.released.release(*this);
    engine().input.cursor.set(*this, false);
    cutBack();
}

float FlyCamera::held(const std::string& plus, const std::string& minus) const {
    const Input& input = engine().input;
    return float(input.held(plus, Input::Always)) - float(input.held(minus, Input::Always));
}

void FlyCamera::move(Vector3 way) { eye().setPosition(eye().position() + eye().rotation() * way); }
// Multiplied from the right, the rotation goes around the camera's own axis, so after a tilt a
// look to the side follows the tilted picture.
void FlyCamera::turn(Vector3 axis, float degrees) { eye().setRotation(eye().rotation() * aroundAxis(axis, degrees)); }

void FlyCamera::updateRotation(float x, float y) {
    turn(rightward, mouseSensitivity * x * frame);
    turn(upward, mouseSensitivity * y * frame);
}

void FlyCamera::updateRoll(float value) { turn(forward, twistSpeed * value * frame); }
void FlyCamera::updateElevation(float value) { move(upward * value * speed() * frame); }

void FlyCamera::updatePosition(float x, float y) {
    // Each bracket is a sign: 0.3 gives 1, -0.3 gives -1 and 0 gives 0. A diagonal is not
    // shortened, so it flies about 1.4 times as fast.
    move(Vector3((x > 0) - (x < 0), 0, (y > 0) - (y < 0)) * speed() * frame);
}

void FlyCamera::onFrame(float) {
    Vector3 way = Vector3(held(keyStrafeRight, keyStrafeLeft), 0, held(keyForward, keyBack)) * speed() * frame;
    if (isFlightMode) {
        // Keys change the speed here: ten frames of a held key leave the camera moving ten steps a
        // frame after it is let go. Only the opposite key slows it.
        drift += way;
        way = drift;
    }
    move(way);
    if (isFlightMode) {
        // The pointer's way already belongs to this one frame, so it is not multiplied by `frame`.
        const Vector2 mouse =
            engine().input.pointerMoved(Input::Always) * mouseSensitivity * mouseSensitivityFlightMultiplier;
        turn(upward, mouse.x);
        turn(rightward, mouse.y);
    }
    updateElevation(held(keyElevateUp, keyElevateDown) * elevationSensitivity);
    updateRoll(held(keyRollCounterClockwise, keyRollClockwise) * rollSensitivity);
    turn(rightward, held(keyLookDown, keyLookUp) * speed() * frame);
    turn(upward, held(keyLookRight, keyLookLeft) * speed() * frame);
}

/// Comes after everybody who wants another pointer.
void FlyCamera::onLateFrame(float) {
    if (isFlightMode) engine().input.cursor.set(*this, true, {.visible = false, .bounds = Cursor::Locked});
}
