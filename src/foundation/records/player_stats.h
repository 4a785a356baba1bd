#pragma once

#include "foundation/records/ship.h"

/// What the player has done in all battles.
struct PlayerStats {
    double totalGametime = 0;  // seconds
    int escapePodsSpawned = 0, escapePodsCaptured = 0;
    int projectileHits = 0;
    /// By the name of the missile.
    OrderedMap<std::string, int> projectilesFired;
    int projectilesIntercepted = 0;
    double damageDealt = 0, damageTaken = 0;
    int enemyShipKills = 0, enemyFighterKills = 0, escapePodKills = 0, structureKills = 0;
    double armorDamageDealt = 0;
    int armorsBroken = 0;
    double subsystemDamageDealt = 0;
    int subsystemsDisabled = 0, subsystemsImpaired = 0;
    int pickupsCollected = 0;
    int highestCombo = 0;
    double averageAccuracy = 0;
    /// Battles by the name of the ship.
    OrderedMap<std::string, int> shipsUsed;

    /// Empty when there is none.
    std::string favoriteShip() const;
    std::optional<ShipType> favoriteShipType() const;
    std::string favoriteProjectile() const;
    int totalProjectilesFired() const;
    void fields(Fields& f);
};

/// What happened in one battle.
struct BattleSession {
    float gameTime = 0;  // seconds
    int escapePodsSpawned = 0, escapePodsCaptured = 0;
    float escapeTimerTotalDuration = 0, escapeTimerRemainingDuration = 0;  // seconds
    int maxComboCount = 0;
    int projectileHits = 0, projectilesIntercepted = 0;
    float damageDealt = 0, damageTaken = 0;
    /// Hit points of the flagship that a mission's story takes, however well the player fights. They cost no grade.
    float hullTakenByStory = 0;
    int enemyShipKills = 0, enemyFighterKills = 0, escapePodKills = 0, structureKills = 0;
    float armorDamageDealt = 0;
    int armorsBroken = 0;
    float subsystemDamageDealt = 0;
    int subsystemsDisabled = 0, subsystemsImpaired = 0;
    int pickupsCollected = 0;
    /// The name of each missile that the player fired, in order.
    std::vector<std::string> projectilesFired;
};
