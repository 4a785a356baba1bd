#pragma once

#include "engine/scene/component.h"

/// The edge of a play area: destroys what leaves the trigger on its object.
/// Nothing in the game uses it at present.
class DestroyByBoundary : public Component {
public:
    void onContactExit(const Contact& contact) override;
};
