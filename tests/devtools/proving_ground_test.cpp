/*
 * Lets the fleets of the scene proving_ground fight until both sides have had a loss, then waits
 * for twenty living ships at once as a sign that losses are made good.
 */
#include "engine/files/resources.h"
#include "engine/math/random.h"
#include "ships/ship_controller.h"
#include "tests/engine/recorder.h"

using ProvingGround = EngineTest;

TEST_F(ProvingGround, FleetsFightAndWhoIsLostIsReplaced) {
    Engine battle(resources::templateFolders());
    battle.scenes.change("proving_ground");
    battle.runFrames(2);
    std::map<Faction, int> lost{{Faction::Friendly, 0}, {Faction::Enemy, 0}};
    Scope listener;
    // Subscribes to those present after two frames; the loss of later arrivals is not counted.
    for (ShipController* ship : battle.scene().all<ShipController>())
        ship->onDestroyed.subscribe(listener, [&lost, side = ship->faction()] { ++lost[side]; });
    EXPECT_TRUE(battle.runUntil([&] { return lost[Faction::Friendly] > 0 && lost[Faction::Enemy] > 0; }, 240));
    auto isFighting = [](ShipController* unit) {
        return unit->unitType == UnitType::Ship && !unit->isDeadOrDestroyed();
    };
    EXPECT_TRUE(battle.runUntil(
        [&] { return std::ranges::count_if(battle.scene().all<ShipController>(), isFighting) == 20; }, 60));
}
