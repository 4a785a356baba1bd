#pragma once

#include "engine/base/holds.h"
#include "engine/scene/component.h"
#include "foundation/records/ship.h"
#include "ships/faction.h"

class ShipController;

/// The units of a battle, by side. Whoever looks for a target, an ally or the end of the battle asks here. Units belong to the
/// scene; here they are only known.
class ShipInstanceManager : public Component {
public:
    using Units = std::vector<ShipController*>;

    /// The one that the player flies; null before it is there and after it is gone.
    ShipController* playerShip() const;
    void setPlayerShip(ShipController& unit);

    /// A unit is on one side at most. Adding it twice changes nothing.
    void add(ShipController& unit, Faction faction);
    void remove(ShipController& unit);
    /// From wherever it was.
    void move(ShipController& unit, Faction faction);
    /// With the side that has changed. Whoever hears this sees the change already.
    Event<Faction> onUnitsUpdated;
    /// A unit is new, before it is on any side: difficulty and modes fit it out.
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
    ShipController* randomEnemyShip() const;
    int escapePodInstanceCount() const;

    // Whom to go for: ships and structures that live, the nearest first. A range of 0 is unlimited.

    Units findEnemyShipsByDistance(Vector3 point, float range = 0) const;
    ShipController* findClosestEnemyShip(Vector3 point, float range = 0) const;
    /// The player's ship is one of them.
    Units findFriendlyShipsByDistance(Vector3 point, float range = 0) const;
    ShipController* findClosestFriendlyShip(Vector3 point, float range = 0) const;

    /// Hides them while the battle is being introduced.
    void toggleEnemyShips(bool visible);
    /// Lets all units without a player rest, also those that are still to come, or work again when nobody else holds them.
    void toggleAllNPCs(const Owner& owner, bool enabled);

    /// What the mission sends, for waves to come.
    std::vector<Ship> enemyShipConfigs, friendlyShipConfigs;

    void onFrame(float seconds) override;

private:
    struct Entry {
        Handle<ShipController> unit;
        Faction faction;
    };
    Units byDistance(Units units, Vector3 point, float range) const;
    void switchNPCs();

    Holds npcsOff;
    bool areNPCsResting = false;
    Handle<ShipController> player;
    std::vector<Entry> entries;
};
