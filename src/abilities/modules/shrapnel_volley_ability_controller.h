#pragma once

#include "abilities/modules/aimed_turret_fire_ability_controller.h"

/// A broadside at close quarters: its guns hurt the more the nearer somebody is, and clouds of splinters stay on the
/// ice before the ship for a while.
class ShrapnelVolleyAbilityController : public AimedTurretFireAbilityController {
public:
    /// What its gun does to a ship at the muzzle.
    float minDamage = 0, maxDamage = 0, critChance = 0, critMultiplier = 1, armorDamage = 0;

    std::string hazardTemplate = "shrapnel_hazard";
    struct Hazards {
        int hazardCount = 0;
        /// Seconds that a cloud stays.
        float hazardDuration = 0;
        /// The part of its hit points that a ship loses when it comes in.
        float hazardShipDmg = 0;
        /// Added to what a ship's speeds are multiplied by while it is inside.
        float hazardShipSpeedMultiplier = 0;
        void fields(Fields& f);
    } hazards;
    /// It is about to leave these clouds: a copy of `hazards` for each use, which perks may change.
    Event<Hazards*> onScatter;
    /// A cloud at this place has ended.
    Event<Vector3> onHazardEnded;

    void fields(Fields& f) override;
    void onStart() override;

protected:
    Routine perform() override;

private:
    void strike(ShipController& unit);
    Routine scatterHazards();
    Routine leaveHazard(Vector3 place, Hazards values);
    bool isNextToTheLeft = false;
};
