#pragma once

#include "foundation/records/projectile.h"
#include "foundation/scenes/services.h"
#include "weapons/missiles/missile_owner.h"
#include "weapons/tracers.h"

class ProjectileController;

/// How a missile begins: whatever launches one fills this in.
struct MissileLaunch {
    /// The missile's own copy of the record. Its kind names the template.
    Projectile projectile;
    /// Whoever fires it: a unit, mostly.
    MissileOwner owner;
    Vector3 from;
    Quaternion heading;
    /// A point to fly to, or else something to follow. With neither it flies straight on.
    std::optional<Vector3> targetPoint;
    Handle<SceneObject> targetTransform;
    /// Marks the point, and how far the blast will reach, for as long as it flies.
    bool showsCursor = false;
};

/// Where all missiles of a battle come from, and who knows which of them are in flight.
class WeaponSpawnController : public Component, public SceneService<WeaponSpawnController> {
public:
    ProjectileController& spawnProjectile(MissileLaunch launch);

    using Missiles = std::vector<ProjectileController*>;
    /// All that fly, the oldest first. The player's are those of the player's own units, not those of allies.
    Missiles getAllPlayerProjectiles(bool includeDestroyed = false) const;
    Missiles getAllEnemyProjectiles(bool includeDestroyed = false) const;
    /// The same, the nearest first.
    Missiles findPlayerProjectiles(Vector3 point, bool includeDestroyed = false) const;
    Missiles findEnemyProjectiles(Vector3 point, bool includeDestroyed = false) const;
    /// The missiles of all sides, without a copy, for those who look often. Some have ended, and some are gone.
    const std::vector<Handle<ProjectileController>>& projectiles() const { return inFlight; }

    /// All missiles go off where they are, and those that were still to leave another one never come.
    void destroyAllProjectiles(bool disableSound = false);
    void destroyProjectilesWithTag(const std::string& tag);

    /// What is seen of the rounds of all guns.
    Tracers tracers;

    void onFrame(float seconds) override;

private:
    Missiles select(const std::function<bool(const ProjectileController&)>& isWanted, bool includeDestroyed) const;

    std::vector<Handle<ProjectileController>> inFlight;
};
