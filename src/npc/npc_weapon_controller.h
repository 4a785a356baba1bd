#pragma once

#include <deque>
#include <optional>

#include "engine/math/colour.h"
#include "engine/time/game_timer.h"
#include "foundation/records/npc_behavior.h"
#include "weapons/base_weapon_controller.h"

class RingRenderer;

NAMED_ENUM(NPCAttackMode, Attack, Defend);

/// Fires the missiles of a ship without a player. In every frame its aggression decides by the dice whether it attacks
/// or defends. Once it has reloaded, it fires a whole volley at where its target is, or one interceptor at the nearest
/// missile that it has not yet answered. It has no magazines to fill: it fires until a kind is spent. The unit's record
/// counts with it, so that a unit which is fitted out anew has no more missiles than before.
class NPCWeaponController : public BaseWeaponController {
public:
    using BaseWeaponController::setup;
    /// Another behaviour than the one that the unit's record has at the start.
    void setup(const NPCBehavior& behavior) { ownBehavior = behavior; }
    const NPCBehavior& npcBehavior() const;
    /// Takes aboard what the unit's record lists now.
    void setupWeaponPrefabs();

    NPCAttackMode mode() const { return currentMode; }
    ShipController* targetShip() const { return target.get(); }
    /// It has another target now: null when nobody is left, or when it has changed sides and looks anew.
    Event<ShipController*> onTargetChanged;

    /// Selects one of the kinds that are left: the first that comes up by its frequency, or else any. None when all are
    /// spent.
    void selectCurrentWeapon();
    WeaponMagazine* selectedWeapon();
    /// How far it fires that kind, in units.
    float getWeaponRange(const Projectile& kind) const { return kind.range * npcBehavior().rangeMultiplier; }
    /// How far it fires the selected kind, in units.
    float currentWeaponRange();
    /// Null when nothing leaves: none is selected, or the point is out of range or inside the own hull.
    ProjectileController* fireCurrentWeaponAt(Vector3 point);

    /// Seconds from being switched on, or from the end of `weaponsOff`, to the first shot.
    float startDelay = 5;
    /// Seconds between two looks for a better target.
    float targetSwitchInterval = 10;
    /// How likely it goes for the player's ship instead of a nearer one.
    float playerFocusPriority = 1;
    /// The size of volleys that its behaviour has, `maxOrvikCount`, is multiplied by this.
    float maxOrvikMultiplier = 1;
    bool ignoreWeaponRanges = false;
    /// The kinds that enemies and friends fire at missiles, as the catalogue calls them. Without one they do not
    /// intercept.
    std::string interceptorProjectileEnemy, interceptorProjectileFriendly;
    /// A ring shows how far it fires: in the first colour while its target is inside.
    bool attackRangeVisualized = false;
    Colour activeColor, inactiveColor;
    /// Marks the points that it fires at.
    bool debug = false;

    void fields(Fields& f) override;
    void onEnable() override;
    void onDisable() override;
    void onStart() override;
    void onFrame(float seconds) override;

private:
    bool isTargetShipValid() const;
    void setClosestShipAsTarget();
    void setTarget(ShipController* unit);
    void attack();
    Vector3 aimPoint();
    void defend();
    ProjectileController* closestUnansweredProjectile() const;
    /// Starts to reload and gives the missile, unless it cannot fire there.
    std::optional<MissileLaunch> load(const Projectile& kind, Vector3 point);
    void updateAreaVisualization(float seconds);

    std::optional<NPCBehavior> ownBehavior;
    NPCAttackMode currentMode = NPCAttackMode::Attack;
    Handle<ShipController> target;
    bool hasSelection = false;
    /// It fires nothing before this: see `startDelay`.
    GameTimer start;
    GameTimer nextFire, nextTargetSwitch;
    /// The missiles that it has sent an interceptor at, the newest last.
    std::deque<Number> excludeProjectileIDs;
    Handle<RingRenderer> areaVisualizer;
    float areaDampVelocity = 0;
};
