#pragma once

#include "engine/scene/component.h"

class SparringHull;

/// Flies a ship of the proving ground: it picks an enemy, circles it at gun range, keeps clear of everybody else and turns
/// away from missiles.
class SparringPilot : public Component {
public:
    /// Units, units and degrees a second.
    float speed = 7, acceleration = 2, turnRate = 25;
    /// From its prey.
    float distance = 70;

    Handle<SparringHull> prey;
    /// 0 to 1, for the engines.
    float throttle() const { return pace / speed; }

    void fields(Fields& f) override;
    void onStart() override;
    void onPhysicsStep(float seconds) override;

private:
    void choosePrey();
    Vector3 wantedCourse();
    Vector3 awayFromOthers();

    float pace = 0, yaw = 0, turning = 0, side = 1;
    Vector3 clear;
};
