#pragma once

#include "abilities/modules/interactive_ability_controller.h"
#include "foundation/records/projectile.h"

/// Throws bombs that sit on the hull, one after the other, those nearest to the enemy first. Each flies to a point
/// somewhere around him, over whatever is in between, and a ring shows how far it will reach there. With the next use
/// all of them are back in their places.
class BombLaunchAbilityController : public InteractiveAbilityController {
public:
    Projectile bomb;
    /// How many are thrown in one use, if there are so many.
    int count = 3;
    /// Seconds from one to the next.
    double interval = 1;
    /// How far beside the enemy they fall at most.
    float spread = 85;
    /// Its children are the bombs on the hull. Their places are in half lengths of it.
    Handle<SceneObject> bombs;

    void fields(Fields& f) override;
    void onStart() override;

protected:
    bool isForFlagship() const override { return true; }
    Routine perform() override;

private:
    void showAll();
    void launch(SceneObject& from);
};
