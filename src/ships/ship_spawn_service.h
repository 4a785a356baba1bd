#pragma once

#include <functional>

#include "foundation/records/ship.h"
#include "ships/faction.h"

class ShipController;
struct Pose;

/// Puts units into a battle from their records.
class ShipSpawnService {
public:
    /// Room that a ship needs around it.
    static constexpr float safeRadius = 10;

    struct Options {
        /// The unit is added to the ShipInstanceManager, and so known to everybody who looks for targets.
        bool addToInstances = true;
        /// The unit drops onto the ice from above the edge of the field, instead of being there.
        bool animate = false;
        /// Units take the places by chance; otherwise the first one takes the first, and so on.
        bool shuffleLocations = false;
        /// When something is in the way, the unit comes beside its place.
        bool spawnSafely = false;
        /// The name of another template than the one that the record names.
        std::string prefabName = {};
        std::function<void(ShipController&)> onArrived = {};
    };

    /// Reads what these will be made of. Behind a loading screen nobody waits for that; in a battle he would.
    static void prepare(const std::vector<Ship>& records);
    /// The player's ship as it is saved, unless it is told which, from the template that its record names, unless it is
    /// told which.
    static ShipController& spawnPlayerShip(Vector3 place, const Ship* record = nullptr,
                                           const std::string& prefabName = "");
    /// In the order of the records, each with a copy of its own. Without locations they take the battle's spawn points
    /// of their side. A record without a template throws, and so does a lack of places; those before it stay.
    static std::vector<ShipController*> spawnUnits(Faction faction, const std::vector<Ship>& records,
                                                   const std::vector<Pose>& locations, const Options& options);
    static ShipController& spawnUnit(Faction faction, const Ship& record, const Pose& location, const Options& options);

    /// The units that the mission lists. Friends always come beside what is in their way.
    static std::vector<ShipController*> spawnEnemyUnitsForMission(const std::vector<Pose>& locations,
                                                                  const Options& options);
    static std::vector<ShipController*> spawnFriendlyUnitsForMission(const std::vector<Pose>& locations,
                                                                     Options options);
};
