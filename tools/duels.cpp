// How the ships of the catalogue do against each other, as battles that are really played: who wins, how often, how
// long it takes and what it costs. The bot flies the player's ship as it comes, on Normal. So the figures compare ships
// and weapons; how a fight feels is for players to say.

#include <cstdio>

#include "battle/battle_state_service.h"
#include "battle/mission_config_service.h"
#include "battle/mission_difficulty_service.h"
#include "devtools/bot/bot_player.h"
#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/files/resources.h"
#include "engine/interface/interface.h"
#include "engine/math/random.h"
#include "foundation/interface_texts.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"

struct Result {
    bool isWon = false;
    double seconds = 0;
    /// Of the player's ship, from 0 to 1.
    float hullLeft = 0;
};

static const Ship& shipNamed(const std::string& name) {
    if (const Ship* ship = Ship::named(name)) return *ship;
    throw std::runtime_error("there is no ship " + name);
}

/// A battle with its screen, because that is what the bot plays on, but without a mission.
static const char* const duel = R"({ "children": {
    "services": { "extends": "BattleServices", "components": {
        "MissionConfigService": { "setsTheStage": false }, "BattleEndService": null } },
    "interface": { "extends": "BattleUI" } } })";

static Result fight(const std::string& player, const std::string& enemy, int enemies, uint64_t seed) {
    constexpr double longest = 300;
    constexpr float firstEnemies = 140;
    Random::seed(seed);
    Engine game(resources::templateFolders());
    game.interface = std::make_unique<ui::Interface>(game);
    InterfaceTexts::provide(*game.interface);
    game.templates.add("duel", duel);
    game.scene().instantiate("duel");
    MissionConfigService& config = *MissionConfigService::instance();
    config.missionConfig.difficulty = MissionDifficulty::Normal;
    config.missionConfig.skipAllIntro = true;
    ShipInstanceManager& units = config.shipManager();

    auto& ship = ShipSpawnService::spawnPlayerShip({}, &shipNamed(player));
    Ship foe = MissionDifficultyService::applyToEnemies({shipNamed(enemy)}, MissionDifficulty::Normal).front();
    for (int i = 0; i < enemies; ++i)
        ShipSpawnService::spawnUnit(Faction::Enemy, foe,
                                    {.position = {float(i * 30 - (enemies - 1) * 15), 0, firstEnemies}}, {});
    game.runUntil([] { return BattleStateService::instance()->gameDidStart(); }, longest);
    units.toggleAllNPCs(units, true);
    game.scenes.lasting().create("bot").add<BotPlayer>();
    const double start = game.clock.gameSeconds;
    game.runUntil([&] { return ship.isDeadOrDestroyed() || !units.hasActiveEnemyShips(); }, longest);
    float left = std::max(0.f, ship.currentHitPoints() / ship.ship.getMaxHp());
    return {!units.hasActiveEnemyShips() && left > 0, game.clock.gameSeconds - start, left};
}

static void print(const std::string& player, const std::string& enemy, int enemies, int battles) {
    int won = 0;
    double seconds = 0;
    float lost = 0;
    for (int i = 0; i < battles; ++i) {
        Result result = fight(player, enemy, enemies, uint64_t(i + 1));
        won += result.isWon;
        seconds += result.seconds / battles;
        lost += (1 - result.hullLeft) / float(battles);
    }
    std::printf("%-16s %d x %-24s %3d %% won, %4.0f s, %3.0f %% of the hull lost\n", player.c_str(), enemies,
                enemy.c_str(), won * 100 / battles, seconds, double(lost) * 100);
    std::fflush(stdout);
}

/// tools/duels [player's ship] [enemy] [how many] [battles]; without a word, ships against their equals.
int main(int count, char** arguments) try {
    logOnlyErrors();
    auto number = [&](int i, int otherwise) { return count > i ? std::stoi(arguments[i]) : otherwise; };
    if (count > 2) {
        print(arguments[1], arguments[2], number(3, 1), number(4, 10));
        return 0;
    }
    for (auto [player, enemy] : {std::pair{"player_talon", "enemy_peregrine_pmc"},
                                 {"player_orca", "enemy_buzzard"},
                                 {"player_ironclad", "enemy_hawk"},
                                 {"player_tiamat", "enemy_condor"},
                                 {"player_proteus", "enemy_drone_carrier"}})
        print(player, enemy, 1, 10);
    for (int raiders : {1, 2, 3, 4}) print("player_orca", "enemy_raider", raiders, 10);
} catch (const std::exception& problem) {
    std::fprintf(stderr, "duels: %s\n", problem.what());
    return 1;
}
