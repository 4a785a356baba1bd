#pragma once

#include <memory>

#include "engine/time/game_timer.h"
#include "foundation/records/bullet.h"
#include "foundation/records/turret.h"
#include "ships/conditions/ship_buff_controller.h"
#include "ships/faction.h"

class ObstacleController;
class ProjectileController;
class ShipController;
class TargetScan;
class TurretEffects;

/// An automatic gun on its mount. Nobody aims it: it picks a ship, a missile or a rock in the kill zone before it,
/// turns there, and fires whenever it is loaded. The player's target is its own as soon as it can reach it. Whether it
/// hits is decided by its accuracy and the target's evasion.
///
/// The kill zone is a box as deep as its range, and ends where the range does. Its template gives the gun its
/// looks, see TurretEffects, and its class: other kinds of guns derive from this one.
class TurretController : public Component {
public:
    /// Becomes that gun, with a copy of its own. May be called again at any time.
    void setup(const Turret& record) { turret = record; }
    Turret turret;
    /// The unit gives it its side and its buffs, and the guns in a unit's slots share a scan. One without a unit has
    /// the side that its tag and its layer say.
    void mountOn(ShipController& unit, std::shared_ptr<TargetScan> sharedScan = nullptr);
    ShipController* owner() const;
    Faction faction() const;
    /// Whether it works: it is enabled, and its unit does not hold `turretsOff`.
    bool isManned() const;

    /// The damage and the range of this gun alone are multiplied by these, on top of the buffs of its unit.
    float dmgMultiplier = 1, rangeMultiplier = 1;
    /// The part of its range within which it fires at ships.
    float shipRangeMultiplier = 1;
    /// What its record's damage is multiplied by, in all.
    float strength() const { return multiplier(BuffType::TurretDamage) * dmgMultiplier; }
    float range() const { return turret.range * multiplier(BuffType::TurretRange) * rangeMultiplier; }
    float shipRange() const { return range() * shipRangeMultiplier; }
    float calculateChanceToHit(float targetEvasion) const;
    /// The kill zone is so many ranges wide, and so many high.
    static constexpr float zoneWidth = 1.6f, zoneHeight = 1;

    // It has at most one target: two of the three are null.
    ShipController* currentTargetShip() const;
    /// Nothing in the game uses it at present.
    ProjectileController* currentTargetProjectile() const;
    /// Nothing in the game uses it at present.
    ObstacleController* currentTargetObstacle() const;
    void clearCurrentTarget();
    /// The direction of its barrel in the world.
    Vector3 barrelDirection() const { return transform().rotation() * barrel; }
    /// Whether what it does may be on the screen.
    bool isSeen() const;
    /// Whether it has reloaded since its last shot.
    bool isLoaded() const;

    /// The ships and missiles that it may fire at, and that stand in its kill zone now.
    struct Targets {
        std::vector<ShipController*> ships;
        std::vector<ProjectileController*> missiles;
        bool empty() const { return ships.empty() && missiles.empty(); }
    };
    Targets inKillZone();
    /// The spot of a hull that its shots strike: the nearest one.
    Vector3 getImpactPoint(const ShipController& ship) const;

    /// Fires at once, and without a miss, at everything in the kill zone. Tells whether there was anything; no answer
    /// when that is not known yet, because a bullet is under way, or when the gun rests.
    virtual std::optional<bool> fireImmediate(bool ignoreKillboxEnabledState = false, bool playFireFx = true);
    /// One shot comes home. A miss does nothing to the hull, but still wears the armour.
    virtual void fireAtShip(ShipController& ship, bool guaranteeHit);
    virtual void fireAtProjectile(ProjectileController& missile, bool guaranteeHit);
    void fireAtObstacle(ObstacleController& obstacle);
    Event<ShipController&> onFiredAtShip;
    Event<ProjectileController&> onFiredAtProjectile;
    Event<ObstacleController&> onFiredAtObstacle;

    // What its template says.

    /// Its shots at ships take their time, and count when they touch: see TurretBullet.
    bool useBullet = false;
    Bullet bullet;
    bool checkRange = true, checkFacingTarget = true;
    /// Seconds that it lets pass between two looks, beside the usual ones.
    float triggerCheckDelay = 0;
    /// Shows its zone and its targets, and logs its shots.
    bool debug = false;

    void fields(Fields& f) override;
    void onCreate() override;
    void onFrame(float seconds) override;
    void onDisable() override;

protected:
    virtual bool canFireAtShip(const ShipController& ship) const;
    virtual bool canFireAtProjectile(const ProjectileController& missile) const;
    bool canFireAtObstacle(const ObstacleController& obstacle) const;
    /// Begins every shot: with the reload, flash and sound.
    virtual void performPrefire(bool playFireFx);

    float multiplier(BuffType type) const;
    float chanceToHit(const ShipController& ship) const;
    TurretEffects* effects = nullptr;

private:
    /// Calls one of the three for everything in the kill zone that it may fire at.
    void eachInKillZone(const auto& onShip, const auto& onMissile, const auto& onObstacle);
    void chooseTarget();
    Component* currentTarget() const;
    bool isTargetInRange(Vector3 from, Vector3 targetPosition) const;
    /// Of all ships, only those of its own side are in the way.
    bool hasLineOfSight(const ShipController& ship) const;

    /// Where on the target it aims. It keeps to that for a second, whatever the target does.
    Vector3 getCompensatedTargetPoint(Vector3 targetPosition);
    /// Turns towards a direction in the space of the mount.
    void turnBarrel(Vector3 direction, float seconds);
    void fireAtTarget();
    void showHit(const ShipController& ship, Vector3 point);
    void showMiss(Vector3 targetPosition);
    void logShot(const SceneObject& target, float damage, float chance) const;

    Handle<ShipController> carrier, targetShip;
    Handle<ProjectileController> targetProjectile;
    Handle<ObstacleController> targetObstacle;
    Faction ownSide = Faction::Neutral;
    std::shared_ptr<TargetScan> scan;
    /// The direction of its barrel in the space of the mount.
    Vector3 barrel = forward;
    /// The direction that the model shows; small turns are not worth showing.
    Vector3 shownBarrel = forward;
    Vector3 currentCompensatedTargetPoint;
    GameTimer nextFire, nextTriggerStay, nextTargetCompensation;
};
