/*
 * Provides the steps from which a boss's story is put together: the film, the talks, the start of
 * the fight and its end. A derived class calls them in its own order, but setBoss() has to come
 * before beginFight(), which uses the boss without a test. The boss is held in bossUnit and may
 * vanish during any wait, so the steps ask isBossLost() again after one. Modules, damage and
 * escape pods report back through callbacks while the story waits.
 */
#include "missions/bosses/boss_mission_controller.h"

#include <optional>

#include "abilities/modules/ability_controller.h"
#include "abilities/modules/ship_abilities_manager.h"
#include "battle/background_music_service.h"
#include "battle/field/ship_escape_pod_controller.h"
#include "battle_ui/dialogue/conversation.h"
#include "combat/battle_environment_service.h"
#include "combat/cutscene.h"
#include "engine/math/random.h"
#include "engine/physics/layers.h"
#include "engine/timelines/timeline_director.h"
#include "foundation/constants.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

void BossMissionController::fields(Fields& f) {
    OutlawsMissionController::fields(f);
    f("portrait", portrait);
    f("music", music);
    f("intro", intro);
    f("taunts", taunts);
}

// Drift stays off until beginFight() turns it on.
void BossMissionController::onStart() { toggleDrift(false); }

void BossMissionController::onBattleDidStart() {
    OutlawsMissionController::onBattleDidStart();
    toggleBattleMusic(false);
}

// Before the fight.

Routine BossMissionController::converse(std::string from) {
    Conversation talk(mission().initialScenarioPath);
    co_await talk.play(from);
}

// The first call creates the stage and later ones share it, so signals that a derived class allows
// beforehand belong to the very film that watchIntro() plays.
SceneObject& BossMissionController::stage() {
    if (!stageInstance) stageInstance = scene().instantiate(intro);
    return *stageInstance;
}

Routine BossMissionController::watchIntro() {
    auto& film = stage().require<TimelineDirector>();
    film.allow("presentBossNameCard", *this, &BossMissionController::presentBossNameCard);
    // The lights and the hidden layer are tied to this object, and come back when the routine
    // ends.
    Cutscene cutscene;
    if (auto* field = BattleEnvironmentService::instance()) field->toggleEnvironmentLights(cutscene, false);
    // The player's ship does not act in the film.
    engine().drawing.hiddenLayers[size_t(layerNumber(Constants::Layer::FriendlyShip))].hold(cutscene);
    co_await cutscene.play(film);
    // Whatever should outlive the film must have been moved out of the stage by now.
    stage().destroy();
}

void BossMissionController::presentBossNameCard() {
    constexpr double duration = 3;
    showNameCard(getMissionStringRes("boss_title"), getMissionStringRes("boss_subtitle"), duration);
}

// The fight.

void BossMissionController::setBoss(ShipController& unit) {
    bossUnit = unit;
    unit.toggleAllShipBehaviors(*this, false);
    // Reports that come after the loss are dropped, so an override can count on a living boss.
    unit.onDamageLevelUpdate.subscribe(*this, [this](PersistentDamageLevel level) {
        if (!isBossLost()) onBossDamageLevelUpdate(level);
    });
    unit.object().getInChildren<ShipEscapePodController>()->onEscapePodsLaunched.subscribe(
        *this, [this](const std::vector<ShipController*>& boats) { boat = boats.front(); });
}

// Also true before setBoss() was called, so a wait for the loss must not start earlier than that.
bool BossMissionController::isBossLost() const { return !bossUnit || bossUnit->isDeadOrDestroyed(); }

// Null if there is no boss, or he has no modules, or none of that name. Callers have to test for
// it.
AbilityController* BossMissionController::bossModule(const std::string& name) const {
    auto* manager = bossUnit ? bossUnit->get<ShipAbilitiesManager>() : nullptr;
    if (!manager) return nullptr;
    for (AbilityController* module : manager->modules())
        if (module->ability.prefabName == name) return module;
    return nullptr;
}

Routine BossMissionController::beginFight(std::string message) {
    toggleDrift(true);
    playBossMusic();
    bossUnit->toggleAllShipBehaviors(*this, true);
    co_await presentRedAlert();
    // The red alert takes time, and the boss can be lost in it. Then there is nothing left to
    // announce.
    if (isBossLost()) co_return;
    // Names that this boss has no module for are passed over.
    for (auto& [name, numbers] : taunts)
        if (AbilityController* module = bossModule(name))
            module->onCooldownStarted.subscribe(*this, [this, module, numbers] { taunt(*module, numbers); });
    presentObjectives({about(primary("objective_1"), *bossUnit)});
    co_await say(message);
    if (!isBossLost()) speak("taunt_intro");
}

/// A module that has a film of its own shows it first, and nobody is heard in it. One that found nobody in reach does
/// nothing, and is nothing to warn of.
Routine BossMissionController::taunt(Handle<AbilityController> module, std::vector<int> numbers) {
    constexpr double breath = 0.05;
    co_await seconds(breath);
    // The module is a handle because it can go during the wait. The number picked becomes part of
    // the key: 2 gives "taunt_2".
    if (!isBossLost() && playerInstance() && module && module->isActive())
        speak("taunt_" + std::to_string(Random::another(numbers, lastTaunt)));
}

void BossMissionController::playBossMusic() {
    if (music.empty()) toggleBattleMusic(true);
    else if (auto* player = BackgroundMusicService::instance()) player->playMusic(music);
}

void BossMissionController::onBossDamageLevelUpdate(PersistentDamageLevel level) {
    if (level != PersistentDamageLevel::None) speak("low_hp");
}

float BossMissionController::playerHull() {
    const ShipController* flagship = playerInstance();
    // Without a ship of the player this is 0, and so is any damage worked out from it.
    return flagship ? flagship->ship.getEffectiveMaxHp() : 0;
}

Routine BossMissionController::conclude(std::string from) {
    constexpr float wreckRoom = 35, boatRoom = 14;
    if (!playerInstance() || playerInstance()->isDeadOrDestroyed()) co_return;
    sealVictory();
    toggleBattleMusic(false);
    presentObjectives({});
    // Declared out here so that the picture lasts through the talk. It stays empty when the boss
    // is alive, as after a surrender, or when his wreck is already gone.
    std::optional<Cutscene> end;
    if (boss() && isBossLost()) {
        end.emplace().show({{boss()->object(), wreckRoom}});
        // The wreck is watched until its object is gone. Only then does the camera turn to the
        // first escape pod, if there is one.
        co_await until([this] { return !boss(); });
        if (boat) end->show({{boat->object(), boatRoom}});
    }
    co_await converse(from);
    enableEscapeAsVictory(false);
}
