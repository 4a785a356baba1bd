// Battles, played by the bot from the menu to the results and back, as fast as they run and without a screen. Each has
// a process of its own, with a new player whose saves stay in memory: so a crash ends one battle, and a seed alone
// replays it.

#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <map>
#include <span>
#include <thread>

#include "battle/battle_end_service.h"
#include "battle/battle_rewards.h"
#include "battle/battle_state_service.h"
#include "battle/mission_config_service.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "combat/battle_tracking_service.h"
#include "devtools/bot/bot_game.h"
#include "devtools/bot/bot_player.h"
#include "devtools/bot/career.h"
#include "devtools/bot/run_player.h"
#include "devtools/bot/wild_hands.h"
#include "devtools/mission_list.h"
#include "engine/interface/interface.h"
#include "engine/interface/widgets/widget.h"
#include "engine/math/random.h"
#include "foundation/constants.h"
#include "foundation/find_by.h"
#include "foundation/records/projectile.h"
#include "foundation/records/turret.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/scenes/scene_loading_service.h"
#include "hangar/items/turret_inventory.h"
#include "hangar/progress/fleet_ranks.h"
#include "hangar/ship_editing_session.h"
#include "menus/instant_action.h"
#include "missions/frame/enemy_waves.h"
#include "ships/ship_controller.h"
#include "ships/ship_extensions.h"
#include "ships/ship_instance_manager.h"

// Runs battles or whole Outlaws runs in child processes and sums up what became of them. main
// reads the options and lays one Report per battle into shared memory; playAll forks a child for
// each, and playAndExit there hands over to a Session or to playRun. A child writes into its own
// Report alone, and the parent adds to it and prints it only after that child has ended, so no
// lock is needed. Whatever goes wrong passes through Report::add, and printFaults turns the counts
// into the exit status. Random numbers have to be seeded before a battle is drawn, since the seed
// decides which battle it is.
static const char* const help = R"(bot BATTLES [option …]
  --mission NAME  that one, and not instant action
  --with NAME  somebody comes by: Merchant, Mercenary or ArmedTransport
  --career DIR plays a new player's whole life, with his saves in that folder, and a line for each stage
  --run MODE   whole Outlaws runs instead of battles: Tutorial, Normal, Hard or OneShot. "bot 3 --run Hard"
  --threat N   with --run and a generated --mission: that battle alone, the first of such a run, in a sector of that threat
  --story      the player has finished the story, so that runs bring all kinds of ships
  --heavy      only battles with a heavy ship among the kinds that are drawn: seeds that bring none are left out
  --list       prints the name of every mission there is
  --seed N     that of the first battle; the others count on from there. "bot 1 --seed 37" replays one
  --ship NAME  always this one, such as player_orca; otherwise the seed picks one, and missions are flown in an Orca
  --levels S,G,M  the ship has so many upgrades and the guns that go with them, and guns and missiles have these levels:
                  34,5,7 is three hours of play
  --own-guns   with --levels: she keeps the guns that she comes with
  --hard       the mission is at its hard difficulty
  --idle       the bot does nothing and leaves it to the guns; a battle that nobody ends is no error then
  --wild       somebody else clicks and presses keys at random meanwhile, skips and pauses
  --jobs N     battles at a time
  --each       a line for every battle, and what it was lost to; "picture --mission NAME --bot --seed N"
               shows one much like it
)";

struct Options {
    // hardware_concurrency may answer 0 when it does not know; without the lower bound playAll
    // would wait for a child before it had started one.
    int battles = 0, seed = 1, jobs = int(std::max(1u, std::thread::hardware_concurrency()));
    std::string ship, mission, career;
    OutlawsGameMode run = OutlawsGameMode::Unknown;
    bool idle = false, hard = false, wild = false, each = false, list = false;
    // With 0 ship levels the ship stays as she is and keeps her guns, whatever else is asked for.
    // The levels of guns and missiles apply all the same.
    int shipLevels = 0, gunLevel = 1, missileLevel = 1;
    /// None for whole runs.
    std::optional<int> threat;
    bool isStoryTold = false, needsHeavyShip = false, keepsGuns = false;

    // Unknown stands for no run at all. A threat picks one battle out of a run, so that goes
    // through Session like any other battle, and not through playRun.
    bool playsWholeRuns() const { return run != OutlawsGameMode::Unknown && !threat; }
};

// The order is that of faultNames, and Report counts by the same index. A new kind goes before
// faultCount, with its name at the same place.
enum Fault { Crash, Hang, NotANumber, Leftover, WrongPay, Refused, LoggedError, faultCount };
static constexpr const char* faultNames[faultCount]{"crashes",
                                                    "hangs",
                                                    "positions that are not a number",
                                                    "battles with objects left behind",
                                                    "sums of money that do not add up",
                                                    "enemies, orders or buttons refused without a word",
                                                    "errors in the log"};

/// What became of one battle. It lies in memory that its process shares with the first one.
struct Report {
    // Set before the fork, so that a child that dies at once can still be named. With --heavy the
    // child moves it on to the seed that it really plays.
    int seed = 0;
    // Only the pointer is shared, not the text. The parent reads it after the child has ended, so
    // it must point to something that lay at the same address before the fork.
    const char* ship = "";
    BattleEndResult result = BattleEndResult::Unknown;
    float seconds = 0, hullLeft = 0;
    int kills = 0, missiles = 0, hits = 0;
    /// Looks at the fight, from the first enemy on; and those at which one was near, and more than one.
    int looks = 0, withEnemy = 0, withEnemies = 0;
    /// And those at which there was anybody to fight, however far away.
    int withAnybody = 0;
    /// Of a whole run.
    int battles = 0, sectors = 0;
    // playRun fills these in only when the run has come to its end; after one that got stuck or
    // crashed they are still 0.
    double money = 0, kits = 0;
    float hullsLost = 0;
    int faults[faultCount]{};

    // Counts every fault but tells only the first three of each kind: a position that stays broken
    // is found again at every look, and would flood the output. The full count still reaches
    // printFaults.
    void add(Fault fault, const std::string& what) {
        constexpr int mostTold = 3;
        if (++faults[fault] <= mostTold) std::fprintf(stderr, "seed %d: %s\n", seed, what.c_str());
    }
};

// Gives a pointer into the table of ship names, which has to outlive the reports. A name that is
// not in the table throws; main calls this for each report before it forks, so a wrong --ship ends
// everything before the first battle.
static const char* shipFor(const Options& options, int seed) {
    const auto& ships = enumValues(enumCodes(ShipPrefab{}));
    // A mission without --ship asks again with the Orca as the wanted name, so that she is looked
    // up in the table like any other.
    if (options.ship.empty() && !options.mission.empty()) return shipFor({.ship = "player_orca"}, seed);
    // Neighbouring seeds get neighbouring ships, and after the last it begins again: if there were
    // ten, seed 37 would fly the one at index 7.
    if (options.ship.empty()) return ships[size_t(seed) % ships.size()].first.c_str();
    for (auto& [name, number] : ships)
        if (name == options.ship) return name.c_str();
    throw std::runtime_error("the player has no ship " + options.ship);
}

/// Seconds of the game.
static constexpr double longestBattle = 20 * 60;
/// Seconds of the machine for a whole process: while it computes, and in all.
static constexpr unsigned mostComputing = 300, mostComputingInRun = 3000, mostWaiting = 7200;

/// One battle, from the menu and back.
class Session {
public:
    // The order counts. The story is told before any battle is drawn, because it changes what runs
    // bring, and the heavy ship is looked for before the seed is used for anything else, because
    // the search may change it.
    Session(const Options& options, Report& report) : options(options), report(report) {
        if (options.isStoryTold) MissionList::tellStory();
        if (options.needsHeavyShip) findHeavyShip();
        auto& bot = game.scenes.lasting().create("bot").add<BotPlayer>();
        bot.moves = bot.fires = !options.idle;
        // Even seeds skip and odd ones do not, so a series of battles goes both ways, and a
        // replayed seed goes the same way again.
        bot.skips = report.seed % 2 == 0;
        if (options.wild) bot.object().add<WildHands>();
    }

    /// Templates, and a first battle that is given up at once, make all that is made once and stays. What the second
    /// battle leaves behind is a leak.
    void play() {
        if (options.threat) return playInRun();
        for (const std::string& name : game.templates.names()) game.templates.get(name);
        for (auto& [name, kind] : ui::WidgetKind::all()) kind.fields();
        chooseShip();
        enterBattle();
        giveUp();
        // Counted in the menu after a battle that was given up, by the same steps as the count
        // after the real one, so that the two can be compared.
        size_t before = leaveBattle();

        // The first battle has used up random numbers. Seeding again makes the second depend on
        // the seed and not on how much the first one drew.
        Random::seed(uint64_t(report.seed));
        enterBattle();
        fight();
        size_t after = leaveBattle();
        if (after > before)
            report.add(Leftover, std::to_string(after - before) + " more objects live in the menu than before");
    }

private:
    /// Goes on to the next seed that nobody else plays until one brings a heavy ship.
    void findHeavyShip() {
        constexpr int mostSeeds = 1000;
        // Steps by the number of battles, so that no two processes meet: with three battles from
        // seed 1, the first tries 1, 4, 7 and the second 2, 5, 8.
        for (int i = 0; i < mostSeeds; ++i, report.seed += options.battles) {
            Random::seed(uint64_t(report.seed));
            if (!std::ranges::any_of(drawBattle().mission.enemies, EnemyWaves::isHeavy)) continue;
            // Without --ship or --mission the ship follows from the seed, so a new seed needs its
            // ship chosen again.
            report.ship = shipFor(options, report.seed);
            return;
        }
        throw std::runtime_error("no such battle has a heavy ship");
    }

    // Instant action is made up from random numbers at each call, so the caller seeds first. A
    // threat goes before everything else, and --hard reaches only a named mission without one.
    BattleLaunch drawBattle() const {
        if (options.threat) return MissionList::launchInRun(options.mission, options.run, *options.threat);
        if (options.mission.empty()) return {.mission = InstantAction::generateMission(), .isInstantAction = true};
        BattleLaunch launch = MissionList::launchOf(options.mission);
        if (options.hard) launch.mission.difficulty = MissionDifficulty::Hard;
        return launch;
    }

    /// The way back leads into the run. Whoever plays whole ones looks for what is left behind there.
    void playInRun() {
        chooseShip();
        player.awaitScene(Constants::Scene::MenuScene);
        Random::seed(uint64_t(report.seed));
        drawBattle().start();
        awaitHelm();
        fight();
    }

    // Works on a copy of the ship, which counts only once it is set as the current one. The
    // weapons come last, so that guns mounted just before get their levels too.
    void chooseShip() const {
        for (Ship ship : PrefsService::playableShips()) {
            if (ship.prefabName != report.ship) continue;
            ship.isUnlocked = true;
            upgrade(ship);
            PrefsService::setCurrentPlayerShip(ship);
            if (options.shipLevels > 0 && !options.keepsGuns) mountGuns(ship.prefabName);
            return upgradeWeapons();
        }
    }

    /// As somebody does who buys what helps most in a fight, as far as it goes, and then the next.
    void upgrade(Ship& ship) const {
        using enum ShipStat;
        // The order is the priority: each stat is raised to its maximum before the next gets
        // anything.
        constexpr ShipStat byUse[]{MaxHp,           MaxTurretCapacity, ArmorDmgResist, ArmorHpForward, ArmorHpLeft,
                                   ArmorHpRight,    MaxForwardSpeed,   ArmorHpBack,    SubsystemsHp,   MaxAp,
                                   ApRegen,         SubsystemsRepair,  RotateSpeed,    ForwardAccel,   MaxAmmoCapacity,
                                   SubsystemsBoost, CollisionDmgResist};
        // Counted from the level that she comes with: a ship of level 1 with 34 upgrades stops at
        // 35, or earlier when every stat in the list is at its maximum.
        const int level = ship.display.level + options.shipLevels;
        for (ShipStat stat : byUse)
            while (ship.display.level < level &&
                   ship.getStatLevelMultiplier(stat) < ShipExtensions::getStatMaxMultiplier(stat)) {
                ++ship.statUpgradeLevels[stat];
                ++ship.display.level;
            }
    }

    /// A gun for each slot that is empty, then the heavier kind of each gun, as far as her turret capacity and the
    /// player's fleet rank allow.
    static void mountGuns(const std::string& ship) {
        FleetRanks::claimAll();
        ShipEditingSession session;
        session.show(ship);
        TurretInventory guns(session);
        // The gun has to be among the owned ones before it can be equipped, because it is equipped
        // by the key of that one item. A kind that does not exist is passed over, which is how
        // guns without a heavier kind keep their place.
        auto mount = [&](const std::string& kind, int slot) {
            const Turret* model = findBy(PrefsService::playableTurrets(), kind, &Turret::prefabName);
            if (!model) return;
            const Turret gun = newlyOwned(*model);
            PrefsService::addToOwnedTurrets(gun);
            guns.equip({.key = gun.itemId, .slot = slot});
        };
        // The slots in this list are numbered one higher than equip takes them, hence the minus
        // one.
        for (const HangarItem& slot : guns.slots())
            if (slot.key.empty()) mount("player_turret_gatling", slot.slot - 1);
        // The slots are read again, so that the guns of the first pass are seen: a
        // player_turret_gatling mounted there is now offered its player_turret_gatling_2.
        for (const HangarItem& slot : guns.slots()) mount(slot.kind + "_2", slot.slot - 1);
    }

    // Both lists are changed as copies and written back. A gun is not taken beyond its own last
    // level: level 5 asked of a gun that has three gives level 3.
    void upgradeWeapons() const {
        std::vector<Turret> guns = PrefsService::playableTurretsOwned();
        for (Turret& gun : guns) gun = Turret::getAtLevel(std::min(options.gunLevel, gun.upgrade.maxLevel), gun);
        PrefsService::updateInOwnedTurrets(guns);
        std::vector<Projectile> missiles = PrefsService::playableProjectiles();
        for (Projectile& missile : missiles) missile = Projectile::getAtLevel(options.missileLevel, missile);
        PrefsService::updateInPlayableProjectiles(missiles);
    }

    void enterBattle() {
        player.awaitScene(Constants::Scene::MenuScene);
        drawBattle().start();
        awaitHelm();
    }

    // The services of the battle are there only once its scene is, and a new battle needs a new
    // subscription. The money is noted when the result changes, so that what was earned during the
    // fight is in it and the reward is not yet; leaveBattle adds the reward itself.
    void awaitHelm() {
        player.awaitScene(Constants::Scene::BattleScene);
        player.await("the helm", [] { return BattleStateService::instance()->gameDidStart(); });
        BattleStateService& state = *BattleStateService::instance();
        state.onBattleEndResultChanged.subscribe(state, [this](auto&&...) { moneyAtEnd = money(); });
    }

    static void giveUp() { BattleStateService::instance()->notifyGameDidEnd(BattleEndReason::PlayerObjectiveFail); }

    // Plays until the battle ends or its time is up, and looks around every fifteen frames. The
    // time is checked only between looks, so the end may come up to fifteen frames late.
    void fight() {
        constexpr int framesBetweenLooks = 15;
        BattleStateService& state = *BattleStateService::instance();
        double start = game.clock.realSeconds;
        if (options.each) noteBlows();
        while (!state.gameDidEnd() && game.clock.realSeconds - start < longestBattle) {
            game.runFrames(framesBetweenLooks);
            checkPlaces(game.scene().top());
            countNearEnemies();
        }
        const BattleSession& session = BattleTrackingService::instance()->session;
        const ShipController* flagship = MissionConfigService::instance()->shipManager().playerShip();
        // Read before anything is given up below, so that a battle nobody ended is reported as
        // undecided and not as lost.
        report.result = state.battleEndResult();
        report.seconds = float(game.clock.realSeconds - start);
        // A flagship that is gone counts as no hull left, and hit points below zero count as zero.
        report.hullLeft = flagship ? std::max(0.f, flagship->currentHitPoints() / flagship->ship.getMaxHp()) : 0;
        report.kills = session.enemyShipKills;
        report.missiles = int(session.projectilesFired.size());
        report.hits = session.projectileHits;
        if (options.each && report.result == BattleEndResult::Defeat) tellWhyLost(state.battleEndReason());
        if (state.gameDidEnd()) return;
        if (!options.idle) report.add(Hang, "the battle does not end" + leftToDo());
        // Ends the battle by force, so that leaveBattle still finds a way out and the checks of
        // money and leftovers are made even after a hang.
        giveUp();
    }

    void noteBlows() {
        ShipController& flagship = *MissionConfigService::instance()->shipManager().playerShip();
        flagship.onDamageReceived.subscribe(flagship, [this](const ShipDamageResult& blow) {
            // The source may be unknown, may have gone since it fired, or may be no scene object;
            // all such blows are added up under "others".
            auto* source = blow.sourceId ? dynamic_cast<SceneObject*>(Owner::find(*blow.sourceId)) : nullptr;
            hullLostTo[source ? source->name : "others"] += blow.damageValue;
        });
    }

    void tellWhyLost(BattleEndReason reason) const {
        std::printf("seed %3d  %s; hits on the flagship cost her", report.seed, nameOf(reason).c_str());
        for (auto& [name, points] : hullLostTo) std::printf(" %.0f (%s)", double(points), name.c_str());
        std::puts("");
        std::fflush(stdout);
    }

    static std::string leftToDo() {
        std::string tasks;
        if (const auto* list = ObjectiveUIController::instance())
            for (const Objective& task : list->data()) tasks += "; " + task.text;
        return tasks;
    }

    /// How full the fight looks. The first enemy begins it, and it ends when the player may go, whatever he gathers
    /// then. What he only watches is no fight. Whoever is high above cannot be hurt yet, and is nobody to fight.
    /// Structures count where they have to go, too.
    void countNearEnemies() const {
        constexpr float near = 100;
        // The checks for the end of the fight come before any counting, so time spent on the way
        // out or watching lowers no share.
        if (BattleEndService::escapeAsVictory() || BattleEndService::escapeAsDefeat() || game.input.mouseOff.held())
            return;
        const ShipInstanceManager& units = MissionConfigService::instance()->shipManager();
        const ShipController* flagship = units.playerShip();
        if (!flagship || BattleStateService::instance()->gameDidEnd()) return;
        const bool areAllWanted =
            MissionConfigService::instance()->missionConfig.objective == MissionObjective::DestroyOrCaptureAll;
        // When everything has to be destroyed, all enemy units are taken, otherwise only the
        // active ships. The dead and the escape pods are then dropped from either list.
        auto enemies = areAllWanted ? units.units(Faction::Enemy) : units.activeEnemyShips();
        std::erase_if(enemies, [](const ShipController* enemy) {
            return enemy->isDeadOrDestroyed() || enemy->unitType == UnitType::EscapePod;
        });
        // Nothing is counted until the first enemy shows up. After that an empty field is a look
        // like any other, and makes the fight look emptier.
        if (enemies.empty() && report.looks == 0) return;
        const auto count = std::ranges::count_if(enemies, [&](const ShipController* enemy) {
            return distance(enemy->transform().position(), flagship->transform().position()) <= near;
        });
        ++report.looks;
        // An empty list counts as nobody, because all_of is true of it. A near enemy counts even
        // if he cannot be hurt, so withEnemy never exceeds withAnybody and their share stays
        // within 100 %. One enemy at 80 units and two at 300 raise withEnemy but not withEnemies.
        report.withAnybody +=
            count > 0 || !std::ranges::all_of(enemies, [](auto* enemy) { return enemy->damageOff.held(); });
        report.withEnemy += count > 0;
        report.withEnemies += count > 1;
    }

    // Any NaN or infinity in the position or the rotation spoils the sum, so one test is enough.
    // Local poses will do, because the parents are checked on the way down.
    void checkPlaces(const SceneObject& object) {
        const Pose& pose = object.transform.localPose();
        if (!std::isfinite(length(pose.position) + length(pose.rotation)))
            report.add(NotANumber, object.title() + " is nowhere");
        for (const SceneObject* child : object.children()) checkPlaces(*child);
    }

    static double money() { return PrefsService::playerCurrencies()[ResourceType::Money]; }

    /// Through the results, where there are any, with the pay that they promise. Gives how many owners live in the
    /// menu: the fewest of a while, because some come and go there.
    size_t leaveBattle() {
        constexpr int framesInMenu = 5 * 60;
        // Worked out before the way out, while the battle and its rewards are still there. With
        // 1200 at the end and 300 promised, 1500 are due; less than one credit of difference is
        // let pass as rounding.
        const double due = moneyAtEnd + BattleRewards::moneyIn(BattleStateService::instance()->finalRewards());
        player.await("the way out", [this] {
            // There may be several pages of results, and this is tried again until "finish" can be
            // tapped or the menu is already there, as it is when no results are shown.
            game.interface->tap("next");
            return game.interface->tap("finish") || SceneLoadingService::activeScene() == Constants::Scene::MenuScene;
        });
        player.awaitScene(Constants::Scene::MenuScene);
        Random::seed(1);                     // it draws lots for what moves behind the buttons
        if (!(std::abs(money() - due) < 1))  // also when it is no number
            report.add(WrongPay, "the player has " + std::to_string(money()) + " instead of " + std::to_string(due));
        game.interface->reload();  // it keeps the template of every screen that was ever open
        size_t fewest = Owner::living();
        for (int i = 0; i < framesInMenu; ++i) {
            game.runFrames(1);
            fewest = std::min(fewest, Owner::living());
        }
        return fewest;
    }

    // Both are references, so the options and the report have to outlive the session.
    const Options& options;
    Report& report;
    /// Of the battle, before it pays.
    double moneyAtEnd = 0;
    /// Hit points of the flagship, by the name of who or what struck her.
    std::map<std::string, float> hullLostTo;
    // Declared after the fields that its callbacks write to, and so destroyed before them: a
    // callback during the teardown still finds them. The reference below needs it to be made
    // first.
    BotGame player;
    Engine& game = player.engine;
};

// Has no default, so that the compiler can warn when a new result has no word here.
static const char* endOf(BattleEndResult result) {
    switch (result) {
    case BattleEndResult::Victory: return "won";
    case BattleEndResult::Defeat: return "lost";
    case BattleEndResult::Retreat: return "left";
    case BattleEndResult::Unknown: break;
    }
    return "undecided";
}

static void playRun(const Options& options, Report& report) {
    RunPlayer player(options.run);
    player.isStoryTold = options.isStoryTold;
    player.onFault = [&](const std::string& what) { report.add(WrongPay, what); };
    // Battles are counted here, stage by stage, so the count survives a run that gets stuck later.
    player.onStage = [&](const RunPlayer::Stage& stage) {
        std::printf("seed %3d  %-4s %-18s %-9s %4.0f s, %3.0f %% of the hull left, %7.0f credits, %3.0f fuel\n",
                    report.seed, stage.node.c_str(), stage.mission.c_str(), endOf(stage.result), stage.seconds,
                    double(stage.hullLeft) * 100, stage.money, stage.fuel);
        std::fflush(stdout);
        ++report.battles;
    };
    player.play();
    report.result = BattleEndResult::Defeat;
    report.seconds = float(player.seconds);
    report.sectors = player.run.totalSectors;
    report.kills = player.run.shipKills;
    report.money = player.money;
    report.kits = player.kits;
    report.hullsLost = player.hullsLost;
}

// Everything that limits or watches the child is set up before the game exists, so that making the
// game is covered as well.
[[noreturn]] static void playAndExit(const Options& options, Report& report) {
    const rlim_t computingSeconds = options.playsWholeRuns() ? mostComputingInRun : mostComputing;
    // The soft limit sends SIGXCPU, which playAll reads as a hang; the hard limit, one second
    // later, kills. With 300 seconds that is 300 and 301.
    rlimit computing{computingSeconds, computingSeconds + 1};
    setrlimit(RLIMIT_CPU, &computing);
    // Computing time stands still while a process sleeps or waits for a lock. The alarm runs by
    // the clock on the wall and ends those too.
    alarm(mostWaiting);
    // Holds references to both parameters. That is sound because this function never returns, so
    // they stay valid even for what is logged during exit.
    logSink = [&](LogLevel level, const std::string& line) {
        if (level >= LogLevel::Error) report.add(line.starts_with(BotWatch::subject) ? Refused : LoggedError, line);
        else if (level == LogLevel::Warning && options.each)
            std::fprintf(stderr, "seed %d: %s\n", report.seed, line.c_str());
    };
    Random::seed(uint64_t(report.seed));
    try {
        if (options.playsWholeRuns()) playRun(options, report);
        else Session(options, report).play();
    } catch (const std::runtime_error& stuck) {
        // Only a runtime_error counts as being stuck. Any other exception leaves the process
        // unhandled, which aborts it and is counted as a crash by the parent.
        report.add(Hang, stuck.what());
    }
    std::exit(0);
}

// Keeps at most options.jobs children at a time: with four jobs and ten battles, the fifth starts
// when one of the first four has ended, whichever it is.
static void playAll(const Options& options, std::span<Report> reports) {
    std::map<pid_t, Report*> running;
    auto awaitOne = [&] {
        int status = 0;
        Report& report = *running.extract(wait(&status)).mapped();
        int signal = WIFSIGNALED(status) ? WTERMSIG(status) : 0;
        // The two signals of the time limits mean a hang, and any other a crash. An exit status
        // other than 0 without a signal is a crash as well.
        if (status != 0)
            report.add(signal == SIGXCPU || signal == SIGALRM ? Hang : Crash,
                       signal ? strsignal(signal) : "it gave up");
        if (!options.each || options.playsWholeRuns()) return;
        std::printf("seed %3d  %-16s %-9s %4.0f s, %3.0f %% of the hull left, %2d kills, %3d of %3d missiles hit\n",
                    report.seed, report.ship, endOf(report.result), double(report.seconds),
                    double(report.hullLeft) * 100, report.kills, report.hits, report.missiles);
        // Must be empty before the next fork: a child inherits what is still buffered, and would
        // print it a second time when it exits.
        std::fflush(stdout);
    };
    for (Report& report : reports) {
        if (int(running.size()) >= options.jobs) awaitOne();
        pid_t process = fork();
        if (process < 0) throw std::runtime_error("cannot start another process");
        // Never comes back, so a child cannot go on with this loop and fork battles of its own.
        if (process == 0) playAndExit(options, report);
        running[process] = &report;
    }
    while (!running.empty()) awaitOne();
}

static void printEnds(const std::string& who, const std::vector<Report>& reports) {
    std::map<std::string, std::vector<Report>> byEnd;
    for (const Report& report : reports) byEnd[endOf(report.result)].push_back(report);
    for (auto& [end, those] : byEnd) {
        // Sorting gives the shortest, middle and longest time by position. A group exists only if
        // something was put into it, so none is empty; of four battles the third counts as the
        // middle one.
        std::ranges::sort(those, {}, &Report::seconds);
        float hull = 0;
        for (const Report& report : those) hull += report.hullLeft / float(those.size());
        std::printf("%-16s %3zu of %3zu %-9s after %4.0f s (%.0f to %.0f), %3.0f %% of the hull left\n", who.c_str(),
                    those.size(), reports.size(), end.c_str(), double(those[those.size() / 2].seconds),
                    double(those.front().seconds), double(those.back().seconds), double(hull) * 100);
    }
    // Adds up the looks of all battles before it divides, so a long battle weighs more than a
    // short one. Whole per cent, rounded down: 1 look of 3 gives 33. Without any looks it is 0.
    auto share = [&](int Report::* what, int Report::* ofWhat) {
        int sum = 0, looks = 0;
        for (const Report& report : reports) {
            sum += report.*what;
            looks += report.*ofWhat;
        }
        return looks ? 100 * sum / looks : 0;
    };
    std::printf("%-16s an enemy within 100 units %d %% of the time, two or more %d %%; %d %% while there is any\n",
                who.c_str(), share(&Report::withEnemy, &Report::looks), share(&Report::withEnemies, &Report::looks),
                share(&Report::withEnemy, &Report::withAnybody));
}

static void printBattles(std::span<const Report> reports) {
    std::map<std::string, std::vector<Report>> byShip;
    for (const Report& report : reports) byShip[report.ship].push_back(report);
    for (auto& [ship, those] : byShip) printEnds(ship, those);
    // With a single ship the line for all would only say the same again.
    if (byShip.size() > 1) printEnds("all", {reports.begin(), reports.end()});
}

static void printRuns(std::span<const Report> reports) {
    double hours = 0, money = 0, kits = 0, hulls = 0;
    for (const Report& report : reports) {
        std::printf("seed %3d  %d battles, %d sectors, %d kills, %.0f credits and %.0f kits in %.0f minutes\n",
                    report.seed, report.battles, report.sectors, report.kills, report.money, report.kits,
                    double(report.seconds) / 60);
        hours += double(report.seconds) / 3600;
        money += report.money;
        kits += report.kits;
        hulls += double(report.hullsLost);
    }
    // Divides the totals, and does not average the rates of the runs: 1000 credits in half an hour
    // and 5000 in one and a half make 3000 an hour. Nothing is printed when no run came to its
    // end, since there are no hours to divide by.
    if (hours > 0)
        std::printf("an hour of battles has paid %.0f credits and %.1f kits, and cost %.1f hulls\n", money / hours,
                    kits / hours, hulls / hours);
}

/// True when nothing went wrong.
static bool printFaults(std::span<const Report> reports) {
    bool isClean = true;
    // Every kind gets its line, also with 0. Seeds are named once each, however often the fault
    // occurred, so that they can be replayed.
    for (int fault = 0; fault < faultCount; ++fault) {
        std::string seeds;
        int count = 0;
        for (const Report& report : reports) {
            count += report.faults[fault];
            if (report.faults[fault]) seeds += " " + std::to_string(report.seed);
        }
        std::printf("%5d %s%s%s\n", count, faultNames[fault], count ? ", with the seeds" : "", seeds.c_str());
        isClean = isClean && count == 0;
    }
    return isClean;
}

static OutlawsGameMode modeCalled(const std::string& name) {
    // Unknown is refused although it is in the table, because in the options it means that no run
    // is wanted.
    for (auto& [mode, number] : enumValues(enumText(OutlawsGameMode{})))
        if (mode == name && number != int(OutlawsGameMode::Unknown)) return OutlawsGameMode(number);
    throw std::runtime_error("there are no runs of " + name);
}

static Options read(int count, char** words) {
    Options options;
    for (int i = 1; i < count; ++i) {
        std::string word = words[i];
        // Moves on to the following word and uses it up, so the loop does not take it for an
        // option. At the end of the line it throws instead.
        auto next = [&] { return ++i < count ? words[i] : throw std::runtime_error(word + " needs a value"); };
        if (word == "--idle") options.idle = true;
        else if (word == "--hard") options.hard = true;
        else if (word == "--wild") options.wild = true;
        else if (word == "--each") options.each = true;
        else if (word == "--ship") options.ship = next();
        else if (word == "--levels") {
            if (std::sscanf(next(), "%d,%d,%d", &options.shipLevels, &options.gunLevel, &options.missileLevel) != 3)
                throw std::runtime_error("--levels needs three numbers, such as 34,5,7");
        } else if (word == "--mission") options.mission = next();
        else if (word == "--with") MissionList::invite(next());
        else if (word == "--career") options.career = next();
        else if (word == "--list") options.list = true;
        else if (word == "--run") options.run = modeCalled(next());
        else if (word == "--threat") options.threat = std::stoi(next());
        else if (word == "--story") options.isStoryTold = true;
        else if (word == "--heavy") options.needsHeavyShip = true;
        else if (word == "--own-guns") options.keepsGuns = true;
        else if (word == "--seed") options.seed = std::stoi(next());
        else if (word == "--jobs") options.jobs = std::max(1, std::stoi(next()));
        else if (word.starts_with("--")) throw std::runtime_error("there is no option " + word + "\n" + help);
        else options.battles = std::stoi(word);
    }
    return options;
}

int main(int count, char** words) try {
    Options options = read(count, words);
    if (options.list) {
        for (const std::string& name : MissionList::names()) std::puts(name.c_str());
        return 0;
    }
    if (!options.career.empty()) return Career::live(options.career) ? 0 : 1;
    // Tried once here, so that a wrong name ends in one message and not in a failure of every
    // child.
    if (!options.mission.empty()) MissionList::launchOf(options.mission);  // or say that there is none
    if (options.threat && (options.mission.empty() || options.run == OutlawsGameMode::Unknown))
        throw std::runtime_error("--threat needs --run and --mission");
    // Also catches a negative number such as -5, which has only one dash and is therefore read as
    // the number of battles.
    if (options.battles <= 0) {
        std::fputs(help, stderr);
        return 2;
    }
    // Shared and without a file behind it: what the children write is seen here, and stays when
    // they crash.
    void* shared = mmap(nullptr, sizeof(Report) * size_t(options.battles), PROT_READ | PROT_WRITE,
                        MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (shared == MAP_FAILED) throw std::runtime_error("no memory for so many battles");
    std::span reports(static_cast<Report*>(shared), size_t(options.battles));
    // Seeds count up from the first. All reports are filled in before any fork, so each child
    // finds its seed and ship already there.
    for (int seed = options.seed; Report & report : reports) {
        report = {.seed = seed, .ship = shipFor(options, seed)};
        ++seed;
    }
    playAll(options, reports);
    options.playsWholeRuns() ? printRuns(reports) : printBattles(reports);
    // 0 means that no fault was counted, 1 that there were some, and 2, here and below, that the
    // battles could not be run as asked.
    return printFaults(reports) ? 0 : 1;
} catch (const std::exception& problem) {
    std::fprintf(stderr, "bot: %s\n", problem.what());
    return 2;
}
