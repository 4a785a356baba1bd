#pragma once

#include "engine/scene/component.h"
#include "engine/sound/sound.h"

/// Something on an object that is heard: the hum of an engine, a siren, the click of a button. A loop ends when the
/// component or its object is no longer active; anything else is heard to its end.
class SoundPlayer : public Component {
public:
    /// Its path without the ending: "Sound/ship_frigate_loop".
    std::string clip;
    SoundChannel channel = SoundChannel::Effects;
    /// May change while it plays.
    float volume = 1;
    bool loop = false;
    bool playsOnEnable = true;
    /// It is heard from the place of its object, and not everywhere alike.
    bool inWorld = true;

    /// Plays the clip from its beginning. A loop that plays goes on.
    void play();
    void stop(float seconds = 0);
    bool playing() const;
    /// How long the clip is, in seconds.
    double length() const;

    void fields(Fields& f) override;
    void onCreate() override;
    void onEnable() override;
    void onFrame(float seconds) override;
    void onDisable() override;

private:
    int played = 0;
    float volumeNow = 1;
};
