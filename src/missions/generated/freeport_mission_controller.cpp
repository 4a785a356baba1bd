/*
 * Runs a stop at a harbour where the player may hail, buy repairs or enter the hangar. The order
 * of calls matters: applyDifficultyScaling() sets the chance from which onCreate() draws an
 * ambush, and onStart() sets up the harbour that onCreate() picked. story() then loops between
 * waiting, hailing and talk(), after ambush() if one was drawn. isInteractable() is the shared
 * gate, asked by that loop, the closed sign, the escape timer and the title of the results. Prices
 * go from calculateRepairCost() through the conversation to performRepair().
 */
#include "missions/generated/freeport_mission_controller.h"

#include "battle/battle_end_service.h"
#include "battle/battle_state_service.h"
#include "battle/battle_statistics.h"
#include "battle_ui/dialogue/conversation.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "battle_ui/marks/guest_sign.h"
#include "battle_ui/results/results_ui_controller.h"
#include "combat/battle_camera_service.h"
#include "combat/battle_news.h"
#include "combat/cutscene.h"
#include "combat/player_command.h"
#include "engine/math/random.h"
#include "foundation/cameras/skybox.h"
#include "foundation/constants.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/scenes/scene_loading_service.h"
#include "hangar/hangar_controller.h"
#include "hangar/stage/hangar_environment_controller.h"
#include "missions/frame/enemy_waves.h"
#include "missions/frame/payment.h"
#include "npc/npc_movement_controller.h"
#include "outlaws/outlaws_content_generator.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "weapons/player_weapon_controller.h"
#include "weapons/provoke_faction_changer.h"

static const RegisterComponent<FreeportMissionController> registered;

/// Damage by the player that the harbour forgives.
static constexpr float patience = 500;
/// How many times harder and farther the harbour's guns fire, once it has lost its patience.
static constexpr float angryGuns = 3.5f;
/// The parts of the hull up to which the harbour mends, with the blocks in which it does and the names of the prices.
static constexpr struct {
    const char *block, *price;
    float ratio;
} repairs[]{{"repair_25", "RepairCost_25", 0.25f},
            {"repair_50", "RepairCost_50", 0.5f},
            {"repair_75", "RepairCost_75", 0.75f},
            {"repair_all", "RepairCost_All", 1}};

void FreeportMissionController::fields(Fields& f) {
    GeneratedMissionController::fields(f);
    f("structureOptions", structureOptions);
    f("repairCostPerHp", repairCostPerHp);
    f("enemySpawnChance", enemySpawnChance);
    f("warningField", warningField);
}

// Has to run once and before onCreate(): a second call would raise the price again, and onCreate()
// draws the ambush from enemySpawnChance. On Hard 50 credits for a hit point become 75; otherwise
// the chance is 0, whatever the template says.
void FreeportMissionController::applyDifficultyScaling(const OutlawsMissionControllerData& run) {
    const bool isHard = mission().difficulty == MissionDifficulty::Hard;
    isInRun = run.isInRun();
    if (isHard) repairCostPerHp *= 1.5f;
    enemySpawnChance = isHard ? run.threatPart() : 0;
}

// The harbour.

void FreeportMissionController::onCreate() {
    GeneratedMissionController::onCreate();
    auto& waves = require<EnemyWaves>();
    // The waves are held back until ambush() sets canSpawnEnemyWaves, or enemies would come though
    // no ambush was drawn.
    waves.infiniteEnemySpawn = waves.canSpawnEnemyWaves = false;
    waves.enemyWaves = waves.waveSizeMin = 1;
    waves.waveSizeMax = mission().difficulty == MissionDifficulty::Hard ? 3 : 2;
    const std::vector<SceneObject*> options = structureOptions->children();
    SceneObject* chosen = Random::pick(options);
    for (SceneObject* option : options)
        if (option != chosen) option->destroy();
    harbour = chosen->require<ShipController>();
    // Drawn once for the whole battle. While it is true, isInteractable() keeps the harbour
    // closed, so nobody can hail it before the ambush has come.
    isAmbushToCome = Random::chance(enemySpawnChance);
}

void FreeportMissionController::onStart() {
    toggleSupplies(false);
    setupStructure();
}

void FreeportMissionController::setupStructure() {
    // A copy is changed and handed back by setup(), so name and guns have to be in it before that
    // call.
    Ship record = harbour->ship;
    record.display.name = OutlawsContentGenerator::generateFreeportName();
    record.turretLoadout.clear();
    for (size_t i = 0; i < harbour->turretSpawns().size(); ++i)
        record.turretLoadout.push_back(
            {.prefabName = Random::chance(0.5f) ? "player_turret_flak_2" : "player_turret_gatling_2"});
    harbour->setFaction(Faction::Neutral);
    harbour->setup(record);
    units().add(*harbour, Faction::Neutral);
    harbour->transform().setRotation(aroundAxis(upward, Random::real(0, 360)));
    harbour->object().add<GuestSign>();
    closedSign = scene().instantiate(warningField, {.parent = &harbour->object(), .active = false});
    // Once the damage reaches the threshold of 500, the harbour turns into an enemy, which closes
    // it through isInteractable(), and onProvoked() strengthens its guns.
    auto& temper = harbour->object().add<ProvokeFactionChanger>();
    temper.newFaction = Faction::Enemy;
    temper.dmgThreshold = patience;
    temper.onProvokeFactionChanged.subscribe(*this, [this](Faction) { onProvoked(); });
}

void FreeportMissionController::onFrame(float) {
    if (closedSign) closedSign->setActive(!isInteractable());
    if (auto* wayOut = EscapeTimerUIController::instance()) wayOut->setInHarbour(isInteractable());
}

/// Who leaves a harbour retreats from nobody.
void FreeportMissionController::onBattleDidEnd() {
    auto* results = ResultsUIController::instance();
    const bool isLeaving = BattleStateService::instance()->battleEndResult() == BattleEndResult::Retreat;
    if (results && isLeaving && isInteractable()) results->victoryTitleText = "title_cast_off";
}

void FreeportMissionController::onProvoked() {
    strengthen(*harbour, {{BuffType::TurretDamage, angryGuns}, {BuffType::TurretRange, angryGuns}});
    PlayerCommand::current().setTarget(&harbour->object());
}

// The null test comes first, since the harbour may be gone while onFrame() and the routines still
// ask.
bool FreeportMissionController::isInteractable() const {
    return harbour && !harbour->isDeadOrDestroyed() && harbour->faction() != Faction::Enemy && !isAmbushToCome &&
           !units().hasEnemies();
}

// The story.

Routine FreeportMissionController::story() {
    // Nobody is kept in a harbour.
    if (!mission().canEscape) BattleEndService::enableEscape();
    if (isAmbushToCome) co_await ambush();
    if (!harbour) co_return;
    auto& sign = harbour->require<GuestSign>();
    for (;;) {
        co_await until([this] { return isInteractable(); });
        presentObjectives({});
        hushMusic();
        if (auto* camera = BattleCameraService::instance()) camera->setupPlayerAndTarget(&harbour->object());
        sign.hail = "btn_hail_freeport";
        // firstOf() gives the index of what ended first: 0 is a hail, 1 means that the harbour has
        // closed, and then the loop starts again without a talk.
        const bool isHailed = co_await firstOf(sign.onHailed, until([this] { return !isInteractable(); })) == 0;
        if (!harbour) co_return;
        sign.hail.clear();
        if (isHailed) co_await talk();
    }
}

Routine FreeportMissionController::ambush() {
    co_await seconds(2);
    auto& waves = require<EnemyWaves>();
    waves.canSpawnEnemyWaves = true;
    // The ambush comes as soon as there is room for its ships.
    co_await waves.onWaveSpawned;
    // Cleared only now that the wave is there: from here on units().hasEnemies() keeps the harbour
    // closed, so there is no moment between in which it could be hailed.
    isAmbushToCome = false;
    const EnemyWaves::Ships wave = units().activeEnemyShips();
    PlayerCommand::current().setTarget(&wave[0]->object());
    for (ShipController* unit : wave) NPCMovementController::order(*unit, {.places = {harbour->object()}});
    say("ambush");
    presentObjectives({primary("ambush_objective")});
    say("ambush_msg");
}

// Knows a repair by the price in its text, so each repair answer has to carry a name that begins
// with RepairCost. talk() reverses only the unbroken run of them at the head of the list: 25, 50,
// 75, all becomes all, 75, 50, 25, and the answers after it keep their places.
static bool isRepair(const Scenario::DialogAction& answer) {
    return answer.actionText.find("{$RepairCost") != std::string::npos;
}

Routine FreeportMissionController::talk() {
    if (scenario.empty()) scenario = Scenario::anyOf("outlaws_freeport_scenario");
    Conversation talk(scenario);
    talk.canSkip = talk.retainHistory = false;
    const std::string name = harbour->ship.display.nameOrUnknown();
    talk.names["FreeportName"] = name;
    Prices prices;  // as the player has read them: his hull may mend meanwhile
    talk.onContentBlock.subscribe(talk, [this, &talk, &prices, name](Scenario::ContentBlock& block) {
        if (block.speakerCharacter && block.speakerCharacter->id == "freeport") block.speakerCharacter->name = name;
        // The notice on the wall is another one each time that the player looks at it.
        if (block.currentId == "talk.2") talk.names["Notice"] = getMissionStringRes(oneOf("notice"));
        if (block.currentId != "repair") return void(showOffers(talk, block, {}));
        // If the block is shown again after the hull has changed, no old price may remain.
        prices.clear();
        // A step that the hull has already reached costs 0 and gets no price. With 600 of 1000 hit
        // points, no repairs due and 50 credits each, 25 and 50 percent get none, 75 percent costs
        // 7500 and the full repair 20000.
        for (auto [id, price, ratio] : repairs)
            if (const int cost = calculateRepairCost(ratio); cost > 0) prices[price] = cost;
        // The most thorough repair comes first.
        std::ranges::reverse(block.actions.begin(), std::ranges::find_if_not(block.actions, isRepair));
        showOffers(talk, block, prices);
    });
    {
        constexpr float roomAroundShip = 20, roomAroundHarbour = 35;
        // Lives only in this block, so the shot ends before a repair or the hangar begins.
        const Shot both({{playerInstance()->object(), roomAroundShip}, {harbour->object(), roomAroundHarbour}},
                        {.fadesBack = false});
        co_await talk.play();
    }
    // The block on which the talk ended tells what was chosen.
    for (auto [block, price, ratio] : repairs)
        if (playerInstance() && talk.last() == block) performRepair(prices[price]);
    if (talk.last() == "hangar") co_await openHangar();
}

// Hit points still due from repairs count as if the ship had them. With a maximum of 1000, a ratio
// of 0.5, 300 hit points and 50 due, 150 are missing, which makes 7500 credits at 50 each. Above
// the mark the difference is negative and becomes 0.
int FreeportMissionController::calculateRepairCost(float targetHpRatio) const {
    if (!playerInstance()) return 0;
    const ShipController& ship = *playerInstance();
    const float missing = ship.ship.getMaxHp() * targetHpRatio - ship.currentHitPoints() - ship.repairsDue;
    return int(rounded(std::max(0.f, missing) * repairCostPerHp));
}

// Works back from the price to the hit points, so the player gets what he agreed to even if the
// hull has changed since: 7500 credits at 50 each mend 150.
void FreeportMissionController::performRepair(int cost) {
    const float healed = float(cost) / repairCostPerHp;
    auto repair = [&] {
        playerInstance()->mend(healed);
        BattleStatistics::trackOutlawsRepairCost(float(cost));
        if (!isInRun) return;
        // However the battle ends, the run keeps what the ship has now beyond what she came with. So that is paid for
        // good in the same write.
        const float kept = BattleStatistics::trackOutlawsRepair(healed);
        PrefsService::settleInBattle(rounded(kept * repairCostPerHp));
    };
    if (!payInBattle(cost, repair)) return;
    engine().sound.play("Sound/subsystem_repair");
    // This function has returned by then, so healed is copied, and the ship is looked up again as
    // she may be gone.
    after(*this, 2, [healed] {
        if (playerInstance())
            BattleNews::current().onSign.raise(playerInstance()->transform().position(),
                                               "+" + std::to_string(int(std::lround(healed))) + "HP", 2);
    });
}

/// The battle sleeps beneath it, and goes on where it was. The ship comes back with what was changed and the holes that
/// it had.
Routine FreeportMissionController::openHangar() {
    SceneLoadingService& scenes = *SceneLoadingService::instance();
    co_await until([&scenes] { return !scenes.isLoadingScene(); });
    if (!playerInstance()) co_return;
    cancelPlayerMovement();
    engine().sound.play("Sound/deck_door", {.channel = SoundChannel::Interface});
    // Kept as missing hit points, not as what is left, because the maximum may change in the
    // hangar. With 700 of 1000 she lacks 300, and a new maximum of 1200 brings her back with 900.
    const float missing = playerInstance()->ship.getMaxHp() - playerInstance()->currentHitPoints();
    scenes.params.set(SceneParameters::hangarRoom, HangarEnvironment::Simple);
    // Runs when the next scene is there, so the battle's sky is taken now and carried along by
    // value.
    scenes.registerActionOnNextScene([sky = engine().drawing.sky.newest("")](Scene& scene) {
        auto* hangar = scene.first<HangarController>();
        if (!hangar) return;
        setSky(*hangar, sky);
        hangar->setAvailableShips({PrefsService::currentPlayerShip().prefabName});
        hangar->onExitHangar = [] { SceneLoadingService::instance()->unloadScene(Constants::Scene::HangarScene); };
    });
    scenes.loadScene(Constants::Scene::HangarScene, LoadSceneMode::Over);
    // Resumes after the unloading that onExitHangar asks for. The ship is fetched anew, as she may
    // be gone by then.
    co_await scenes.onSceneUnloadedCallback;
    ShipController* ship = playerInstance();
    if (!ship) co_return;
    ship->setup(PrefsService::currentPlayerShip());
    if (auto* missiles = PlayerWeaponController::instance()) missiles->setup(*ship);
    restoreHull(ship->ship.getMaxHp() - missing);
}
