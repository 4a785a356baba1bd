#pragma once

#include "combat/battle_chatter_service.h"
#include "engine/base/holds.h"
#include "engine/scene/component.h"
#include "engine/time/game_timer.h"
#include "foundation/records/fighter.h"
#include "npc/squadrons/fighter_formation.h"
#include "npc/squadrons/fighter_group_docking_controller.h"
#include "npc/squadrons/flock.h"
#include "ships/faction.h"

class FighterController;
class ShipCarrierController;
class ShipController;
class TargetScan;

/// A squadron: several craft that take orders as one unit. It stands where its leader is. He follows a point that goes
/// to where the squadron was sent, as fast as he can fly, and the others fly beside him. What comes into the zone
/// around that point they fight: then they break out of the formation and swarm. It lives as long as one of them does.
///
/// Its template is called like its craft, "interceptor_group". Whoever makes one adds it to FighterGroups when it
/// should be known to the battle.
class FighterGroupController : public Component {
public:
    struct Order {
        /// The name of its kind in the catalogue.
        std::string kind;
        Faction faction = Faction::Friendly;
        /// The player commands it. Otherwise it fights for its side by itself.
        bool isPlayerOwned = false;
        Vector3 place;
        Quaternion rotation = {};
        /// Craft in the squadron; 0 is as many as its kind has.
        int count = 0;
    };
    /// Makes a squadron. All its craft are there, in formation.
    static FighterGroupController& create(const Order& order);
    /// The same for a player's squadron that has no carrier. It is one of his units at once.
    static FighterGroupController& spawnStandalonePlayerFighterGroup(const std::string& kind, Vector3 place);
    /// Nobody would load it again, so it needs no ammunition; nor can it dock.
    void doWithoutCarrier();

    /// Its own copy of the record.
    Fighter fighter;
    /// The icon of the support power by which the player has called it, if he has.
    std::string icon;
    Faction faction() const { return side; }
    bool isPlayerOwned() const;

    // Its craft.

    /// The living ones. The first of them leads.
    std::vector<FighterController*> fighters() const;
    FighterController* leaderFighter() const;
    /// From its leader to its sign: halfway to who flies beside him. He himself is not seen when he is above the friend
    /// whom they guard.
    Vector3 wayToSign() const;
    /// Who reports for it on the radio.
    ChatterInfo::Speaker speaker() const;
    /// How many craft it began with.
    int flockSize() const { return fullSize; }
    /// Whether it has left its hangar, at least with its first craft.
    bool isOut() const;
    /// Where most of it is.
    Vector3 middle() const { return flock.craft.empty() ? transform().position() : flock.centre(); }
    // Hit points and rounds of all its craft together.

    float currentHp() const;
    float maxHp() const { return fullHp; }
    int totalAmmo() const;
    int maxAmmo() const;
    /// Flies its craft.
    Flock flock;

    // Orders.

    /// Sends it to a point of the ice. A player's squadron attacks the enemy who is there, or offers to land on its
    /// carrier.
    void moveTo(Vector3 point);
    void attack(SceneObject& target);
    void cancelMove();
    void cancelAttack();
    /// Whoever is nearest to a point of those that it may attack: a ship within 15 units, or a squadron within 25.
    SceneObject* findAttackTargetAround(Vector3 point) const;
    /// Whom the player means with a point: squadrons, which are small, before ships. Null when he means the point.
    SceneObject* targetOfOrder(Vector3 point) const;
    /// After every order that was accepted.
    Event<> onMoveStart;
    Event<> onMoveEnd;
    /// Whom it was sent at, or whom it guards.
    SceneObject* focusTarget() const { return ordered.get(); }
    /// The same when that is a ship, and null otherwise.
    ShipController* focusTargetShip() const;
    bool isOrderedToAttack() const { return ordered && !isEscorting; }
    std::optional<Vector3> moveDestinationPos() const { return destination; }
    /// Seconds since the order that it follows; 0 without one.
    float currentMoveDuration() const { return moveDuration; }

    /// Until the next order it stays with a friend, and fights whoever comes near him.
    void guard(SceneObject& friendly);
    SceneObject* guarded() const { return isEscorting ? ordered.get() : nullptr; }

    // How it fights.

    UnitStance currentStance() const { return stance; }
    /// The bolder it is, the wider are its zone and its formation, and the farther off are the ships that its guns
    /// reach. On the defensive it goes for missiles first, if its guns can hurt them. Whoever guards a friend stays
    /// aggressive.
    void setCurrentStance(UnitStance stance);
    /// The same by order of the player, who hears that it has changed.
    void orderStance(UnitStance stance);
    /// Whom it is fighting now: a unit or a missile.
    SceneObject* dogfightTarget() const { return prey.get(); }
    /// Whom it has an eye on while it stays with a friend and has nobody to fight.
    SceneObject* watched() const { return threat.get(); }
    // Whoever comes into this zone is fought.
    Vector3 zoneMiddle() const { return station; }
    float zoneRadius() const { return reach; }
    /// Whether it has somebody before it, or has just lost him, or is being shot at.
    bool isInCombat() const { return inCombat; }
    /// Whether it waits in its formation.
    bool isIdle() const { return idle; }

    // Home.

    Handle<ShipCarrierController> carrierController;
    FighterGroupDockingController docking{*this};

    /// While anybody holds this, nobody hurts it.
    Holds damageOff;
    /// While anybody holds this, it does nothing, and nobody hurts it.
    Holds behaviorsOff;

    /// The place of a craft in the formation.
    struct Slot {
        Vector3 place;
        /// How fast that place moves, in units a second.
        Vector3 velocity;
        /// Where the formation looks.
        Vector3 heading;
    };
    Slot getFormationPosition(const FighterController& fighter) const;

    // What its template says.

    /// The template of its craft.
    std::string prefab;
    /// It makes its craft when it starts, by itself.
    bool spawnOnStart = false;
    /// It goes for those on its own side alone: it mends them.
    bool attackFriendlyOnly = false;
    /// The radius of its zone while it is aggressive, in units.
    float engagementZoneWide = 70;
    /// The radius of its zone while it is on the defensive, in units.
    float engagementZoneFocus = 35;
    FighterFormation::Measure formation;

    void fields(Fields& f) override;
    void onStart() override;
    void onPhysicsStep(float seconds) override;
    void onFrame(float seconds) override;
    void onDestroy() override;

    /// Makes its craft, as many as it is told or as its kind has.
    void spawnFighters(int count = 0);

private:
    friend class FighterGroupDockingController;
    void bury();
    void end();
    void followSwitches();
    void lookAround();
    void updateCombat();
    void updateIdle();
    void followOrders(float seconds);
    void obey();
    void leaveFriend();
    float zoneOf(UnitStance wanted) const;
    void forgetOrders();
    float speed() const;
    void measureCraft();
    void fly(float seconds);

    Faction side = Faction::Neutral;
    /// In the order of the flock's craft.
    std::vector<Handle<FighterController>> members;
    /// The point that its leader follows, in the middle of its zone. It goes with him while somebody carries him.
    Vector3 station;
    std::shared_ptr<TargetScan> scan;
    float fullHp = 0, lastHp = 0;
    int fullSize = 0;

    Handle<SceneObject> ordered, prey, threat;
    /// The side of whomever it was sent at. When he changes sides, the order is over.
    Faction orderedSide = Faction::Neutral;
    bool isEscorting = false;
    std::optional<Vector3> destination;
    float moveDuration = 0;

    UnitStance stance = UnitStance::Defensive;
    float reach = 0;
    bool inCombat = false, idle = false, isResting = false;
    bool wasImmune = false, wasUnarmed = false;
    GameTimer nextCombatChange;
    Vector3 lastStation;
};
