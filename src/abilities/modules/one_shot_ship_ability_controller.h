#pragma once

#include "engine/data/ordered_map.h"
#include "ships/conditions/ship_buff_controller.h"
#include "ships/faction.h"

/// What every ship of a one-shot run carries, on both sides: fights there are quicker and closer to the bone. Its
/// player begins with a plain ship and meets enemies of the hard difficulty, so that they have a weakness there.
class OneShotShipAbilityController : public Component {
public:
    /// What the statistics of its unit are multiplied by, for good.
    OrderedMap<BuffType, float> multipliers;
    /// The same, while it is an enemy.
    OrderedMap<BuffType, float> enemyMultipliers;

    void fields(Fields& f) override;
    void onCreate() override;

private:
    void weaken(Faction faction);

    OrderedMap<BuffType, StatBuff> weakness;
};
