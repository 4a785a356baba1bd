#pragma once

#include "engine/scene/component.h"
#include "foundation/scenes/services.h"

class PlayerUnit;

/// While the battle is calm, units of the player that have far to go gather speed by themselves: they cruise, but not
/// while he watches a story. Whoever wants a ship to be faster for another reason lends it a StatBuff.
class CruiseService : public Component, public SceneService<CruiseService> {
public:
    /// Units also cruise in the middle of a fight.
    bool ignoreIntensity = false;
    bool canCruise() const;

    /// Seconds that a unit is under way before it cruises.
    float autoCruiseTimeMin = 3.5f;
    /// A unit that cruises is faster by so many times its own speed: 1 doubles it.
    float cruiseSpeedBonus = 2.75f;

    bool isCruising(const PlayerUnit& unit) const;
    /// How soon a unit will cruise: from 0, when it sets off, to 1.
    float progress(const PlayerUnit& unit) const;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;
    void onDisable() override;

private:
    void begin(PlayerUnit& unit);

    std::vector<Handle<PlayerUnit>> cruising;
};
