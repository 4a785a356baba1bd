#include "weapons/weapon_sides.h"

#include "foundation/constants.h"

int WeaponSides::layerOf(Faction side) {
    static const int enemy = layerNumber(Constants::Layer::EnemyShip),
                     friendly = layerNumber(Constants::Layer::FriendlyShip),
                     neutral = layerNumber(Constants::Layer::Default);
    return side == Faction::Enemy ? enemy : side == Faction::Friendly ? friendly : neutral;
}

LayerMask WeaponSides::units() {
    static const LayerMask all{Constants::Layer::EnemyShip, Constants::Layer::FriendlyShip, Constants::Layer::Default};
    return all;
}

LayerMask WeaponSides::unitsAndObstacles() {
    static const LayerMask all{Constants::Layer::EnemyShip, Constants::Layer::FriendlyShip, Constants::Layer::Default,
                               Constants::Layer::Obstacle};
    return all;
}
