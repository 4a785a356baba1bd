#pragma once

#include "engine/scene/component.h"

/// Keeps the places below it around the player's ship, a little ahead of it.
class LandingCircle : public Component {
public:
    /// Where to meet it: whoever sets out now takes ten seconds to come down. The middle of the battle without a
    /// flagship.
    static Vector3 meetingPlace();

    void onFrame(float seconds) override;
};
