#pragma once

#include "engine/scene/component.h"

class SparringHull;

/// A gun or a missile tube of a ship in the proving ground. It looks for an enemy in front of its mount, turns to where that
/// will be, and fires in bursts.
class SparringGun : public Component {
public:
    /// What it fires: a template, or a beam that hits at once.
    std::string shotTemplate, beamEffect, muzzleEffect, shotSound;
    float beamDamage = 0;
    float range = 80;
    /// How far it turns from where it rests, and how fast, in degrees. A missile tube does not turn and does not aim.
    float mostTurn = 110, turnRate = 90;
    /// In seconds: from burst to burst, and within one.
    float reload = 2, pause = 0.12f;
    int burst = 1;
    /// How far off its shots go, in degrees.
    float spread = 1;
    /// Missiles come first.
    bool antiMissile = false;

    void fields(Fields& f) override;
    void onStart() override;
    void onFrame(float seconds) override;

private:
    void chooseTarget();
    /// From the mount, in degrees: to the right, and upwards.
    Vector2 angleTo(Vector3 point) const;
    bool turnTo(Vector2 angle, float seconds);
    Pose nextMuzzle();
    Routine fire();
    void shoot(const Pose& muzzle);
    void beam(const Pose& muzzle);

    int side = 0;
    Handle<SparringHull> target;
    Vector2 turned;
    float shotSpeed = 0;
    double loaded = 0;
    int muzzle = 0;
};
