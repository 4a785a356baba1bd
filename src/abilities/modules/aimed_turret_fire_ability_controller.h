#pragma once

#include "abilities/modules/interactive_ability_controller.h"
#include "foundation/records/turret.h"

class TurretController;

/// A heavy gun that is part of the module. It is silent until the player gives the word: then it charges, for everybody
/// to see, and fires at all that stands before the ship, shot after shot, until its time is over. Where the player has
/// clicked does not matter; the bow does. A ship without a player turns its bow to its enemy; that of the player's
/// enemies is the flagship.
class AimedTurretFireAbilityController : public InteractiveAbilityController {
public:
    /// The gun on the deck. Its place is in half lengths of the hull.
    Handle<TurretController> gun;
    /// The gun's record.
    Turret turret;
    /// Seconds from the word to the first shot. Less than a use takes.
    float prefireDelay = 0;
    /// What it does to the ship's statistics from the first shot on.
    StatChanges whileFiring;
    /// Seen and heard at the gun while it charges.
    std::string prefireEffect, prefireSound;
    /// Seen at the gun until little is left of its cooldown.
    std::string cooldownEffect;
    /// Seen at the gun from then on, until it fires.
    std::string readyEffect;
    Event<TurretController&> onFired;

    void fields(Fields& f) override;
    void onStart() override;
    void onFrame(float seconds) override;
    void onDisable() override;

protected:
    bool isForFlagship() const override { return true; }
    Routine perform() override;

private:
    void checkTurretFxDurations() const;
    Routine fireUntilEnd();
    Routine faceTarget();
    void showState(const std::string& effect);

    std::string shownState;
    int stateEffect = 0;
};
