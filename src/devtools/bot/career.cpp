#include "devtools/bot/career.h"

#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <fstream>
#include <functional>

#include "battle/battle_state_service.h"
#include "devtools/bot/bot_player.h"
#include "engine/data/json.h"
#include "engine/engine.h"
#include "engine/files/resources.h"
#include "engine/interface/interface.h"
#include "engine/math/random.h"
#include "foundation/constants.h"
#include "foundation/defaults_service.h"
#include "foundation/records/ability.h"
#include "foundation/records/episode.h"
#include "foundation/records/player_profile.h"
#include "foundation/records/ship.h"
#include "foundation/records/turret.h"
#include "foundation/saves/io_service.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/scenes/scene_loading_service.h"
#include "foundation/startup/orvik_application.h"

namespace {

/// One time that he sits down to play, from the start of the game until he quits.
class Sitting {
public:
    Sitting() {
        game.interface = std::make_unique<ui::Interface>(game);
        OrvikApplication::BeforeSceneLoad(game, {{"the first scene", [this] { game.scenes.change("MenuScene"); }}});
        game.scenes.lasting().create("bot").add<BotPlayer>();
        await("the start", OrvikApplication::isReady);
        press("skipLogo");
    }

    void playPrologue() {
        press("start");
        press("play");
        fight();
    }
    void playMission(int episode, int number) {
        openGameModes();
        press("story");
        press("openEpisode", episode);
        press("choose", number);
        press("start");
        launch();
        fight();
    }
    void playSkirmish() {
        openGameModes();
        press("skirmish");
        for (int enemy = 0; enemy < 2; ++enemy) press("addEnemy");
        press("start");
        launch();
        fight();
    }
    void playInstantAction() {
        openGameModes();
        press("instantAction");
        fight();
    }
    /// He spends what he has on his ship.
    void visitHangar() {
        press("start");
        press("hangar");
        press("openUpgrades");
        for (int stat = 0; game.interface->tap("increase", stat); ++stat) game.runFrames(10);
        press("apply");
        press("back");
        press("back");
        await("the menu", [] { return isIn(Constants::Scene::MenuScene); });
    }
    void quit() {
        press("quit");
        press("answer", 1);
        await("the end", [this] { return game.quitting; });
    }

    BattleEndResult result = BattleEndResult::Unknown;

private:
    /// Seconds of the game.
    static constexpr double longestStep = 60, longestBattle = 30 * 60;

    void await(const std::string& what, const std::function<bool()>& condition, double limit = longestStep) {
        for (double end = game.clock.realSeconds + limit; !condition(); game.runFrames(1))
            if (game.clock.realSeconds > end) throw std::runtime_error("waited in vain for " + what);
    }
    void press(const std::string& button, int number = 0) {
        await("the button " + button, [&] { return game.interface->tap(button, number); });
    }
    void openGameModes() {
        press("start");
        press("play");
    }
    /// Out of the hangar, which lies on the way to most battles.
    void launch() {
        await("the hangar", [] { return isIn(Constants::Scene::HangarScene); });
        press("launch");
    }

    /// From the start of a battle to the main menu, whatever lies between.
    void fight() {
        await("the battle", [] { return isIn(Constants::Scene::BattleScene); });
        auto isOver = [this] {
            if (!isIn(Constants::Scene::BattleScene)) {
                game.interface->tap("back");
                return isIn(Constants::Scene::MenuScene);
            }
            const BattleStateService& battle = *BattleStateService::instance();
            if (!battle.gameDidEnd()) return false;
            result = battle.battleEndResult();
            if (!game.interface->tap("next")) game.interface->tap("finish");
            return false;
        };
        await("the end of the battle", isOver, longestBattle);
    }
    static bool isIn(int scene) {
        return SceneLoadingService::activeScene() == scene && !SceneLoadingService::instance()->isLoadingScene();
    }

    Engine game{resources::templateFolders()};
};

struct Stage {
    std::string name;
    std::function<void(Sitting&)> play;
    /// He goes on with the next one only when he has won it.
    bool mustBeWon = false;
};

std::vector<Stage> stages() {
    std::vector<Stage> stages{{"the prologue", &Sitting::playPrologue}};
    int page = 0;
    for (const Episode& episode : PrefsService::nonHiddenPlayableEpisodes()) {
        // The first mission of all is the prologue.
        for (int i = page == 0; i < int(episode.missionItems.size()); ++i) {
            const std::string& path = episode.missionItems[size_t(i)].missionPath;
            stages.push_back(
                {path.substr(path.rfind('/') + 1), [page, i](Sitting& day) { day.playMission(page, i); }, true});
        }
        ++page;
        stages.push_back({"the hangar", &Sitting::visitHangar});
    }
    stages.push_back({"a skirmish of his own", &Sitting::playSkirmish});
    stages.push_back({"instant action", &Sitting::playInstantAction});
    return stages;
}

/// What he has reached and owns, as one text. His fuel comes back by itself.
std::string progress() {
    PlayerProfile profile = PrefsService::playerProfile();
    profile.fuel = {.timestamp = {}};
    std::string all = toJson(profile);
    for (const Episode& episode : PrefsService::playableEpisodes()) all += toJson(episode);
    for (const Ship& ship : PrefsService::playableShips()) all += toJson(ship);
    for (const Turret& turret : PrefsService::playableTurretsOwned()) all += toJson(turret);
    for (const Ability& ability : PrefsService::playableAbilitiesOwned()) all += toJson(ability);
    return all;
}

/// What the process of a sitting tells.
struct Outcome {
    BattleEndResult result = BattleEndResult::Unknown;
    int problems = 0;
};

[[noreturn]] void sitDown(const std::filesystem::path& saves, const std::filesystem::path& memory, const Stage& stage,
                          Outcome& outcome) {
    constexpr unsigned mostComputing = 600;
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
        Sitting sitting;
        std::ifstream remembered(memory);
        if (remembered && progress() != std::string(std::istreambuf_iterator(remembered), {}))
            complain("the game does not find all that the player had left");
        stage.play(sitting);
        outcome.result = sitting.result;
        sitting.quit();
        if (!outcome.problems) std::ofstream(memory) << progress();
    } catch (const std::exception& problem) {
        complain(problem.what());
    }
    std::exit(0);
}

}  // namespace

bool Career::live(const std::filesystem::path& saves) {
    constexpr int mostTries = 12;
    const std::filesystem::path memory = saves / "career";
    void* shared = mmap(nullptr, sizeof(Outcome), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (shared == MAP_FAILED) throw std::runtime_error("no memory for a career");
    Outcome& outcome = *new (shared) Outcome;
    for (const Stage& stage : stages()) {
        int tries = 0;
        do {
            outcome = {};
            std::fflush(stdout);
            const pid_t process = fork();
            if (process < 0) throw std::runtime_error("cannot start another process");
            if (process == 0) sitDown(saves, memory, stage, outcome);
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
