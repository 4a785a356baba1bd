#pragma once

#include "engine/scene/component.h"

/// The rings below it lie on the ice around the unit above it, while that unit is selected in a running battle.
class SelectionMarker : public Component {
public:
    void onLateFrame(float seconds) override;
};
