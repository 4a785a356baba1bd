#pragma once

#include <limits>

#include "engine/base/holds.h"
#include "engine/data/per_value.h"
#include "engine/time/game_timer.h"
#include "foundation/records/damage_utils.h"
#include "foundation/records/ship.h"
#include "ships/conditions/ship_buff_controller.h"
#include "ships/conditions/status_effect.h"
#include "ships/faction.h"
#include "ships/hull/breakable_controller.h"

class ArmorController;
class ObstacleController;
class ShipAuxPowerController;
class ShipMovementController;
class ShipSubsystemsController;
class ShipThrusterController;
class ShipVeterancyController;
struct Damage;

/// A unit in a battle: ship, escape pod, fighter or structure. It stands on the root of the unit's object and is what
/// all others look for: weapons hurt it, orders go through it, and its armour, subsystems, power and engines are
/// reached from here.
class ShipController : public BreakableController {
public:
    /// The unit whose hull this is; null for anything else, also for the triggers that a unit carries.
    static ShipController* of(const Collider& collider);

    /// Becomes that ship: a copy of its own, with full hit points and all of its guns.
    void setup(const Ship& record);
    /// For developers: becomes the ship of its name as the player has made it, also on another side.
    void syncStatsWithPlayerDefault();
    /// After each `setup`: whoever fits it out from its record does it again. Whoever changes only what the record
    /// lists, its guns, missiles or modules, raises it, too.
    Event<> onSetup;
    /// A template or a map may give it one: {"extends": "enemy_hawk"}. Otherwise a unit that is called like a ship of
    /// the catalogue is that ship, "enemy_hawk" and "enemy_hawk 2" alike.
    Ship ship;
    UnitType unitType = UnitType::Ship;
    /// It is the flagship: the ship that the player flies.
    bool isPlayerPrimaryUnit = false;
    /// Leaves the model and its guns, to be looked at.
    void convertToHangarMode();

    // Whose it is. The tag "Player" marks all that the player commands; for everybody else the side counts.

    Faction faction() const { return side; }
    /// Whether the player commands it: his flagship, his squadrons, a ship that was lent to him. Allies are not his.
    bool isPlayerOwned() const;
    bool isEnemyNPC() const { return side == Faction::Enemy && !isPlayerOwned(); }
    bool isFriendlyNPC() const { return side == Faction::Friendly && !isPlayerOwned(); }
    bool isNeutralNPC() const { return !isEnemyNPC() && !isFriendlyNPC() && !isPlayerOwned(); }
    /// Changes sides: in the registry, by tag and layer, and so for all that fires at it.
    void setFaction(Faction faction);
    Event<Faction> onFactionChanged;
    /// An enemy passes for a friend of the player: nobody counts it or aims at it, and no display gives it away.
    void setDisguised(bool disguised);
    bool isDisguised() const { return disguise; }

    // Its parts; null when it has none.

    ArmorController* armorController() const { return armor.in(object()); }
    ShipAuxPowerController* apController() const { return power.in(object()); }
    ShipBuffController* buffController() const { return buffs.in(object()); }
    ShipMovementController* movementController() const { return movement.in(object()); }
    ShipSubsystemsController* subsystemsController() const { return subsystems.in(object()); }
    ShipThrusterController* thrusterController() const { return thrusters.in(object()); }
    ShipVeterancyController* veterancyController() const { return veterancy.in(object()); }
    /// What one of its statistics is multiplied by at the moment.
    float buff(BuffType type) const;

    // While anybody holds one of these, that part of the unit does nothing.

    Holds steeringOff, weaponsOff, powerOff, turretsOff, abilitiesOff, grabberOff;
    /// Whether anything causes that trouble now. A wreck has none.
    bool has(StatusEffect effect) const { return !isDestroyed && conditions[effect].held(); }

    /// Lets the whole unit rest, or work again: it does not fly, fire, mend or gather power, and nothing hurts it.
    /// Either way its orders end. Each owner switches only for itself, so the unit works again when the last of them
    /// has let go, or is gone.
    ///
    /// The holds of its parts are in the owner's name, and he may lift one again. This unit rests, but can be hurt:
    ///
    ///     unit.toggleAllShipBehaviors(*this, false);
    ///     unit.damageOff.set(*this, false);
    void toggleAllShipBehaviors(const Owner& owner, bool enabled);
    bool behaviorsEnabled() const { return !behaviorsOff.held(); }
    /// The same for its pilot and gunners alone. Those of a new unit wait until somebody has used one of the two
    /// switches.
    void setNpcEnabled(const Owner& owner, bool enabled);
    bool npcEnabled() const { return hasOrders && behaviorsEnabled() && !crewOff.held() && !isDestroyed; }
    /// The whole unit rests until this owner is gone, and stays on the chart. It is no switch: a crew that waits goes
    /// on waiting afterwards.
    void stun(const Owner& owner);
    /// Whoever is switched off is no part of the battle yet, or no longer.
    bool isOnChart() const { return object().active() && !isDeadOrDestroyed() && !offChart.held(); }
    /// It is a boat that lies still for whoever comes alongside. The player fires at none of them.
    bool canBeFetched() const;

    /// The squadron in which a craft flies; null for everybody else. Who aims at the squadron aims at each of its
    /// craft.
    Handle<SceneObject> squadron;

    /// Whether the player has chosen it for his next order.
    bool isSelected() const { return selected; }
    void setSelected(bool value);

    // Hit points.

    float currentHitPoints() const { return hitPoints; }
    /// At 0 it begins to break apart, also while `damageOff` is held: so a story sinks a ship that nothing can hurt. A
    /// value below 0 does nothing then.
    void setHitPoints(float value);
    bool isDeadOrDestroyed() const { return hitPoints <= 0 || isDestroyed; }
    /// Gives it so many hit points, but no more than a whole hull has, and tells how many these were.
    float mend(float value);
    /// Hit points that the repair kits it has taken will still give it.
    float repairsDue = 0;
    /// Whoever holds this makes it invulnerable: cut-scenes, arrivals, its own end.
    Holds damageOff;
    /// While anybody holds this, it keeps its last hit point: a story still needs it.
    Holds sinkingOff;
    /// One blow can take no more hit points than these.
    float maxSingleDmg = std::numeric_limits<float>::max();
    /// Its hit points have changed: what it has now, and the most that it can have.
    Event<float, float> onHpUpdated;
    /// Its crew reports over the radio that it is hit.
    bool playChatterOnDamageReceived = true;

    // Damage: each gives what it cost the hull in the end.

    float receive(const Damage& damage);
    /// Another ship's hull scrapes along this one.
    float onShipCollisionReceived(ShipController& other, Vector3 place);
    /// Another ship goes up beside it.
    float onShipExplosionReceived(const ShipController& exploding);
    /// A rock or a mine strikes it.
    float onObstacleCollisionReceived(ObstacleController& rock, bool disableObstacleDmg = true);
    /// Takes so many hit points, past armour and resistances; a negative value heals. `isByPlayer` says whether it
    /// counts for the player when this sinks the unit.
    float onPureDamageReceived(float value, bool shakePlayerScreen = false, std::optional<Number> sourceId = {},
                               bool isByPlayer = false);
    /// Hurts its rooms alone.
    void onSubsystemDamageReceived(const OrderedMap<SubsystemType, float>& damage, bool isByPlayer);
    Event<const ShipDamageResult&> onDamageReceived;
    /// Its hull gives way: boats leave now, and then it explodes.
    Event<> onBreakingApart;
    /// It has left the battle: its explosion is over, or it was removed. Not told when the scene ends.
    Event<> onDestroyed;

    // Where it is.

    /// Whether others have to keep clear of it. Boats, craft and wrecks are in nobody's way.
    bool needsRoom() const;
    /// Throws it aside, in units a second, and turns it, in degrees a second around each axis, whatever it does itself.
    /// Several shoves add up and die away: in all it is moved by as many units as its speed was. What is built on the
    /// ice stays.
    void shove(Vector3 velocity, Vector3 spin = {});
    /// What hauls it in calls this in every step: then it comes to lie beside that hull, and does not run into it.
    void brakeBefore(const BreakableController& hull);
    /// How fast it is thrown aside now.
    Vector3 drift() const { return shoved; }
    /// While nobody holds this, it is kept inside the battle.
    Holds boundaryOff;
    /// Whether a point lies at least so far from its hull.
    bool isPointOutsideShip(Vector3 point, float minDistance = 0, bool ignoreY = true) const;
    /// The spot of its hull that is nearest to a point.
    Vector3 nearestHull(Vector3 point) const;
    bool isOnScreen() const;

    /// The mounts of its turrets and the mouths of its missile tubes, in the order of its slots.
    const std::vector<Handle<SceneObject>>& turretSpawns() const { return mounts; }
    const std::vector<Handle<SceneObject>>& shotSpawns() const { return tubes; }

    void fields(Fields& f) override;
    void onCreate() override;
    void onFrame(float seconds) override;
    void onPhysicsStep(float seconds) override;
    void onContactStay(const Contact& contact) override;
    void onDestroy() override;

private:
    friend class UnitCondition;
    /// A component somewhere on the unit, found once.
    template <class T> struct Part {
        mutable Handle<T> known;
        T* in(const SceneObject& object) const;
    };
    void takeShape();
    void switchBehaviors(const Owner& owner, bool enabled);
    /// Switches its parts when what is asked of them has changed.
    void followSwitches();
    void updateDamageChatter();
    void credit(const Damage& damage, float value);
    /// What is left of the value behind the armour, and whether that helped.
    std::pair<float, bool> passArmor(const Damage& damage, float value);
    void countKill();
    /// Hulls are heard along each other for as long as the blows follow.
    void grind();
    void glide(float seconds);
    /// The stages of its end: see ship_destruction.cpp.
    void breakApart();
    static Routine burnOut(EvenInactive wreck);
    void onBlastTouches(Collider& other);
    void leaveBattle();

    Holds behaviorsOff, crewOff, offChart;
    bool hasOrders = false, arePartsOn = true, isCrewOn = false;
    PerValue<StatusEffect, Holds> conditions;
    bool selected = false;
    Handle<SceneObject> selector;
    std::vector<Handle<SceneObject>> mounts, tubes;
    float hitPoints = 0;
    bool isDestroyed = false, hasLeft = false;
    Faction side = Faction::Unknown;
    bool disguise = false;
    Vector3 shoved, spinning;
    GameTimer nextShipCollision;
    int grinding = 0;
    Routine grindingEnd;
    std::vector<Number> reachedByBlast;

    Part<ArmorController> armor;
    Part<ShipAuxPowerController> power;
    Part<ShipBuffController> buffs;
    Part<ShipMovementController> movement;
    Part<ShipSubsystemsController> subsystems;
    Part<ShipThrusterController> thrusters;
    Part<ShipVeterancyController> veterancy;
};
