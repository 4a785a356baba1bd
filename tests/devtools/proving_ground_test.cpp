#include "devtools/proving_ground/sparring_hull.h"
#include "devtools/proving_ground/sparring_pilot.h"
#include "engine/drawing/model_renderer.h"
#include "engine/files/resources.h"
#include "engine/math/random.h"
#include "tests/engine/recorder.h"

using ProvingGround = EngineTest;

TEST_F(ProvingGround, FleetsFightAndLoseShips) {
    Random::seed(1);
    Engine battle(resources::templateFolders());
    battle.scenes.change("proving_ground");
    battle.runFrames(2);
    std::map<std::string, int> lost;
    Scope listener;
    for (SparringPilot* ship : battle.scene().all<SparringPilot>()) {
        const std::string& side = layerName(ship->object().layer);
        lost[side] += 0;
        ship->require<SparringHull>().broken.subscribe(listener, [&] { ++lost[side]; });
    }
    EXPECT_EQ(lost.size(), 2u);
    EXPECT_TRUE(battle.runUntil([&] { return std::ranges::all_of(lost, [](auto& side) { return side.second > 1; }); }, 90));
    battle.runFrames(20 * 60);
    auto ships = battle.scene().all<SparringPilot>();
    EXPECT_GE(ships.size(), 12u) << "who is lost is replaced";
    for (SparringPilot* ship : ships) EXPECT_LT(length(ship->transform().position()), 300) << ship->object().name << " has left the battle";
}

TEST_F(ProvingGround, PartsStandWhereTheModelHasAPlaceForThem) {
    game.templates.add("gun", R"({ "components": { "ModelRenderer": { "model": "turret_cannon" } } })");
    game.templates.add("flame", "{}");
    game.templates.add("talon", R"({ "components": {
        "ModelRenderer": { "model": "player_talon" },
        "SparringFittings": { "templates": { "turret": ["gun", "flame"], "engine": ["flame"] } } } })");
    SceneObject& talon = game.scene().instantiate("talon", {.position = {0, 0, 100}});
    auto& hull = talon.require<ModelRenderer>();
    std::string parts;
    for (int i = 1; SceneObject* part = talon.at("turret_" + std::to_string(i)); ++i) {
        parts += part->get<ModelRenderer>() ? "gun " : "flame ";
        EXPECT_LT(distance(part->transform.position(), hull.placeOf(part->name).position), 1e-3f) << part->name;
    }
    EXPECT_EQ(parts, "gun flame gun flame ") << "four mounts take two templates in turn";
    EXPECT_EQ(talon.at("turret_1")->require<ModelRenderer>().materials, "player_talon") << "guns wear the paint of their ship";
    EXPECT_TRUE(talon.at("engine_1"));
}
