/*
 * Translates between a side and the tag and layer that mark it on scene objects.
 */
#include "ships/faction.h"

#include "engine/physics/layers.h"
#include "engine/scene/scene_object.h"
#include "foundation/constants.h"

Faction sideOf(const SceneObject& object) {
    const std::string& layer = layerName(object.layer);
    // The player's tag outweighs the layer: with it, even an object on the enemy layer is
    // friendly.
    if (object.tag == Constants::Tag::Player) return Faction::Friendly;
    if (object.tag == Constants::Tag::Enemy || layer == Constants::Layer::EnemyShip) return Faction::Enemy;
    return layer == Constants::Layer::FriendlyShip ? Faction::Friendly : Faction::Neutral;
}

// Neutral and Unknown share the fallback, here and in layerOf.
const char* tagOf(Faction side) {
    return side == Faction::Enemy      ? Constants::Tag::Enemy
           : side == Faction::Friendly ? Constants::Tag::Player
                                       : Constants::Tag::Untagged;
}

int layerOf(Faction side) {
    // The layer numbers are looked up once, at the first call.
    static const int enemy = layerNumber(Constants::Layer::EnemyShip),
                     friendly = layerNumber(Constants::Layer::FriendlyShip),
                     neutral = layerNumber(Constants::Layer::Default);
    return side == Faction::Enemy ? enemy : side == Faction::Friendly ? friendly : neutral;
}
