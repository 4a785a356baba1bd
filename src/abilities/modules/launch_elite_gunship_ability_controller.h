#pragma once

#include "abilities/modules/interactive_ability_controller.h"

/// Sends out the carrier's best: one squadron of gunships, after a look into the launch room.
class LaunchEliteGunshipAbilityController : public InteractiveAbilityController {
public:
    /// The kind of the squadron.
    std::string gunshipGroup;
    /// A squadron is about to start with so many craft. Whoever hears this may add some.
    Event<int*> onLaunch;

    void fields(Fields& f) override;

protected:
    /// A carrier that cannot launch says so, and nothing is paid.
    void activate() override;
    /// However slowly it is drawn, and also while the game is paused, it is over after some seconds.
    Routine playFilm() override;
    Routine perform() override;
};
