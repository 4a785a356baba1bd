#pragma once

#include <string>

class SceneObject;
struct Ability;
struct Projectile;
struct Turret;

/// The templates of ships, missiles, turrets and modules. They bear the names that the records give their kinds: the
/// side, then the kind, "enemy_turret_flak". What is made from one is set up with a record, and the player's things
/// with his own.
class RuntimePrefabService {
public:
    /// Null when there is none of this name.
    static const SceneObject* getPrefab(const std::string& name);
    /// The name of the same kind on another side, which Constants::PREFIX_PLAYER and its like stand for; empty when
    /// that side has no such template.
    static std::string findSimilar(const std::string& name, const std::string& prefix);

    // What a new one of this kind is set up with: as the player has it, else as the catalogue does. Null for an unknown
    // kind.
    static const Projectile* projectileFor(const std::string& name);
    static const Ability* abilityFor(const std::string& name);
    /// Of those that the player owns, one has its own level and rarity.
    static const Turret* turretFor(const std::string& name, const std::string& itemId = "");
};
