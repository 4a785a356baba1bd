#pragma once

#include <vector>

#include "engine/base/owner.h"

class Drawable;
class ShipController;

/// Nobody who lies beside this ship is seen, for as long as this lives: a film is taken from there, and he would stand
/// before the eye.
class WithoutNeighbours : public Scope {
public:
    explicit WithoutNeighbours(const ShipController& star);
    ~WithoutNeighbours() override;

private:
    std::vector<Handle<Drawable>> hidden;
};
