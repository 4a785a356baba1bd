#pragma once

#include "engine/scene/component.h"

/// Whoever steers, aims or fires for a ship without a player. Before and after a battle all of them rest.
class CrewMember : public Component {
public:
    /// Whether it decides where the ship goes.
    virtual bool steers() const { return false; }
};
