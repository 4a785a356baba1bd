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
    /// As strong as its record has it. Otherwise all have the same numbers, whatever they are.
    bool keepMissileStats = false;
    int minAttacks = 1, maxAttacks = 3;
    /// From any of them, unless one is named; with none that has tubes, nothing comes.
    bool fireFromEnemy = true;
    Handle<ShipController> attacker;
    /// They follow the place instead of flying to where it was.
    bool isHoming = false;
    Event<ProjectileController&> onMslLaunched;

    /// Without a point, at the place.
    ProjectileController& fireAtShip(const Pose& from, std::optional<Vector3> point = {});
    /// Null when there is nobody to fire.
    ProjectileController* fireAtShipFromEnemy(ShipController* enemy);

    void fields(Fields& f) override;

private:
    void applyEffect(ShipController& unit) override;
    void removeEffect(Number) override {}
};
