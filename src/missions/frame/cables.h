#pragma once

#include "engine/scene/component.h"

class ShipController;
class VerletRope;

/// What holds a ship in a yard: each child is a VerletRope, and stands where it is anchored.
class Cables : public Component {
public:
    void tie(const ShipController& ship);
    /// The cables come off the ship one after the other, each with a bang. The routine ends with the last one.
    Routine snap(double interval);
    /// Cables that still hold the ship hang loose at once.
    void release();

private:
    std::vector<Handle<VerletRope>> ropes() const;
};
