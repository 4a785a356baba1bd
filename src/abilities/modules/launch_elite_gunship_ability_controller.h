#pragma once

#include "abilities/modules/interactive_ability_controller.h"

/// Sends out the carrier's best: one squadron of gunships, after a look into the launch room.
class LaunchEliteGunshipAbilityController : public InteractiveAbilityController {
public:
    /// The kind.
    std::string gunshipGroup;
    /// With the number of craft, for whoever adds some.
    Event<int*> onLaunch;

    void fields(Fields& f) override;

protected:
    /// A carrier that cannot launch says so, and nothing is paid.
    void activate() override;
    void onFilmReady(SceneObject& film) override;
    Routine perform() override;

private:
    /// Over the gunship in the film; "-" is nothing.
    void write(const std::string& text);
    void shake(float amplitude, float frequency, float seconds);

    Handle<SceneObject> sign;
};
