/*
 * Turns three kinds of shake into one call that takes a start, an end and a course.
 */
#include "foundation/cameras/virtual_camera_extensions.h"

static Course course(float duration, bool unscaled) {
    return {.seconds = duration, .curve = Curve::QuadraticOut, .timeline = unscaled ? Timeline::Real : Timeline::Game};
}

// Ends at the camera's own noise, not at zero.
void VirtualCameraExtensions::shakeFrom(VirtualCamera& camera, float amount, float frequency, float duration,
                                        bool unscaled) {
    camera.shake({amount, frequency}, camera.noise, course(duration, unscaled));
}

void VirtualCameraExtensions::shakeTo(VirtualCamera& camera, float amount, float frequency, float duration,
                                      bool unscaled) {
    camera.shake(camera.noise, {amount, frequency}, course(duration, unscaled));
}

// Start and end are equal, so only the duration matters. Frequency comes before amount here,
// unlike in the other two.
void VirtualCameraExtensions::setShake(VirtualCamera& camera, float frequency, float amount, float duration,
                                       bool unscaled) {
    camera.shake({amount, frequency}, {amount, frequency}, course(duration, unscaled));
}
