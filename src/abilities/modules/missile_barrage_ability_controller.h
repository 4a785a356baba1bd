#pragma once

#include "abilities/modules/interactive_ability_controller.h"
#include "foundation/records/projectile.h"

class PlayerWeaponController;

/// Empties every tube of the flagship at one point of the ice. The larger its magazines, the more missiles fly. All the
/// time it loads faster, and a little more of everything.
class MissileBarrageAbilityController : public InteractiveAbilityController {
public:
    Projectile missile;
    /// How far beside the point they come down, in units.
    float accuracyVariance = 0;
    /// Rounds that each magazine holds more.
    int magSizeBonus = 0;
    /// It is about to fire these: a copy of `missile` for each use, which perks may change.
    Event<Projectile*> onBarrage;
    /// The camera of the film, which looks along one tube after the other in the film.
    Handle<SceneObject> filmCamera;

    int attackCount() const;

    void fields(Fields& f) override;
    void onStart() override;

protected:
    bool hasFilm() const override { return true; }
    Routine playFilm() override;
    Routine perform() override;

private:
    void enlargeMagazines(PlayerWeaponController& weapons) const;
    void fireFrom(const SceneObject& tube, const Projectile& kind);
};
