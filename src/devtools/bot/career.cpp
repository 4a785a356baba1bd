/*
 * Plays a whole career through the game's own menus, stage by stage, with a new process for every
 * try. Career::live forks; the child runs sitDown, which plays the stage and exits, while the
 * parent waits and then reads the Outcome from shared memory. Tries hand on their progress through
 * the folder of saves, where the file "career" also keeps it as text for the next child to compare
 * with what the game loads. The first stage that is not won or has a problem ends the career.
 */
#include "devtools/bot/career.h"

#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <fstream>
#include <functional>

#include "battle/battle_state_service.h"
#include "devtools/bot/bot_game.h"
#include "devtools/bot/bot_player.h"
#include "devtools/bot/run_player.h"
#include "engine/math/random.h"
#include "foundation/constants.h"
#include "foundation/records/episode.h"
#include "foundation/saves/io_service.h"
#include "foundation/saves/prefs_service.h"
#include "hangar/progress/fleet_ranks.h"

namespace {

/// Seconds of the game.
constexpr double longestBattle = 30 * 60;

/// One time that the player sits down to play, from the start of the game until he quits.
class Sitting {
public:
    // The bot goes among the lasting scenes because it must still be there when the menu gives way
    // to a battle: this class only taps its way between screens, and leaves the fighting to it.
    Sitting() {
        game.engine.scenes.lasting().create("bot").add<BotPlayer>();
        game.tap("skipLogo");
        game.tap("start");
    }
    void openGameModes() { game.tap("play"); }
    /// The player reads the welcome that he gets in the hangar the first time.
    void enterHangar() {
        game.awaitScene(Constants::Scene::HangarScene);
        game.tapIfThere("answer");
    }
    /// The player leaves the hangar, which lies on the way to most battles.
    void launch() {
        enterHangar();
        game.tap("launch");
    }
    /// Plays from the start of a battle to the main menu, whatever lies between.
    void fight() {
        game.awaitScene(Constants::Scene::BattleScene);
        // Asked over and over while the bot plays, this takes one step each time. In the battle it
        // notes the result for quit() and presses on; elsewhere it goes back, and only the menu
        // ends the waiting. When several battles follow one another, the last result counts.
        auto isOver = [this] {
            if (!BotGame::isIn(Constants::Scene::BattleScene)) {
                game.tapIfThere("back");
                return BotGame::isIn(Constants::Scene::MenuScene);
            }
            const BattleStateService& battle = *BattleStateService::instance();
            if (!battle.gameDidEnd()) return false;
            result = battle.battleEndResult();
            if (!game.tapIfThere("next")) game.tapIfThere("finish");
            return false;
        };
        game.await("the end of the battle", isOver, longestBattle);
    }
    BattleEndResult quit() {
        game.tap("quit");
        game.tap("answer", 1);
        game.await("the end", [this] { return game.engine.quitting; });
        return result;
    }

    BotGame game;

private:
    BattleEndResult result = BattleEndResult::Unknown;
};

BattleEndResult playMission(int episode, int number) {
    Sitting day;
    day.openGameModes();
    day.game.tap("story");
    day.game.tap("openEpisode", episode);
    day.game.tap("choose", number);
    day.game.tap("start");
    day.game.await("the hangar or the battle", [] {
        return BotGame::isIn(Constants::Scene::HangarScene) || BotGame::isIn(Constants::Scene::BattleScene);
    });
    if (BotGame::isIn(Constants::Scene::HangarScene)) day.launch();  // else the player is given a ship
    day.fight();
    return day.quit();
}

/// The first Play begins the prologue. Whoever has lost it finds it among the missions.
BattleEndResult playPrologue() {
    // A lost try leaves its saves to the next one, where the prologue counts as begun and Play no
    // longer starts it.
    if (PrefsService::didStartE0M0()) return playMission(0, 0);
    Sitting day;
    day.game.tap("play");
    day.fight();
    return day.quit();
}

BattleEndResult playSkirmish() {
    Sitting day;
    day.openGameModes();
    day.game.tap("skirmish");
    for (int enemy = 0; enemy < 2; ++enemy) day.game.tap("addEnemy");
    day.game.tap("start");
    day.launch();
    day.fight();
    return day.quit();
}

BattleEndResult playInstantAction() {
    Sitting day;
    day.openGameModes();
    day.game.tap("instantAction");
    day.launch();
    day.fight();
    return day.quit();
}

void claimRanks(BotGame& game) {
    if (FleetRanks::isAnythingToClaim())
        for (const char* button : {"presentFleetRanks", "claimAll", "continue", "close"}) game.tap(button);
}

/// The player claims what his rank brings, and puts every kit that he has into his ship.
BattleEndResult visitHangar() {
    Sitting day;
    day.game.tap("hangar");
    day.enterHangar();
    claimRanks(day.game);
    // Rank and kits are read after the claim, which may change them. One kit makes one rank: with
    // rank 3 and two kits, the check below expects rank 5.
    const int rank = FleetRanks::current();
    const int kits = int(PrefsService::playerCurrencies()[ResourceType::UpgradeKit]);
    if (kits > 0) {
        day.game.tap("openUpgrades");
        // Each kit goes to another stat: three kits raise stats 0, 1 and 2 once each.
        for (int stat = 0; stat < kits; ++stat) day.game.tap("increase", stat);
        day.game.tap("apply");
        day.game.tap("answer", 1);
        if (FleetRanks::current() != rank + kits) logError("the hangar", "the upgrades are not there");
    }
    day.game.await("the way out of the hangar", [&] {
        day.game.tapIfThere("back");
        return BotGame::isIn(Constants::Scene::MenuScene);
    });
    return day.quit();
}

BattleEndResult playRun(OutlawsGameMode mode) {
    RunPlayer player(mode);
    // The log sink set in sitDown counts each such error as a problem. The result stays Unknown,
    // so a run cannot be a stage that must be won.
    player.onFault = [](const std::string& fault) { logError("the run", fault); };
    player.play();
    return BattleEndResult::Unknown;
}

struct Stage {
    std::string name;
    std::function<BattleEndResult()> play;
    /// The player goes on with the next stage only when he has won this one.
    bool mustBeWon = false;
};

std::vector<Stage> stages() {
    std::vector<Stage> stages{{"the prologue", playPrologue, true}};
    // An episode's place in this list is also the number pressed for it in the menu, so the order
    // must stay as it comes.
    int page = 0;
    for (const Episode& episode : PrefsService::nonHiddenPlayableEpisodes()) {
        // The first mission of all is the prologue.
        for (int i = page == 0; i < int(episode.missionItems.size()); ++i) {
            const std::string& path = episode.missionItems[size_t(i)].missionPath;
            stages.push_back({path.substr(path.rfind('/') + 1), [page, i] { return playMission(page, i); }, true});
        }
        ++page;
        stages.push_back({"the hangar", visitHangar});
    }
    stages.push_back({"a skirmish of his own", playSkirmish});
    stages.push_back({"instant action", playInstantAction});
    for (auto mode : {OutlawsGameMode::Tutorial, OutlawsGameMode::Normal, OutlawsGameMode::OneShot})
        stages.push_back({"an Outlaws run, " + nameOf(mode), [mode] { return playRun(mode); }});
    return stages;
}

std::string progress() {
    Engine engine;  // the saves tell it of changes
    return BotGame::progress();
}

/// Shows two texts from a little before the place where they begin to differ.
std::string difference(const std::string& left, const std::string& found) {
    constexpr size_t before = 80, shown = 160;
    // The search stops at the end of the shorter text, so the place lies within both. Texts that
    // part at 100 are shown from 20, those that part at 30 from 0.
    const size_t place = std::ranges::mismatch(left, found).in1 - left.begin();
    const size_t start = place - std::min(place, before);
    return "\"" + left.substr(start, shown) + "\" is \"" + found.substr(std::min(start, found.size()), shown) + "\"";
}

/// What the process of a sitting tells.
struct Outcome {
    BattleEndResult result = BattleEndResult::Unknown;
    int problems = 0;
};

[[noreturn]] void sitDown(const std::filesystem::path& saves, const std::filesystem::path& memory, const Stage& stage,
                          int number, Outcome& outcome) {
    Constants::isEditorOrDebug = false;  // the game as players have it, with their compact saves
    // The number of the try is the seed: a lost battle is tried again with other chances, while a
    // new career begins with the same ones.
    Random::seed(uint64_t(number));
    constexpr unsigned mostComputing = 600;
    // This counts computing, not waiting, and binds only the child. At 600 seconds the system
    // sends a signal that ends the process by default, at 601 it kills it; live() sees either as a
    // problem.
    const rlimit computing{mostComputing, mostComputing + 1};
    setrlimit(RLIMIT_CPU, &computing);
    auto complain = [&](const std::string& problem) {
        ++outcome.problems;
        std::fprintf(stderr, "%s: %s\n", stage.name.c_str(), problem.c_str());
    };
    logSink = [&](LogLevel level, const std::string& line) {
        if (level >= LogLevel::Error) complain(line);
    };
    IOService::setPersistentDataFolder(saves);
    try {
        std::ifstream in(memory);
        const std::string remembered(std::istreambuf_iterator(in), {});
        if (const std::string found = progress(); !remembered.empty() && found != remembered)
            complain("the game does not find all that the player had left: " + difference(remembered, found));
        outcome.result = stage.play();
        // A lost try is remembered too, since the next one goes on from its saves. After a problem
        // the old text stays.
        if (!outcome.problems) std::ofstream(memory) << progress();
    } catch (const std::exception& problem) {
        complain(problem.what());
    }
    // Problems are already counted in the outcome, so the status is 0 even then. Any other status
    // tells live() that the process died on the way.
    std::exit(0);
}

}  // namespace

bool Career::live(const std::filesystem::path& saves) {
    constexpr int mostTries = 12;
    const std::filesystem::path memory = saves / "career";
    // Only a folder that holds this file is taken for a career and deleted.
    if (exists(memory)) remove_all(saves);  // an earlier life
    create_directories(saves);
    std::ofstream(memory) << "";
    // Memory that is not shared would be copied at the fork, and the parent would never see what
    // the child writes.
    void* shared = mmap(nullptr, sizeof(Outcome), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (shared == MAP_FAILED) throw std::runtime_error("no memory for a career");
    Outcome& outcome = *new (shared) Outcome;
    for (const Stage& stage : stages()) {
        int tries = 0;
        // Only a stage that must be won is repeated, and only after a try without problems: at
        // most 12 times, with the seeds 0 to 11.
        do {
            outcome = {};
            // Text still in the buffer would be copied into the child, and printed a second time
            // when that exits.
            std::fflush(stdout);
            const pid_t process = fork();
            if (process < 0) throw std::runtime_error("cannot start another process");
            if (process == 0) sitDown(saves, memory, stage, tries, outcome);
            int status = 0;
            waitpid(process, &status, 0);
            if (status != 0) ++outcome.problems;
            ++tries;
        } while (stage.mustBeWon && outcome.problems == 0 && outcome.result != BattleEndResult::Victory &&
                 tries < mostTries);
        const bool isDone = !stage.mustBeWon || outcome.result == BattleEndResult::Victory;
        std::printf("%-24s %s, %d %s, %d problems\n", stage.name.c_str(), isDone ? "done" : "NOT WON", tries,
                    tries == 1 ? "try" : "tries", outcome.problems);
        if (!isDone || outcome.problems) return false;
    }
    return true;
}
