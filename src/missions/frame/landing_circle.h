#pragma once

#include "engine/scene/component.h"

/// Keeps the places below it around the player's ship, a little ahead of it.
class LandingCircle : public Component {
public:
    /// Where to meet the player's ship: whoever sets out now takes ten seconds to come down. Without a flagship, the
    /// middle of the battle.
    static Vector3 meetingPlace();

    void onFrame(float seconds) override;
};
