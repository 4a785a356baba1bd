#include <algorithm>

#include "abilities/modules/ability_controller.h"
#include "engine/math/random.h"
#include "ships/flight/ship_arrival.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"

/// A ship without a player calls in another one of its side, from those that the mission lists: never one of its own
/// kind, and none that would call in turn.
class SpawnNPCAbilityController : public AbilityController {
public:
    /// The ship that comes. When it is empty, any kind comes that the mission has for this side.
    Ship shipToSpawn;
    /// How far from the caller the ship lands.
    float spawnRadius = 50;
    int maxSpawnCount = 1;
    int spawnCount() const { return called; }
    /// Shown while it can still call.
    Handle<SceneObject> indicator;

    void fields(Fields& f) override {
        AbilityController::fields(f);
        f("shipToSpawn", shipToSpawn);
        f("spawnRadius", spawnRadius);
        f("maxSpawnCount", maxSpawnCount);
        f("indicator", indicator);
    }

    void onFrame(float seconds) override {
        if (indicator) indicator->setActive(called < maxSpawnCount);
        if (called < maxSpawnCount) AbilityController::onFrame(seconds);
    }

protected:
    Routine perform() override {
        constexpr float flightSeconds = 5;
        const Faction side = ship().faction();
        if (called >= maxSpawnCount || (side != Faction::Friendly && side != Faction::Enemy)) return {};
        ++called;
        const std::vector<Ship> choice = candidates();
        if (choice.empty()) return {};
        const Vector2 beside = Random::onCircle(spawnRadius);
        const Vector3 here = ship().transform().position(), place = here + Vector3{beside.x, 0, beside.y};
        ShipController& help =
            ShipSpawnService::spawnUnit(side, Random::pick(choice), {here, ship().transform().rotation()}, {});
        ShipArrival::animateShipSpawn(help, place, {.duration = flightSeconds, .delay = 0},
                                      [help = Handle<ShipController>(help)] {
                                          if (help) help->setNpcEnabled(*help, true);
                                      });
        return {};
    }

private:
    std::vector<Ship> candidates() const {
        if (!shipToSpawn.prefabName.empty()) return {shipToSpawn};
        const auto* registry = ShipInstanceManager::instance();
        if (!registry) return {};
        std::vector<Ship> list =
            ship().faction() == Faction::Enemy ? registry->enemyShipConfigs : registry->friendlyShipConfigs;
        std::erase_if(list, [this](const Ship& other) {
            return other.prefabName == ship().ship.prefabName ||
                   other.display.nameOrUnknown() == ship().ship.display.nameOrUnknown() ||
                   std::ranges::count(other.abilityLoadout, ability.prefabName, &AbilityInventoryItem::prefabName);
        });
        return list;
    }

    int called = 0;
};
static const RegisterComponent<SpawnNPCAbilityController> registered;
