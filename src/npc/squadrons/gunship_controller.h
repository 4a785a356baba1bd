#pragma once

#include "engine/time/game_timer.h"
#include "npc/squadrons/fighter_controller.h"

/// A heavy craft that keeps its distance: it holds a place from which its gun just reaches the squadron's enemy, and
/// adds a homing missile to what the gun does.
class GunshipController : public FighterController {
public:
    /// Whom it shoots at from its place: the one that the squadron was sent at, or whoever came near. Null for nobody.
    ShipController* attacked() const;
    /// How far from a hull it holds that place.
    float attackRange() const;
    /// Its missiles leave after its gun has fired, which may have sunk the target.
    bool canFireMissileAt(const ShipController& target) const;

    // What its template says.

    /// The kind of its missiles, without the side: "missile_swarm". Empty is none.
    std::string missile = "missile_swarm";
    float missileDamageMultiplier = 1;
    /// What the reload time of a single missile is multiplied by. Two from both tubes take their full time.
    float missileReloadMultiplier = 1;
    /// A missile follows its target; otherwise it flies to where that was.
    bool isHomingMissile = true;
    /// How far the place from which it fires changes, to the sides and up, in units.
    Vector2 attackMovePosJitter{20, 5};

    void fields(Fields& f) override;

protected:
    void chooseFlight(Flock::Craft& craft) override;
    void setupWeapons() override;
    virtual void onFired(ShipController& target);
    /// Fires from one of its tubes, by chance.
    void fireSingleMissile(ShipController& target);
    /// Fires from all of its tubes.
    void fireDualMissiles(ShipController& target);

private:
    Vector3 calculateAttackPosition(const ShipController& target) const;
    /// Fires a missile, and gives the seconds that it takes to reload.
    float launch(ShipController& target, const SceneObject& tube);

    std::optional<Vector3> lastAttackPos;
    GameTimer nextMissileFire;
};
