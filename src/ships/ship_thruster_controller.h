#pragma once

#include "engine/scene/component.h"

/// A ship's engines as one sees and hears them: flames at its nozzles that grow with the speed, an afterburner for those in a
/// hurry, and jets ahead when it brakes.
class ShipThrusterController : public Component {
public:
    /// Until the braking that follows.
    void playAccelerationEffects();
    /// Ends an afterburner within so many seconds, with the brakes on.
    void playDecelerationEffects(float duration);
    bool isPlayingAccelerationFx() const { return afterburner; }

    /// Fighters have 1, capital ships 4.
    int size = 2;
    std::string sound, accelerationSound;

    void fields(Fields& f) override { f("size", size), f("sound", sound), f("accelerationSound", accelerationSound); }
    void onFrame(float seconds) override;
    void onDisable() override;

private:
    struct Flame {
        int node, effect;
    };
    void burn(const std::string& kind, float power);
    void putOut();

    std::vector<Flame> flames;
    std::string burning;
    bool afterburner = false;
    int hum = 0;
    Routine braking;
};
