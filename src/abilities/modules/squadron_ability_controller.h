#pragma once

#include "abilities/modules/ability_controller.h"

class FighterGroupController;

/// A module of a squadron. What it does it does to all of its craft; their leader stands for the ship that other
/// modules have.
class SquadronAbilityController : public AbilityController {
public:
    ShipController& ship() const override;
    FighterGroupController& group() const;

private:
    mutable Handle<ShipController> lastLeader;
};

/// The modules of a squadron, as the record of its kind has them. The player uses those of the one that he has
/// selected. Squadrons without a player have none.
class SquadronAbilitiesManager : public Component {
public:
    void onFrame(float seconds) override;
};
