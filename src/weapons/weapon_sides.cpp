/*
 * Builds each mask once, on the first call, and returns it by value, so that no caller can change
 * the shared one.
 */
#include "weapons/weapon_sides.h"

#include "foundation/constants.h"

LayerMask WeaponSides::units() {
    static const LayerMask all{Constants::Layer::EnemyShip, Constants::Layer::FriendlyShip, Constants::Layer::Default};
    return all;
}

LayerMask WeaponSides::unitsAndObstacles() {
    static const LayerMask all{Constants::Layer::EnemyShip, Constants::Layer::FriendlyShip, Constants::Layer::Default,
                               Constants::Layer::Obstacle};
    return all;
}
