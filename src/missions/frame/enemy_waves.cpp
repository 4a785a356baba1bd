#include "missions/frame/enemy_waves.h"

#include <algorithm>
#include <limits>

#include "battle/battle_state_service.h"
#include "battle/field/solar_flare_hazard_controller.h"
#include "battle/mission_config_service.h"
#include "engine/base/log.h"
#include "engine/math/random.h"
#include "missions/frame/capture_zone_controller.h"
#include "missions/frame/landing_circle.h"
#include "missions/frame/mission_helper_controller.h"
#include "npc/npc_movement_controller.h"
#include "ships/flight/ship_arrival.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"
#include "weapons/in_area.h"

static const RegisterComponent<EnemyWaves> registered;

static constexpr int framesBetweenLooks = 30;
/// A spawn point is taken while a ship is nearer than this, and how far beside its point a ship lands at most.
static constexpr float clearance = 75, jitter = 5;
/// A wave takes the places that are nearest to where the player is going. This many of them it leaves free, so that
/// nobody knows which.
static constexpr size_t placesLeftFree = 3;
/// Units around a spawn point in which there is no rock and no fire.
static constexpr float roomToLand = 20;
/// How likely it is that a ship which has landed goes for the places of the mission instead of a ship.
static constexpr float interestOnNormal = 0.5f, interestOnHard = 0.8f;

static const Mission& mission() { return MissionConfigService::instance()->missionConfig; }
static ShipInstanceManager& units() { return MissionConfigService::instance()->shipManager(); }

void EnemyWaves::fields(Fields& f) {
    f("maxConcurrentEnemies", maxConcurrentEnemies);
    f("infiniteEnemySpawn", infiniteEnemySpawn);
    f("enemyWaves", enemyWaves);
    f("waveSizeMin", waveSizeMin);
    f("waveSizeMax", waveSizeMax);
    f("waveIntervalMin", waveIntervalMin);
    f("waveIntervalMax", waveIntervalMax);
    f("firstWaveMax", firstWaveMax);
    f("firstInterval", firstInterval);
    f("heavyWave", heavyWave);
    f("canSpawnEnemyWaves", canSpawnEnemyWaves);
}

void EnemyWaves::hurry() {
    waveIntervalMin /= 2;
    waveIntervalMax /= 2;
    maxConcurrentEnemies = int(std::ceil(maxConcurrentEnemies * 1.5));
}

/// How many raiders a ship stands for, by its hull.
static float weightOf(const Ship& ship) {
    constexpr float hullOfRaider = 115;
    // A run toughens its enemies from sector to sector; that makes the raiders no fewer.
    const Ship* plain = Ship::named(ship.prefabName);
    return (plain ? *plain : ship).getMaxHp() / hullOfRaider;
}

bool EnemyWaves::isHeavy(const Ship& ship) {
    constexpr float leastRaiders = 5;
    return weightOf(ship) > leastRaiders;
}

std::vector<Ship> EnemyWaves::takeHeavyShips(std::vector<Ship>& kinds) const {
    std::vector<Ship> heavy;
    if (!heavyWave || std::ranges::all_of(kinds, isHeavy)) return heavy;
    std::ranges::copy_if(kinds, std::back_inserter(heavy), isHeavy);
    std::erase_if(kinds, isHeavy);
    return heavy;
}

bool EnemyWaves::isHeavyWave(int number) const {
    std::vector<Ship> kinds = mission().enemies;
    return heavyWave == number && !takeHeavyShips(kinds).empty();
}

void EnemyWaves::suit(std::vector<Ship> ships) {
    if (ships.empty()) return;
    takeHeavyShips(ships);
    float root = 0, lightest = std::numeric_limits<float>::max();
    for (const Ship& ship : ships) {
        root += std::sqrt(weightOf(ship)) / float(ships.size());
        lightest = std::min(lightest, weightOf(ship));
    }
    // One heavy kind of ship counts for less among light ones, or the light ones would come one by one.
    const float weight = std::max(1.f, root * root);
    auto meanSize = [this] { return float(waveSizeMin + std::max(waveSizeMin, waveSizeMax - 1)) / 2; };
    float total = float(enemyWaves) * meanSize();
    for (int* count : {&waveSizeMin, &waveSizeMax, &maxConcurrentEnemies})
        *count = std::max(1, int(std::lround(float(*count) / weight)));
    // The ships of a light first wave count for no more than they are.
    if (firstWaveMax) total -= std::min(meanSize(), float(*firstWaveMax)) * std::max(1.f, lightest);
    enemyWaves = std::max(1, int(firstWaveMax.has_value()) + int(total / weight / meanSize()));
}

bool EnemyWaves::areCleared() const { return isFinalWave() && !units().hasActiveEnemyShips(); }

void EnemyWaves::onFrame(float) {
    if (!clock().everyGameFrames(framesBetweenLooks) || isFinalWave() ||
        !BattleStateService::instance()->gameDidStart())
        return;
    bool isDue = nextEnemyWave.isDue(clock()) || !units().hasActiveEnemyShips();
    if (isDue && units().enemyInstanceCount() < maxConcurrentEnemies) spawnEnemyWave();
}

EnemyWaves::Ships EnemyWaves::spawnEnemyWave() {
    if (!canSpawnEnemyWaves) return {};
    const float interval = Random::real(waveIntervalMin, waveIntervalMax);
    nextEnemyWave = {clock(), currentEnemyWave == 0 ? std::max(interval, firstInterval) : interval};
    const std::vector<Ship> ships = drawShips();
    std::vector<Vector3> points = freeSpawnPoints();
    if (ships.empty() || points.empty()) {
        const size_t all = MissionHelperController::placesIn(require<MissionHelperController>().enemyShipSpawns).size();
        const std::string taken = "spawns: " + std::to_string(all) + ", unavailable: " + std::to_string(all);
        logWarning(title() + " WARNING - spawnEnemyWave: " +
                   (ships.empty() ? "no ships to spawn!" : "no available spawn points! " + taken));
        return {};
    }
    points.resize(std::min(points.size(), ships.size() + placesLeftFree));
    Random::shuffle(points);
    Ships wave;
    for (size_t i = 0; i < std::min(ships.size(), points.size()); ++i) {
        wave.push_back(&ShipSpawnService::spawnUnit(Faction::Enemy, ships[i], {.position = points[i]}, {}));
        sendIn(*wave.back(), points[i]);
    }
    ++currentEnemyWave;
    if (isHeavyWave(currentEnemyWave)) singleOut(*wave.front());
    constexpr double longestDuel = 120;
    if (isHeavyWave(currentEnemyWave) || isHeavyWave(currentEnemyWave + 1)) nextEnemyWave = {clock(), longestDuel};
    onWaveSpawned.raise(wave);
    return wave;
}

std::vector<Ship> EnemyWaves::drawShips() const {
    std::vector<Ship> kinds = mission().enemies, drawn;
    if (kinds.empty()) return {};
    const std::vector<Ship> heavy = takeHeavyShips(kinds);
    if (isHeavyWave(currentEnemyWave + 1)) return {Random::pick(heavy)};
    int size = Random::whole(waveSizeMin, waveSizeMax);
    if (firstWaveMax && currentEnemyWave == 0) {
        size = std::min(size, *firstWaveMax);
        kinds = {*std::ranges::min_element(kinds, {}, &Ship::maxHitPoints)};
    }
    for (int i = 0; i < size; ++i) drawn.push_back(Random::pick(kinds));
    return drawn;
}

/// Her guns reach far: they rest until she has landed and can be hurt, too. Whoever has a larger hull than the player's
/// ship has left the difference in another fight. His upgrades are his own.
void EnemyWaves::singleOut(ShipController& heavy) {
    heavy.turretsOff.hold(heavy);
    constexpr double warningSeconds = 4;
    MissionHelperController::presentQuickAlert("msg_heavy_wave", warningSeconds);
    if (const ShipController* flagship = ShipInstanceManager::flagship())
        heavy.setHitPoints(std::min(heavy.currentHitPoints(), flagship->ship.getMaxHp(false)));
}

void EnemyWaves::sendIn(ShipController& unit, Vector3 point) {
    const float interest = mission().difficulty == MissionDifficulty::Normal ? interestOnNormal : interestOnHard;
    point += Vector3{Random::real(-jitter, jitter), 0, Random::real(-jitter, jitter)};
    ShipArrival::animateShipSpawn(unit, point, {.delay = 0}, [unit = Handle(unit), interest] {
        if (!unit) return;
        unit->setNpcEnabled(*unit, true);
        unit->turretsOff.set(*unit, false);
        if (auto* pilot = unit->get<NPCMovementController>()) pilot->orders.placePriority = interest;
    });
}

/// The spawn points that are free, the nearest to the player's way first. Whoever came down at a buoy would have taken
/// it before anybody could say a word.
std::vector<Vector3> EnemyWaves::freeSpawnPoints() const {
    const auto* fire = scene().first<SolarFlareHazardController>();
    std::vector<Vector3> points;
    for (const Pose& place : MissionHelperController::placesIn(require<MissionHelperController>().enemyShipSpawns))
        if (NPCMovementController::isPointInNPCBoundary(place.position, nullptr) &&
            !containsShipAroundPoint(place.position, clearance) &&
            !(fire && fire->reaches(place.position, roomToLand)) &&
            !CaptureZoneController::isAnyAt(scene(), place.position, roomToLand) &&
            ShipArrival::isSafeSpawnPoint(place.position, {}, roomToLand))
            points.push_back(place.position);
    std::ranges::sort(points, {},
                      [there = LandingCircle::meetingPlace()](Vector3 point) { return distance(point, there); });
    return points;
}

bool EnemyWaves::containsShipAroundPoint(Vector3 point, float radius) const {
    return std::ranges::any_of(InArea(point, radius).units, [](const ShipController* unit) {
        return unit->unitType == UnitType::Ship && unit->faction() != Faction::Neutral;
    });
}
