#pragma once

#include "engine/scene/component.h"

/// Keeps the places below it around the player's ship, a little ahead of it: whoever sets out for one of them takes
/// ten seconds to come down.
class LandingCircle : public Component {
public:
    /// So many seconds of its way.
    float ahead = 4;

    void fields(Fields& f) override { f("ahead", ahead); }
    void onFrame(float seconds) override;
};
