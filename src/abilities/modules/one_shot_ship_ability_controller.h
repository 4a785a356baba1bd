#pragma once

#include "engine/data/ordered_map.h"
#include "ships/conditions/ship_buff_controller.h"

/// What every ship of a one-shot run carries, on both sides: there, plates decide.
class OneShotShipAbilityController : public Component {
public:
    /// What the statistics of its unit are multiplied by, for good.
    OrderedMap<BuffType, float> multipliers;

    void fields(Fields& f) override { f("multipliers", multipliers); }
    void onCreate() override;
};
