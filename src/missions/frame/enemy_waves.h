#pragma once

#include <optional>

#include "engine/scene/component.h"
#include "engine/time/event.h"
#include "engine/time/game_timer.h"

class ShipController;
struct Ship;

/// Sends the mission's enemies in waves, beside the script of a mission. A wave comes when its time has come, or at
/// once when the field is clear of enemy ships, but never into a crowd. Its ships are drawn from the mission's list,
/// and each drops onto a free one of the script's `enemyShipSpawns`, the nearer ones first.
class EnemyWaves : public Component {
public:
    /// No wave comes while there are so many enemies, of whatever kind.
    int maxConcurrentEnemies = 5;
    /// Waves never end. Otherwise they end after `enemyWaves`.
    bool infiniteEnemySpawn = true;
    int enemyWaves = 5;
    /// Ships in a wave: at least the one and below the other, or exactly both.
    int waveSizeMin = 0, waveSizeMax = 0;
    /// Seconds from one wave to the next: drawn between these.
    float waveIntervalMin = 0, waveIntervalMax = 0;
    /// Whoever needs a moment to look around gets it, however dangerous the place is: at most so many ships come first,
    /// the lightest there are, and nobody else for so many seconds. Without a number the first wave is like the others.
    std::optional<int> firstWaveMax;
    float firstInterval = 0;
    /// Among light ships a heavy one is a fight of her own: the wave of this number is one of them, alone. Before and
    /// after her, nobody comes for two minutes unless the field is clear. Without a number heavy ships come like others.
    std::optional<int> heavyWave;
    /// A mission sets this when its fight begins.
    bool canSpawnEnemyWaves = false;

    /// For dangerous places: waves follow each other in half the time, and half as many more may be there at once.
    void hurry();
    /// For the ships that it draws from: its numbers are meant for raiders, and the heavier others are, the fewer come.
    void suit(std::vector<Ship> ships);

    /// Whether such a ship is a fight of its own, and no raider.
    static bool isHeavy(const Ship& ship);

    using Ships = std::vector<ShipController*>;
    /// Sends a wave now, whatever is on the field. Ships for which there is no place stay away, and a wave without any
    /// does not count. All waves come from here, so a mission with waves of its own derives from this.
    virtual Ships spawnEnemyWave();
    /// How many waves have come.
    int currentEnemyWave = 0;
    bool isFinalWave() const { return !infiniteEnemySpawn && currentEnemyWave >= enemyWaves; }
    /// Whether the last wave has come, and no enemy ship is left.
    bool areCleared() const;
    /// A wave comes. Its ships are still on their way down: the moment to give them orders, or to warn of them.
    Event<const Ships&> onWaveSpawned;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;

private:
    /// Draws the ships of the next wave.
    std::vector<Ship> drawShips() const;
    /// Takes the heavy ships out of light ones, where there is a `heavyWave` for them.
    std::vector<Ship> takeHeavyShips(std::vector<Ship>& kinds) const;
    bool isHeavyWave(int number) const;
    void singleOut(ShipController& heavy);
    std::vector<Vector3> freeSpawnPoints() const;
    bool containsShipAroundPoint(Vector3 point, float radius) const;
    void sendIn(ShipController& unit, Vector3 point);

    GameTimer nextEnemyWave;
};
