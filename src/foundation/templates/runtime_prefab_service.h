#pragma once

#include <string>

struct Ability;
struct Projectile;
struct Turret;

/// Which record a missile, turret or module is made with. The sides have their own makes of one kind, whose names begin
/// with the side: "player_turret_flak", "enemy_turret_flak".
class RuntimePrefabService {
public:
    // The same kind as another side has it, which Constants::PREFIX_PLAYER and its like stand for; null when it has
    // none.
    static const Projectile* findSimilarWeapon(const std::string& name, const std::string& prefix);
    static const Turret* findSimilarTurret(const std::string& name, const std::string& prefix);

    // What a new one of this kind is set up with: as the player has it, else as the catalogue does. Null for an unknown
    // kind.
    static const Projectile* projectileFor(const std::string& name);
    static const Ability* abilityFor(const std::string& name);
    /// The same for a turret. The one that the player owns under this `itemId` has its own level and rarity.
    static const Turret* turretFor(const std::string& name, const std::string& itemId = "");
};
