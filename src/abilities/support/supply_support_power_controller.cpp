#include "abilities/support/support_power_controller.h"
#include "engine/data/ordered_map.h"
#include "engine/engine.h"
#include "engine/math/random.h"

/// Drops pickups where the player wants them.
class SupplySupportPowerController : public SupportPowerController {
public:
    /// How many of each template.
    OrderedMap<std::string, int> pickups;
    /// The supply ships come side by side, and drop all when the last one is there. Without any, nothing comes.
    int supplyShipCount = 1;
    /// The supply ships know the way: all deliveries of a battle come from the same side.
    bool keepsEntryPoint = false;
    std::string spawnEffect = "crate_burst", spawnSound = "Sound/crate_open";

    void fields(Fields& f) override {
        SupportPowerController::fields(f);
        f("pickups", pickups);
        f("supplyShipCount", supplyShipCount);
        f("keepsEntryPoint", keepsEntryPoint);
        f("spawnEffect", spawnEffect);
        f("spawnSound", spawnSound);
    }

protected:
    Routine deliver(Vector3 location) override {
        if (!keepsEntryPoint) generateNewEntryPoint();
        if (supplyShipCount <= 0) co_return;
        for (int i = 0; i < supplyShipCount - 1; ++i) performSupplyShipDropOff(placeInFormation(location, i));
        co_await performSupplyShipDropOff(placeInFormation(location, supplyShipCount - 1));
        for (auto& [pickup, count] : pickups) drop(pickup, count, location);
    }

private:
    void drop(const std::string& pickup, int count, Vector3 location) const {
        constexpr float scatter = 5, halfTurn = 180;
        for (int i = 0; i < count; ++i) {
            const Vector3 aside{Random::real(-scatter, scatter), 0, Random::real(-scatter, scatter)};
            const Vector3 turn{Random::real(-halfTurn, halfTurn), Random::real(-halfTurn, halfTurn),
                               Random::real(-halfTurn, halfTurn)};
            scene().instantiate(pickup, {.position = location + aside, .rotation = fromAngles(turn)});
        }
        engine().effects.play(spawnEffect, {.position = location});
        engine().sound.play(spawnSound, {.position = location});
    }
};
static const RegisterComponent<SupplySupportPowerController> registered;
