#pragma once

#include "engine/data/value_type.h"

class SceneObject;

/// Whose side a unit is on. Its tag and layer say the same, for turrets and physics.
NAMED_ENUM(Faction, Unknown, Neutral, Friendly, Enemy);
/// The side of an object that belongs to no unit, or to one that has just been made: by its tag and its layer.
Faction sideOf(const SceneObject& object);
/// The tag and the layer of the units on that side.
const char* tagOf(Faction side);
int layerOf(Faction side);
/// Whether the two fight each other. Nobody fights neutrals, but a missile that meets one hurts it.
inline bool isHostile(Faction one, Faction other) {
    return (one == Faction::Enemy && other == Faction::Friendly) ||
           (one == Faction::Friendly && other == Faction::Enemy);
}

NAMED_ENUM(UnitType, Ship, EscapePod, Fighter, Structure);
