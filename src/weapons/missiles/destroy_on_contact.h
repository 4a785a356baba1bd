#pragma once

#include "engine/scene/component.h"

/// Ends every missile that touches its collider: a rock, a shield, the wall of a hangar.
class DestroyOnContact : public Component {
public:
    void onContactEnter(const Contact& contact) override;
};

/// Takes whatever touches its collider out of the scene: the floor under everything.
class DestroyAnyOnContact : public Component {
public:
    void onContactEnter(const Contact& contact) override;
};
