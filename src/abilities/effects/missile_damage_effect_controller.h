#pragma once

#include "foundation/records/projectile.h"
#include "ships/conditions/base_status_effect_controller.h"

class ProjectileController;
struct Pose;

/// A place that is fired at: each time that a foe of the enemies is there, they send missiles, or those come out of the
/// place itself.
class MissileDamageEffectController : public BaseStatusEffectController {
public:
    /// A kind of the catalogue, and what is different about these.
    Projectile missile;
    /// Missiles are as strong as their record has it. Otherwise all have the same numbers, whatever they are.
    bool keepMissileStats = false;
    /// Missiles that come each time: drawn between these.
    int minAttacks = 1, maxAttacks = 3;
    /// An enemy fires them; when none has tubes, nothing comes. Otherwise they come out of the place itself.
    bool fireFromEnemy = true;
    /// The enemy that fires; null is any of them.
    Handle<ShipController> attacker;
    /// Missiles follow the place instead of flying to where it was.
    bool isHoming = false;
    Event<ProjectileController&> onMslLaunched;

    /// Fires at the point; without one, at the place itself.
    ProjectileController& fireAtShip(const Pose& from, std::optional<Vector3> point = {});
    /// Null when there is nobody to fire.
    ProjectileController* fireAtShipFromEnemy(ShipController* enemy);

    void fields(Fields& f) override;

private:
    void applyEffect(ShipController& unit) override;
    void removeEffect(Number) override {}
};
