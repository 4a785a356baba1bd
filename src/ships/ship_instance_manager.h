#pragma once

#include <span>

#include "engine/base/holds.h"
#include "engine/scene/component.h"
#include "foundation/records/ship.h"
#include "foundation/scenes/services.h"
#include "ships/faction.h"

class ShipController;

/// The units of a battle, by side. Whoever looks for a target, an ally or the end of the battle asks here. Units belong
/// to the scene; here they are only known.
class ShipInstanceManager : public Component, public SceneService<ShipInstanceManager> {
public:
    using Units = std::vector<ShipController*>;
    /// The player's ship; null outside of a battle, before it is there and after it is gone.
    static ShipController* flagship() { return instance() ? instance()->playerShip() : nullptr; }

    /// The one that the player flies; null before it is there and after it is gone.
    ShipController* playerShip() const;
    void setPlayerShip(ShipController& unit);
    /// The player flies another ship now.
    Event<ShipController&> onPlayerShipChanged;
    /// The record of the player's ship, also after its end; null before there was one.
    const Ship* playerShipRecord() const;
    /// The hit points that the player's ship has left; 0 after its end.
    float playerHitPoints() const;
    /// All living units that the player commands, the flagship first.
    Units playerShips() const;
    /// There is a new flagship, or a new enemy.
    Event<> onEnemyOrPlayerChanged;

    /// A unit is on one side at most. Adding it twice changes nothing.
    void add(ShipController& unit, Faction faction);
    void remove(ShipController& unit);
    /// The same for one that gets away, or is taken aboard: a player who aimed at it gets the enemy nearest to him
    /// instead.
    void withdraw(ShipController& unit);
    /// Takes a unit over to that side, from whichever it was on.
    void move(ShipController& unit, Faction faction);
    /// This side has got or lost a unit. Whoever hears this sees the change already.
    Event<Faction> onUnitsUpdated;
    /// A unit is new, and has the side that it was sent for: difficulty and modes fit it out.
    Event<ShipController&> onSpawned;
    /// An enemy, or the player's ship, is out of the battle: it may be over.
    Event<> onDecisiveLoss;

    /// In the order in which they came, dying ones and structures included.
    Units units(Faction faction) const;
    int enemyInstanceCount() const { return int(units(Faction::Enemy).size()); }
    bool hasEnemies() const { return enemyInstanceCount() > 0; }
    /// Ships alone, and only the living.
    Units activeEnemyShips() const;
    bool hasActiveEnemyShips() const { return !activeEnemyShips().empty(); }
    /// Boats that count for a side; they are neutral unless their ship says otherwise.
    int escapePodInstanceCount() const;

    // Whom to go for: ships and structures that live, the nearest first, and of equally near ones the first to come. A
    // range of 0 is unlimited.

    Units findEnemyShipsByDistance(Vector3 point) const;
    ShipController* findClosestEnemyShip(Vector3 point, float range = 0) const;
    /// Whom a click there is for: the enemy whose hull is seen there, or else the closest, if she is in range.
    ShipController* findClickedEnemyShip(Vector3 point, float range) const;
    /// -1 when there is none.
    float findClosestEnemyShipDistance(Vector3 point, float range = 0) const;
    /// The player's ship is not among them.
    Units findFriendlyShipsByDistance(Vector3 point) const;
    /// The player's ship may be the one.
    ShipController* findClosestFriendlyShip(Vector3 point, float range = 0) const;
    /// On any side, without the player's ship and without these.
    ShipController* findClosestShip(Faction side, Vector3 point,
                                    std::span<const ShipController* const> exclude = {}) const;

    /// Shows or hides all enemies: they are not seen while the battle is being introduced.
    void toggleEnemyShips(bool visible);
    /// Lets all units without a player rest, also those that are still to come, or work again when nobody else holds
    /// them.
    void toggleAllNPCs(const Owner& owner, bool enabled);
    bool areNPCsOff() const { return npcsOff.held(); }

    /// The ships that the mission sends, as its text has them. Scripts send those of `mission()`, which the difficulty
    /// has changed.
    std::vector<Ship> enemyShipConfigs, friendlyShipConfigs;
    /// Where units appear that are not told where.
    std::vector<Handle<SceneObject>> enemySpawnPoints, friendlySpawnPoints;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;

private:
    struct Entry {
        Handle<ShipController> unit;
        Faction faction;
    };
    void switchNPCs();
    /// A player without a target gets one as soon as there is an enemy.
    void offerTarget();

    Holds npcsOff;
    bool areNPCsResting = false;
    Handle<ShipController> player;
    std::optional<Ship> lostPlayer;
    std::vector<Entry> entries;
};
