/*
 * Plays one run from a new start of the game to its results and compares the player's money with
 * what the battles and rewards should have brought. play() takes the phases in order, and each one
 * presses buttons by name and then waits for a scene or a state. travel() repeats move(), fight()
 * and leaveBattle() until the results run, sometimes with a restart in between. fight() leaves the
 * session in run and the lasting purse in purseBefore, and finish() reckons from both, so it needs
 * at least one battle before it.
 */
#include "devtools/bot/run_player.h"

#include <cmath>

#include "battle/battle_rewards.h"
#include "battle/battle_state_service.h"
#include "battle/mission_config_service.h"
#include "devtools/bot/bot_player.h"
#include "devtools/mission_list.h"
#include "engine/interface/interface.h"
#include "engine/math/random.h"
#include "foundation/constants.h"
#include "foundation/records/player_profile.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/saves/saved_store.h"
#include "foundation/scenes/scene_loading_service.h"
#include "hangar/progress/fuel_clock.h"
#include "menus/outlaws/outlaws_new_game_ui_controller.h"
#include "outlaws/map/outlaws_map_ui_controller.h"
#include "outlaws/outlaws_content_generator.h"
#include "outlaws/results/outlaws_result_ui_controller.h"
#include "outlaws/results/reward_select_ui_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

using SceneNumber = Constants::Scene;

/// Seconds of the game.
static constexpr double longestBattle = 20 * 60, longestWaitForFuel = 10 * 60;
/// After this many battles the bot has seen enough, and lets its ship sink.
static constexpr int mostBattles = 25;
static constexpr float restartChance = 0.25f;
/// With less of its hull than this the bot looks for a harbour.
static constexpr float soundHull = 0.6f;

// A one-shot run has a balance of its own, apart from the lasting one. What was spent in battle is
// not yet taken off the balance, so it is subtracted here: 500 with 80 spent counts as 420.
static double purse(bool isOneShot) {
    const PlayerProfile& profile = PrefsService::playerProfile();
    auto balances = isOneShot ? profile.oneShotCurrencies : profile.currencies;
    return balances[ResourceType::Money] - profile.spentInBattle;
}

static double upgradeKits() {
    auto balances = PrefsService::playerProfile().currencies;
    return balances[ResourceType::UpgradeKit];
}

static std::string missionType() { return nameOf(*MissionConfigService::instance()->missionConfig.outlawsMission); }

RunPlayer::RunPlayer(OutlawsGameMode mode) : mode(mode) {
    // Fuel comes back by this clock, which starts at the real time and then runs with the games'
    // own seconds. After closed games of 90 seconds and 30 in the present one it stands two
    // minutes past the start, so a restart does not set it back.
    FuelClock::deviceTime = [this, start = DateTime::now()] {
        const double seconds = secondsBefore + (game ? game->engine.clock.realSeconds : 0);
        return start + std::chrono::milliseconds(int64_t(seconds * 1000));
    };
}

// The clock's function holds a pointer to this player and must not outlive it.
RunPlayer::~RunPlayer() { FuelClock::deviceTime = DateTime::now; }

void RunPlayer::play() {
    restart();
    PrefsService::setDidStartE0M0(true);  // the menu would begin with the story
    PrefsService::setDidSeeHangar(true);  // and the hangar with a welcome
    if (isStoryTold) MissionList::tellStory();
    // Taken after the story is told, so that whatever this gave the player does not count as
    // earned by the run.
    const double before = purse(false);
    const double kitsBefore = upgradeKits();
    openOutlaws();
    begin();
    travel();
    finish();
    money = purse(false) - before;
    kits = upgradeKits() - kitsBefore;
}

/// As if the player had closed the game and come back later.
void RunPlayer::restart() {
    const bool isOneShot = mode == OutlawsGameMode::OneShot;
    // Has to be read while the old game is alive. On the first start there is none, the text stays
    // empty and nothing is compared at the end.
    const std::string before = game ? BotGame::progress(isOneShot) : "";
    if (game) secondsBefore += game->engine.clock.realSeconds;
    // The old game goes first: the assignment below would otherwise build the new one while the
    // old one still lives. The stores forget in between, when no game is there.
    game.reset();
    for (SavedStoreBase* store : SavedStoreBase::all()) store->forget();
    game = std::make_unique<BotGame>();
    if (!before.empty() && BotGame::progress(isOneShot) != before) onFault("a restart has changed what the player has");
}

void RunPlayer::openOutlaws() {
    for (const char* button : {"start", "play", "outlaws"}) game->tap(button);
    game->awaitScene(SceneNumber::OutlawsMenuScene);
}

void RunPlayer::begin() {
    game->tap("newRun");
    const auto& cards = game->engine.scene().first<OutlawsNewGameUIController>()->model.cards;
    // The position counts from 0, so the third card gives 2. A mode without a card would give the
    // number of cards, one past the last.
    game->tap("select", int(std::ranges::find(cards, mode, &RunModeCard::mode) - cards.begin()));
    game->tap("startRun");
    game->awaitScene(SceneNumber::HangarScene);
    game->tap("launch");
    game->tap("answer", 1);
    game->awaitScene(SceneNumber::OutlawsMapScene);
}

void RunPlayer::travel() {
    while (!OutlawsResultUIController::instance()->running()) {
        // Not before the first battle. After a restart the run is taken up with "continue", where
        // begin() would start another.
        if (battles > 0 && Random::chance(restartChance)) {
            restart();
            openOutlaws();
            game->tap("continue");
            game->awaitScene(SceneNumber::OutlawsMapScene);
        }
        move();
        const Stage stage = fight();
        seconds += stage.seconds;
        // onStage may be left empty. onFault is called without such a test, so it has to be set
        // before play().
        if (onStage) onStage(stage);
        leaveBattle();
    }
}

/// What people have to say on the map.
void RunPlayer::readOn() {
    for (const char* button : {"choose", "next", "read"}) game->tapIfThere(button);
}

/// The bot moves to a harbour when the hull needs one, else anywhere. With an empty tank it waits.
void RunPlayer::move() {
    std::vector<SectorNode> open = OutlawsMapUIController::instance()->model.nodes;
    std::erase_if(open, [](const SectorNode& node) { return node.state != NodeState::Open; });
    if (open.empty()) throw std::runtime_error("there is no way on");
    const Outlaws::Session& saved = PrefsService::playableOutlawsSession();
    const bool isHurt = saved.currentShipHp < soundHull * PrefsService::currentPlayerShip().getMaxHp();
    auto harbour = std::ranges::find(open, "freeport", &SectorNode::sign);
    const SectorNode next = isHurt && harbour != open.end() ? *harbour : Random::pick(open);
    // The taps are repeated each time the condition is asked, until a scene loads. So the bot
    // reads what comes up in between, and a move refused for want of fuel is tried again until the
    // time is up.
    game->await(
        "the way to " + next.name,
        [&] {
            readOn();
            game->tapIfThere("node " + next.name);
            game->tapIfThere("move");
            return SceneLoadingService::instance()->isLoadingScene();
        },
        longestWaitForFuel);
    game->awaitScene(SceneNumber::BattleScene);
}

RunPlayer::Stage RunPlayer::fight() {
    const float hullBefore = PrefsService::playableOutlawsSession().currentShipHp;
    const double start = game->engine.clock.realSeconds;
    const double purseAtEnd = sendBot();
    BattleStateService& state = *BattleStateService::instance();
    const double pay = BattleRewards::moneyIn(state.finalRewards());
    // The purse was read before the pay, so 500 then and a reward of 120 must make 620 now.
    expectMoney(purseAtEnd + pay, mode == OutlawsGameMode::OneShot, "after a battle");
    // A copy, which finish() can still use for the rewards when the game has cleared its session.
    run = PrefsService::playableOutlawsSession();
    purseBefore = purse(false);
    const float wholeHull = PrefsService::currentPlayerShip().getMaxHp();
    // Hull won back in a battle counts as no loss and does not make up for earlier ones. From 800
    // to 500 of 1000 adds 0.3.
    hullsLost += std::max(0.f, hullBefore - run.currentShipHp) / wholeHull;
    return {.node = run.currentSector->currentLocation,
            .mission = missionType(),
            .result = state.battleEndResult(),
            .seconds = game->engine.clock.realSeconds - start,
            .money = pay,
            .fuel = PrefsService::playableFuel().balance,
            .hullLeft = run.currentShipHp / wholeHull};
}

double RunPlayer::sendBot() {
    BattleStateService& state = *BattleStateService::instance();
    SceneObject& bot = game->engine.scenes.lasting().create("bot");
    bot.add<BotPlayer>().skips = Random::chance(0.5f);
    double money = 0;
    // Reads the purse at the moment the result changes; once the wait below is over, the pay could
    // already be in it. The handler writes to a local variable, so the bot that it is tied to is
    // destroyed before this returns.
    state.onBattleEndResultChanged.subscribe(bot.require<BotPlayer>(),
                                             [&](auto&&...) { money = purse(mode == OutlawsGameMode::OneShot); });
    game->await("the helm", [&] { return state.gameDidStart() || state.gameDidEnd(); });
    // Waits for the helm first, so the ship sinks in a battle that has begun. The count also tells
    // travel() that a restart is allowed.
    if (++battles == mostBattles) ShipInstanceManager::flagship()->setHitPoints(0);
    game->await("the end of " + missionType(), [&] { return state.gameDidEnd(); }, longestBattle);
    bot.destroy();
    return money;
}

void RunPlayer::leaveBattle() {
    game->await("the way back", [this] {
        // Asked before the taps, because finish() presses "next" and "finish" on the results
        // itself.
        if (BotGame::isIn(SceneNumber::OutlawsMapScene)) return true;
        for (const char* button : {"skip", "next", "finish"}) game->tapIfThere(button);
        return false;
    });
    game->engine.runFrames(1);
}

/// Of a one-shot run the bot keeps one thing. Other runs have paid before their results are there.
void RunPlayer::finish() {
    double due = purseBefore;
    game->tap("next");
    if (mode == OutlawsGameMode::OneShot) {
        // A reference, so the money read below is that of the choice after both taps. It is read
        // before "claim" closes the matter.
        const RewardSelectModel& choice = RewardSelectUIController::instance()->model;
        game->tap("loot");
        game->tap("move");
        due += double(choice.money);
        game->tap("claim");
        game->tap("answer", 1);
    } else {
        due += BattleRewards::moneyIn(OutlawsContentGenerator::generateSessionRewards(run));
    }
    expectMoney(due, false, "after the run");
    game->tap("finish");
    game->awaitScene(SceneNumber::OutlawsMenuScene);
    // A session left behind would be offered again as a run to continue.
    if (!PrefsService::playableOutlawsSession().isEmpty()) onFault("the run is over, and still there");
}

void RunPlayer::expectMoney(double due, bool isOneShot, const std::string& when) {
    // Less than 1 is put down to rounding: 620.4 passes for 620, but 621 does not.
    if (std::abs(purse(isOneShot) - due) < 1) return;
    onFault(when + " the player has " + std::to_string(purse(isOneShot)) + " instead of " + std::to_string(due));
}
