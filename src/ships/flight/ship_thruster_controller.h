#pragma once

#include "engine/base/holds.h"
#include "engine/data/per_value.h"
#include "ships/ship_part.h"

/// The groups of a ship's nozzles. Back and BackFast are the same ones, with and without the afterburner; the jets on
/// either side burn as Left or Right, or turn it.
NAMED_ENUM(ThrustDirection, Front, Back, BackFast, Clockwise, CounterClockwise, Left, Right);

/// A ship's engines as one sees and hears them. They follow what the ship does: flames at its stern from an order until
/// it has arrived, which die down while it coasts, jets at its sides in a turn and ahead when it brakes, and an
/// afterburner for those in a hurry.
class ShipThrusterController : public ShipPart {
public:
    /// Lights the afterburner, which burns until `playDecelerationEffects`, whatever has stopped the ship's steering,
    /// and although the ship rests.
    void playAccelerationEffects();
    /// Ends an afterburner within so many seconds, with the brakes on.
    void playDecelerationEffects(float duration);
    bool isPlayingAccelerationFx() const { return afterburner; }
    /// How hard that group burns now, 0 to 1.
    float power(ThrustDirection direction) const { return groups[direction].power; }
    /// For whoever moves the ship without its pilot: while anybody holds a group, it burns as hard as the newest hold
    /// says, from 0 to 1.
    Holds& driven(ThrustDirection direction) { return groups[direction].driven; }

    /// The size of its flames: fighters have 1, capital ships 4.
    int size = 2;
    /// The names of the engines' hum, and of what the afterburner adds to it.
    std::string sound, accelerationSound;

    void fields(Fields& f) override {
        f("size", size);
        f("sound", sound);
        f("accelerationSound", accelerationSound);
    }
    void onFrame(float seconds) override;
    void onDisable() override;

private:
    struct Group {
        float power = 0;
        std::vector<int> flames;
        Holds driven;
    };
    Routine brake(float duration);
    void burn(ThrustDirection direction, float power);
    void setLoudness(float loudness);
    /// How loud its engines are, as a part of the player's: those of others are heard less.
    float share() const;

    PerValue<ThrustDirection, Group> groups;
    bool afterburner = false;
    Routine braking;
    /// What is left of the braking, from 1 to 0.
    float brakesLeft = 0;
    int hum = 0;
    float volume = 0;
};
