#pragma once

#include "ships/conditions/ship_buff_controller.h"
#include "ships/conditions/status_effect.h"

class ShipController;

/// Something that is wrong with a unit for as long as this lives: a damaged room, a storm, a claw in its side. Where
/// several causes change one statistic, the newest counts, and when it has ended, the one before.
///
/// An impaired part works worse; a disabled one does nothing: no steering, no missiles, no power, no turrets.
class UnitCondition : public Owner {
public:
    /// One of the usual troubles. With `strength` 1 it is as bad as the rules have it.
    UnitCondition(ShipController& unit, StatusEffect effect, float strength = 1);
    /// By how much it changes each statistic: -0.2 makes it a fifth less.
    using Changes = std::vector<std::pair<BuffType, float>>;
    /// These changes alone, with nothing wrong.
    UnitCondition(ShipController& unit, const Changes& changes);
    ~UnitCondition() override;

    /// What an impaired part does worse.
    static Changes changesOf(StatusEffect effect, float strength = 1);

private:
    Handle<ShipBuffController> store;
};
