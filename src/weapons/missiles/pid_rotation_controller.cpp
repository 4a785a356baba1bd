/*
 * Steers by a spin that builds up over the steps, where the plain way of turning sets the heading
 * directly. Each axis has its own controller, whose answer changes the spin; the spin then turns
 * the missile.
 */
#include "weapons/missiles/pid_rotation_controller.h"

#include "engine/drawing/model_renderer.h"

static const RegisterComponent<PIDRotationController> registered;

// The seconds must not be 0, as the change is divided by them. With the default gains, a first
// error of 0.5 over 0.02 seconds gives 0.5 + 0.2 * 25 = 5.5, because the previous error starts at
// 0.
float PIDController::GetOutput(float currentError, float seconds) {
    integral += currentError * seconds;
    const float change = (currentError - previousError) / seconds;
    previousError = currentError;
    return Kp * currentError + Ki * integral + Kd * change;
}

void PIDRotationController::fields(Fields& f) {
    f("autoDisableDistance", autoDisableDistance);
    f("maxAngularVelocity", maxAngularVelocity);
    f("p", p);
    f("i", i);
    f("d", d);
}

bool PIDRotationController::rotateToTarget(Vector3 point, float mostDegrees, float seconds) {
    const Vector3 way = point - transform().position();
    // Once false it stays false, even if the point moves away again. Being off screen merely
    // pauses the swinging.
    isActive = isActive && length(way) > autoDisableDistance;
    if (!isActive || !require<ModelRenderer>().isOnScreen()) return false;
    // The goal is the heading that a plain turn would reach in this step, not the point itself, so
    // the errors stay small.
    const Vector3 now = toAngles(transform().rotation()),
                  wanted = toAngles(looking(turnTowards(transform().forward(), way, mostDegrees)));
    for (int axis = 0; axis < 3; ++axis) {
        PIDController& answer = axes[size_t(axis)];
        answer.Kp = p;
        answer.Ki = i;
        answer.Kd = d;
        spin[axis] += answer.GetOutput(angleDifference(now[axis], wanted[axis]), seconds) * seconds;
    }
    // Shortens the spin as a whole, which keeps its axis.
    if (length(spin) > maxAngularVelocity) spin = normalized(spin) * maxAngularVelocity;
    transform().setRotation(transform().rotation() * fromAngles(glm::degrees(spin) * seconds));
    return true;
}
