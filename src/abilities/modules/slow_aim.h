#pragma once

#include "combat/player_command.h"

/// The player aims a module, or calls for support: the battle runs at half speed, and a mark lies on the ice under his
/// pointer. On a touchscreen there is none before the tap.
class SlowAim : public Aim {
public:
    /// The mark is hidden again in the end. Null is none.
    SlowAim(PointerType cursor, SceneObject* mark);
    ~SlowAim() override;

private:
    Routine follow();

    Handle<SceneObject> mark;
};
