#pragma once

#include "engine/scene/component.h"
#include "foundation/scenes/services.h"

class SupportPowerController;

/// The support that the player can call in this battle, and the points that he gets for it: one in about 40 seconds,
/// and the sooner the worse he fares. What he sinks gives points, too: see PlayerCommand.
class SupportService : public Component, public SceneService<SupportService> {
public:
    /// The support that he can call: one of each kind, in the order of the catalogue. None where the mission allows
    /// none.
    std::vector<SupportPowerController*> powers() const;
    /// What he has chosen and not placed yet; null when there is nothing.
    SupportPowerController* placing() const;

    /// How many times as fast as usual he gets points, as things are now; 0 without enemies.
    float regenMultiplier() const;
    /// Points that he usually gets in a second.
    float baseSpRegen = 0.025f;

    void fields(Fields& f) override { f("baseSpRegen", baseSpRegen); }
    void onStart() override;

private:
    void regenerate();
};
