/*
 * Each frame it eases two angles towards the target, in the space of the mount, and has
 * TurretEffects show the barrel there.
 */
#include "weapons/turrets/wargear_turret.h"

#include "weapons/turrets/turret_effects.h"

static const RegisterComponent<WargearTurret> registered;

void WargearTurret::fields(Fields& f) {
    f("target", target);
    f("enableYaw", enableYaw);
    f("enablePitch", enablePitch);
    f("yawSpeed", yawSpeed);
    f("pitchSpeed", pitchSpeed);
    f("dampSpeed", dampSpeed);
}

void WargearTurret::onFrame(float seconds) {
    if (!target) return;
    const Vector3 way = transform().pose().toLocal(target->transform.position()), wanted = toAngles(looking(way));
    // The velocity is kept from frame to frame for smooth turning. An axis that is switched off
    // keeps its last angle.
    if (enableYaw) angles.y = followAngle(angles.y, wanted.y, yawVelocity, dampSpeed, seconds, yawSpeed);
    if (enablePitch) angles.x = followAngle(angles.x, wanted.x, pitchVelocity, dampSpeed, seconds, pitchSpeed);
    require<TurretEffects>().showBarrel(fromAngles(angles) * forward);
}

void WargearTurret::onDisable() { require<TurretEffects>().showBarrel(forward); }
