#pragma once

#include "engine/scene/component.h"

/// Makes the engine do what the player has set, from the start of the game on and whenever the settings are saved: the
/// window, the quality of the picture, the volumes, the language. It also keeps the texts on the screen true to the
/// ship's name.
class SettingsListener : public Component {
public:
    void onCreate() override;

private:
    void apply();
    void refreshTexts();
};
