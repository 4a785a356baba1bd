#pragma once

#include "engine/scene/component.h"

/// Ends every missile that touches its collider: a rock, a shield, the wall of a hangar.
class DestroyOnContact : public Component {
public:
    void onContactEnter(const Contact& contact) override;
};

/// Takes whatever touches its collider out of the scene: the floor under everything.
/// Nothing in the game uses it at present.
class DestroyAnyOnContact : public Component {
public:
    void onContactEnter(const Contact& contact) override;
};
