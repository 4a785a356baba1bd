#pragma once

#include "abilities/modules/stat_changes.h"
#include "engine/effects/effects.h"
#include "engine/scene/component.h"
#include "engine/time/game_timer.h"
#include "foundation/records/ability.h"

class ShipController;

/// A module aboard a ship. For as long as it is there it changes the ship's statistics; and when it is used, it takes
/// auxiliary power, does something for a while, and needs its time until it can be used again.
///
/// Many modules are this class with other numbers in their template. Those that do more derive from it and say what in
/// `perform`. A use is a routine and holds all that it changes in its locals: so everything is as before however it
/// ends, by itself, by another use, or with the ship.
class AbilityController : public Component {
public:
    /// This module's own copy.
    Ability ability;
    /// Nobody presses its button: it uses itself now and then.
    bool isAutoUse = false;

    /// The ship that has this module. For one of a squadron the leader stands in.
    virtual ShipController& ship() const;

    /// Uses it, as its button does. False when that is refused.
    virtual bool use();
    bool canUse() const;
    /// Whether the ship lets its modules rest, or has no power for those that do nothing without it.
    bool isDisabled() const;
    /// Auxiliary power that a use takes, as things are now.
    float apCost() const;
    bool hasEnoughAp() const;

    /// How long a use lasts, in seconds.
    float duration() const { return ability.duration * durationMultiplier; }
    float durationMultiplier = 1;
    bool isActive() const { return activation.running(); }
    /// Whether the player has pressed its button, and it waits for a point of the ice.
    virtual bool isAiming() const { return false; }

    /// From the beginning of a use to the next one, in seconds.
    float cooldownDuration() const;
    /// Seconds until it is ready for the next use.
    float remainingCooldownTime() const;
    /// The same as a part of the whole cooldown, from 1 to 0.
    float remainingCooldown() const;
    void resetCooldown();
    /// It is used, and its cooldown begins.
    Event<> onCooldownStarted;

    // What its template says.

    /// What it does to the ship's statistics all the time.
    StatChanges passive;
    /// What it does to them during a use.
    StatChanges whileActive;
    /// Seconds between two uses that nobody has asked for, on top of the cooldown.
    float minAutoUseDelay = 1, maxAutoUseDelay = 6;
    /// The effect around the ship when it is used; empty is none.
    std::string startEffect = "module_start";
    /// The effect around the ship for as long as a use lasts; empty is none.
    std::string activeEffect;
    /// The sound of a use; empty is the one that is called like the module.
    std::string activeSound;

    void fields(Fields& f) override;
    void onEnable() override;
    void onStart() override;
    void onFrame(float seconds) override;
    void onDisable() override;

protected:
    /// Pays, and begins.
    virtual void activate();
    void startCooldown();
    void spendAp();
    /// Does the module's work. What it does before is undone first.
    void begin();
    virtual StatChanges changesWhileActive() const { return whileActive; }
    /// What else it does during a use. It may take longer than that; whoever works all the time stops at `activeUntil`.
    virtual Routine perform() { return {}; }
    /// The end of the use.
    GameTimer activeUntil;

    /// What a use adds to what the ship's speed is multiplied by: at least this much, and the more, the faster the ship
    /// is.
    float speedBonus(float least) const;
    /// The volume of its sounds: the player's own are heard above the rest.
    float loudness() const;
    void playSound(const std::string& name, float volume = 1) const;
    /// Shakes the picture for a player who looks at this ship.
    void shakeView(float amplitude, float frequency, float seconds) const;
    /// How strong `activeEffect` is, from 0 to 1.
    void setGlow(float power);

private:
    Routine run();

    Routine activation;
    std::vector<StatBuff> passiveBuffs;
    GameTimer cooldown, nextUse;
    /// Seconds of the cooldown that runs.
    float cooldownLength = 0;
    int glow = 0;
};

/// For effects around a whole unit, in the light of its side.
fx::Setting around(const ShipController& unit);

/// For as long as one of these lives, the ship's engines burn as hard as they can, and then it brakes.
class Afterburner {
public:
    explicit Afterburner(ShipController& ship);
    Afterburner(const Afterburner&) = delete;
    ~Afterburner();

private:
    Handle<ShipController> ship;
};

/// For as long as one of these lives, a module steers the ship, and its pilot has to wait. He takes over a ship that
/// goes nowhere.
class Helm : public Scope {
public:
    explicit Helm(ShipController& ship);
    ~Helm() override;

private:
    Handle<ShipController> ship;
};
