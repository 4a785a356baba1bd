#pragma once

#include "foundation/records/mission.h"
#include "foundation/records/serializable_vector3.h"

/// The runs of the Outlaws mode: a ship crosses sector after sector, from node to node and from battle to battle.
namespace Outlaws {

/// A place on the map of a sector, as it is saved.
struct MapNode {
    static constexpr int FUEL_COST_NORMAL = 8;
    static constexpr int FUEL_COST_BOSS = 15;

    std::string nodeName;
    SerializableVector3 nodePos;
    /// Fuel to get there.
    int cost = 0;
    std::vector<Modifier> modifiers;
    /// The battle that waits there; none at the start.
    std::optional<Mission> mission;
    /// The nodes it is linked with, and where they are: towards the start and towards the boss.
    OrderedMap<std::string, SerializableVector3> backwardNeighbors, forwardNeighbors;
    void fields(Fields& f);
};

/// The fog of a sector.
struct EnvParticleParams {
    int maxParticles = 0;
    float orbitalYConstant = 0;
    SerializableVector3 velocityOverLifeTimeConstant;
    void fields(Fields& f);
};

struct Sector {
    static constexpr int MAX_SECTORS_TUTORIAL = 1;
    static constexpr int MAP_SIZE_TUTORIAL = 5;
    static constexpr int MAP_SIZE_NORMAL = 7;
    static constexpr int MAP_SIZE_HARD = 9;
    static constexpr int MAP_SIZE_ONESHOT = 10;
    static constexpr int MAX_THREAT = 10;

    /// A number, and the key of what it is called: "4037-KX sector_kettle_ness".
    std::string name;
    int initialThreatLevel = 0;
    int threatLevel = 0;
    std::string skyboxName;
    std::string environmentFxName;
    std::optional<EnvParticleParams> envParams;
    /// The name of the node on which the ship stands.
    std::string currentLocation;
    /// The start comes first, the boss last.
    std::vector<MapNode> map;

    /// "4037-KX Kettle Ness", in the player's language.
    std::string displayName() const;
    /// Null when there is none.
    const Mission* bossMission() const;
    bool didReachEnd() const;
    /// The node where this mission is fought; null when there is none.
    const MapNode* findNode(const Mission& mission) const;
    void fields(Fields& f);
};

/// A run. One without a sector is none.
struct Session {
    OutlawsGameMode gameMode = OutlawsGameMode::Unknown;
    int totalSectors = 0;
    int shipKills = 0;
    int missions = 0;
    int completeMissions = 0;
    double totalMoney = 0;
    /// The code of the last boss, so that the next one is another.
    std::string previousBoss;
    std::string currentShip;
    /// Damage stays from battle to battle.
    float currentShipHp = 0;
    std::optional<Sector> currentSector;

    bool isEmpty() const { return !currentSector; }
    void fields(Fields& f);
};

}  // namespace Outlaws
