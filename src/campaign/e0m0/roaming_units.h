#pragma once

#include "engine/scene/component.h"
#include "foundation/records/ship.h"
#include "missions/frame/moored_names.h"

class ShipController;
enum class Faction;

/// The other ships of a great battle. Whenever one side has none left, the next ones drop onto the ice, drawn from
/// those that the mission lists. Those of the enemy leave the player alone, and are no targets for him, until he
/// strikes one with a missile: from then on they fight each other.
class RoamingUnits : public Component {
public:
    // The map: its children are the places of each.
    Handle<SceneObject> enemyShipSpawns, friendlyShipSpawns;
    Handle<SceneObject> enemyCarrierSpawn, friendlyCarrierSpawn;
    Ship enemyCarrier, friendlyCarrier;

    /// How many ships come at a time, on each side. Phones have fewer.
    static int maxRoamingNpcCount();
    /// Looks from now on whether a side needs more.
    void start();
    void stop() { refilling.stop(); }
    /// Sends one carrier of each side, with their squadrons.
    void spawnRoamingCarriers();

    /// Both sides go for this unit. The next enemies come down at the places around it, open to the player's fire.
    void setPrize(ShipController& unit, SceneObject& surroundings);

    MooredNames enemyNames{"e0m0_enemy_ship_names"};

    using Units = std::vector<ShipController*>;
    /// Sends so many different ships at the most. Those who are not `animated` are there at once, and wait for orders.
    Units spawn(Faction side, int count, bool animated, Handle<SceneObject> places = {});
    /// The guns of this unit are only heard from afar.
    static void muffle(ShipController& unit);
    /// While they are not there, they are out of the player's sight and at rest, and nobody else comes.
    void toggle(bool areThere);
    /// The living ones of a side.
    Units of(Faction side) const;
    /// All but so many of a side leave the battle: friends in flames, enemies without a trace.
    void thinOut(Faction side, int left);
    /// All leave without a trace, while nobody looks.
    void clear();

    void fields(Fields& f) override;

private:
    Routine refill();
    void settle(ShipController& unit);
    void hide(ShipController& enemy);
    void reveal(ShipController& enemy);
    void goForPrize(ShipController& unit);

    Routine refilling;
    bool areAway = false;
    std::vector<Handle<ShipController>> sent, carriers;
    Handle<ShipController> prize;
};
