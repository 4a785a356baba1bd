#pragma once

#include "engine/scene/component.h"

class SparringHull;

/// A round or a missile on its way. It hits the first enemy or rock that it meets; with a blast, everybody near.
class SparringShot : public Component {
public:
    /// Units a second, and degrees a second towards its target.
    float speed = 150, turnRate = 0;
    /// Of flight.
    float secondsLeft = 1;
    float damage = 5, blastRadius = 0;
    std::string hitEffect, hitSound;

    Handle<SparringHull> target;

    void fields(Fields& f) override;
    void onStart() override;
    void onPhysicsStep(float seconds) override;

private:
    void burst(Vector3 at, Vector3 outwards, SparringHull* struck);
};
