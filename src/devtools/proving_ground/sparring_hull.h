#pragma once

#include "engine/physics/layers.h"
#include "engine/scene/component.h"

/// What can be shot at in the proving ground: a ship or a missile. Its side is the layer of its object.
class SparringHull : public Component {
public:
    void hit(float damage);
    bool destroyed() const { return hitPoints <= 0; }
    /// Once, when the last hit point is gone. The object itself lives on until whoever heard this removes it.
    Event<> broken;

    /// Where it will be after so many seconds if it goes on as it does.
    Vector3 placeIn(float seconds) const { return transform().position() + velocity * seconds; }

    float hitPoints = 100;
    /// What it had at first.
    float fullHitPoints = 0;
    bool isOurs() const;

    void fields(Fields& f) override;
    void onStart() override;
    void onPhysicsStep(float seconds) override;

private:
    Vector3 velocity, last;
};

/// The layer on which the enemies of this one are.
int enemiesOf(int layer);
/// What the engines and shots of a side shine in.
Vector3 lightOf(int layer);
/// All that is left of a side within a sphere. With a number, the order is that asker's own lot; without, the nearest is first.
std::vector<SparringHull*> hullsWithin(Engine& engine, int layer, Vector3 centre, float radius, Number drawnBy = 0);
