/*
 * Runs the script of one battle and gives it the tools to tell its story. Battle states reach
 * enter(), which keeps them in `missed` until prepare() has let a frame pass; then they are played
 * back in order, and story() begins once, when the game has started. The rest are helpers for such
 * scripts: words and lessons, waits for ships and places, arrivals and departures, a clear stage
 * for films, and endings. What is switched off for a while is held by a scope or another owner,
 * whose lifetime decides how long it lasts.
 */
#include "missions/frame/mission_helper_controller.h"

#include "battle/background_music_service.h"
#include "battle/battle_end_service.h"
#include "battle/battle_state_service.h"
#include "battle/field/obstacle_spawn_controller.h"
#include "battle/field/pickup_controller.h"
#include "battle/field/pickup_spawn_controller.h"
#include "battle/mission_config_service.h"
#include "battle/support_service.h"
#include "battle_ui/controls/support_power_picker_view_controller.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "battle_ui/overlays/battle_canvas_ui_controller.h"
#include "battle_ui/results/results_ui_controller.h"
#include "combat/battle_camera_service.h"
#include "combat/battle_environment_service.h"
#include "combat/battle_news.h"
#include "combat/battle_view.h"
#include "combat/cutscene.h"
#include "combat/player_command.h"
#include "combat/player_input.h"
#include "combat/player_unit.h"
#include "combat/time_scale_service.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/physics/collider.h"
#include "engine/time/game_timer.h"
#include "foundation/constants.h"
#include "foundation/defaults_service.h"
#include "foundation/effects/prop.h"
#include "foundation/helpers/string_extensions.h"
#include "npc/squadrons/npc_ship_carrier_controller.h"
#include "ships/flight/ship_arrival.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"
#include "weapons/base_weapon_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"

static const RegisterComponent<MissionHelperController> registered;

/// How many seconds alerts and lines are shown.
static constexpr double redAlertSeconds = 3.75, verdictSeconds = 2, escapePromptSeconds = 2.5, usualLineSeconds = 3;

// This service and the battle state must exist, since both are dereferenced here. alerts() and
// canvas() may give null, so their callers check.
static MissionConfigService& config() { return *Handle<MissionConfigService>(MissionConfigService::instance()); }
static BattleStateService& battle() { return *Handle<BattleStateService>(BattleStateService::instance()); }
static AlertUIController* alerts() { return AlertUIController::instance(); }
static BattleCanvasUIController* canvas() { return BattleCanvasUIController::instance(); }

Mission& MissionHelperController::mission() { return config().missionConfig; }
ShipInstanceManager& MissionHelperController::units() { return config().shipManager(); }
ShipController* MissionHelperController::playerInstance() { return units().playerShip(); }

void MissionHelperController::fields(Fields& f) {
    f("playerShipSpawn", playerShipSpawn);
    f("enemyShipSpawns", enemyShipSpawns);
}

// Keeps the order of the group's children. An empty handle gives an empty list.
std::vector<Pose> MissionHelperController::placesIn(Handle<SceneObject> group) {
    std::vector<Pose> places;
    if (group)
        for (const SceneObject* place : group->children()) places.push_back(place->transform.pose());
    return places;
}

// The course of the battle.

void MissionHelperController::onCreate() {
    // Before the battle's own work: the end sends the alerts away, and whoever still waited for one would go on.
    battle().onBattleStateChanged.subscribe(*this, [this](BattleState, BattleState next) {
        if (next == BattleState::DidEnd) stopRoutines();
    });
    // Nobody chats over the player's wreck.
    BattleNews::current().onFlagshipLost.subscribe(*this, [this] {
        // While anyone holds `flagshipLossOff`, the loss of the flagship does not end the story,
        // and the routines go on.
        if (auto* end = BattleEndService::instance(); end && !end->flagshipLossOff.held()) stopRoutines();
    });
    battle().onBattleStateEntered.subscribe(*this, &MissionHelperController::enter);
    battle().onBattleEndResultChanged.subscribe(*this, [this](BattleEndResult result) {
        if (result == BattleEndResult::Victory) onMissionSuccess.raise();
    });
    placePlayer();
}

void MissionHelperController::onEnable() {
    // Enabling again after the preparation may only begin a story that has not begun yet. While
    // prepare() still runs, it is not started a second time.
    if (isReady) beginStory();
    else if (!preparing.running()) preparing = prepare();
}

/// A script that stands in the scene itself is there before the player's ship.
Routine MissionHelperController::placePlayer() {
    // Once the ship is there, initPlayerPosition() moves it to the spawn; without a spawn it stays
    // where it is.
    if (!playerInstance()) co_await units().onPlayerShipChanged;
    initPlayerPosition();
}

void MissionHelperController::initPlayerPosition() {
    if (playerShipSpawn && playerInstance())
        playerInstance()->transform().jumpTo(playerShipSpawn->transform.position(),
                                             playerShipSpawn->transform.rotation());
}

/// All start hooks of what is new run before the next frame. Until then the player has neither displays nor the helm:
/// the story may begin with a cut-scene.
Routine MissionHelperController::prepare() {
    // Lives to the end of the routine, so displays and helm come back only after the missed states
    // and beginStory(). A story that takes its own hold at once therefore leaves no gap in which
    // the player sees or steers anything.
    Scope curtain;
    BattleView::current().displaysOff.hold(curtain);
    togglePlayerInput(curtain, false);
    co_await nextFrame();
    // Must be set before the states are played back, or enter() would only put each of them into
    // `missed` again.
    isReady = true;
    // The exchange empties `missed` first, so the loop runs over a list of its own. With WillStart
    // and DidStart kept, both hooks run here, in that order.
    for (BattleState state : std::exchange(missed, {})) enter(state);
    // Does nothing if a DidStart among the missed states has already begun the story.
    beginStory();
}

void MissionHelperController::enter(BattleState state) {
    if (!isReady) return missed.push_back(state);
    switch (state) {
    case BattleState::WillStart: onBattleWillStart(battle().didSkipIntro()); break;
    case BattleState::DidStart:
        // The hook comes before the story, so what it sets up is there when story() begins.
        onBattleDidStart();
        beginStory();
        break;
    case BattleState::DidEnd: onBattleDidEnd(); break;
    default: break;
    }
}

void MissionHelperController::beginStory() {
    // The order of the conditions matters: the exchange is reached only when the component runs
    // and the game has started. Before that `didBeginStory` stays false, and a later call from
    // onEnable(), enter() or prepare() can still begin the story.
    if (running() && battle().gameDidStart() && !std::exchange(didBeginStory, true)) story();
}

// Words.

std::string MissionHelperController::getMissionStringRes(const std::string& id) const {
    // The prefix is added here, so callers pass the bare id. A key that already has the prefix
    // must go to presentQuickAlert() instead.
    return StringExtensions::fillIn(DefaultsService::getDefaultString(getStringResPrefix() + id),
                                    {names.begin(), names.end()});
}

// Gives back an id, not a text. A text under the id itself wins over numbered ones. Numbers are
// counted from 1 up to the first gap: with _1, _2 and _4 only the first two are drawn. Without any
// text the id comes back as it was.
std::string MissionHelperController::oneOf(const std::string& id) {
    auto isText = [this](const std::string& variant) {
        return DefaultsService::isDefaultString(getStringResPrefix() + variant);
    };
    std::vector<std::string> variants;
    if (isText(id)) return id;
    for (int number = 1; isText(id + "_" + std::to_string(number)); ++number)
        variants.push_back(id + "_" + std::to_string(number));
    // The last choice is kept for each id separately, so drawing a variant of one line does not
    // disturb another.
    return variants.empty() ? id : Random::another(variants, lastVariants[id]);
}

std::string MissionHelperController::getPlatformStringSuffix() { return Constants::isPC() ? "pc" : "mobile"; }

Wait MissionHelperController::say(const std::string& id, const std::string& portrait) {
    // Looked up by the id as given, before a variant is drawn: numbered variants of a line share
    // its speaker, its seconds and the way it is shown.
    const std::string key = getStringResPrefix() + id;
    const CampaignScript::Line* told = CampaignScript::instance().find(key);
    if (!told) logError(title(), "campaign_script.json does not say who speaks " + key);
    // A line that the script does not know is logged but still said, with the defaults of a Line
    // and for 3 seconds.
    CampaignScript::Line line = told ? *told : CampaignScript::Line{.seconds = usualLineSeconds};
    line.text = oneOf(id);
    if (!portrait.empty()) line.portrait = portrait;
    return say(line);
}

Wait MissionHelperController::say(const CampaignScript::Line& line) {
    const bool isRead = line.shown == LineShown::Read, isSpoken = isRead || line.shown == LineShown::Timed;
    // A line that is neither Read nor Timed becomes a quick alert, without portrait or colour.
    if (!isSpoken) return announce(line.text, line.seconds);
    // Without a display the wait still takes as long as the line, so the script keeps its pace.
    if (!alerts()) return seconds(line.seconds);
    AlertMessageBlock block{getMissionStringRes(line.text), line.portrait};
    // A portrait from the caller or from the line itself goes before the one of the speaker. A
    // speaker named here must have an entry in the script.
    if (block.portrait.empty() && !line.speaker.empty())
        block.portrait = CampaignScript::instance().speakers.at(line.speaker).portrait;
    if (!line.colour.empty()) block.colour = line.colour;
    block.duration = line.seconds;
    // Only one speaker is heard at a time: whatever still stands there makes way for the new line,
    // even if its time is not over.
    alerts()->dismissAllAvatarAlerts();
    return isRead ? alerts()->presentInteractiveAvatarAlert(block) : alerts()->presentTimedAvatarAlert(block);
}

Wait MissionHelperController::presentQuickAlert(const std::string& key, double duration) {
    // The wait that stands in for a missing display runs in real time, unlike the one in say().
    return alerts() ? alerts()->presentQuickAlert(key, duration) : seconds(duration).inRealTime();
}

Wait MissionHelperController::announce(const std::string& id, double duration) {
    return presentQuickAlert(getMissionStringRes(id), duration);
}

Wait MissionHelperController::presentRedAlert() {
    return alerts() ? alerts()->presentRedAlert() : seconds(redAlertSeconds);
}

void MissionHelperController::showNameCard(const std::string& title, const std::string& subtitle, double duration) {
    if (canvas()) canvas()->showNameCard(title, subtitle, duration);
}

/// `lesson` is "e0m2_subsystems". Its pictures are called like its texts:
/// "Levels/Missions/e0m2/img_subsystems_tutorial".
static void addPages(const std::string& lesson, const ui::Images& images, std::vector<ui::PagedPopupData>& pages) {
    const std::string title = lesson + "_tutorial_title", text = lesson + "_tutorial_description";
    // The id needs an underscore, since it parts the folder from the picture's name. Without one,
    // find() gives npos and the second substr() throws.
    const size_t split = lesson.find('_');
    const std::string picture =
        "Levels/Missions/" + lesson.substr(0, split) + "/img" + lesson.substr(split) + "_tutorial";
    auto addPage = [&](const std::string& ending) {
        if (!DefaultsService::isDefaultString(text + ending)) return false;
        // A page without a picture of its own shows the one for the whole lesson.
        pages.push_back({title, text + ending, images.hasPicture(picture + ending) ? picture + ending : picture});
        return true;
    };
    // The first kind of text that exists wins: a single page for everyone, then one for the
    // platform, such as "_pc", then the pages _1, _2 and so on up to the first gap. The kinds are
    // never mixed.
    if (addPage("") || addPage("_" + MissionHelperController::getPlatformStringSuffix())) return;
    for (int number = 1; addPage("_" + std::to_string(number));) ++number;
}

/// Whether the player chooses support, or a place for it or for a module.
static bool isPlayerChoosing() {
    const auto* support = SupportPowerPickerViewController::instance();
    return (support && support->isOpen()) || PlayerCommand::current().isAnyAwaitingInteraction();
}

Routine MissionHelperController::teach(std::vector<std::string> lessons) {
    ui::Interface* interface = engine().interface.get();
    if (!interface) co_return;
    ui::Question question{.answers = {"btn_continue"}};
    for (const std::string& lesson : lessons) {
        const std::string own = getStringResPrefix() + lesson;
        // The title decides: a lesson with the mission's prefix goes before a shared one of the
        // same name.
        addPages(DefaultsService::isDefaultString(own + "_tutorial_title") ? own : lesson, interface->images,
                 question.pages);
    }
    // During a lesson a fade would stand still, too, and the lesson before a black picture.
    co_await until([] { return !isPlayerChoosing() && (!alerts() || alerts()->model.black == 0); });
    // Owns the frozen time, the blocked input and the question, and keeps them until the routine
    // ends, which is after the answer. It is made only after the wait above, which needs time to
    // run.
    Scope pause;
    TimeScaleService::freezeTime(pause);
    togglePlayerInput(pause, false);
    // The callback refers to this event. It lives in the routine's frame, so it is still there
    // when the answer comes.
    Event<> closed;
    interface->ask(pause, question, [&closed](int) { closed.raise(); });
    co_await closed;
}

Objective MissionHelperController::primary(const std::string& id, std::vector<Vector3> places) const {
    return {ObjectiveType::Primary, getMissionStringRes(id), std::move(places)};
}

Objective MissionHelperController::secondary(const std::string& id, std::vector<Vector3> places) const {
    return {ObjectiveType::Secondary, getMissionStringRes(id), std::move(places)};
}

// Works on a copy and returns it, so it can be put around primary() or secondary() to tie their
// objective to a ship.
Objective MissionHelperController::about(Objective objective, const ShipController& unit) {
    objective.target = unit.object();
    return objective;
}

void MissionHelperController::strengthen(ShipController& unit,
                                         std::initializer_list<std::pair<BuffType, float>> factors) {
    for (auto [statistic, factor] : factors)
        unit.buffController()->applyBuff(statistic, factor, BuffUpdateMethod::Multiply);
}

void MissionHelperController::presentObjectives(const std::vector<Objective>& objectives) {
    auto* list = ObjectiveUIController::instance();
    if (!list) return;
    list->setData(objectives);
    // An empty list hides the display, so this call also takes the objectives away.
    list->setUIVisible(!objectives.empty());
}

void MissionHelperController::showFromAbove(SceneObject& place) {
    PlayerCommand::current().setMovementMode(true);
    if (auto* camera = BattleCameraService::instance()) camera->centerCameraOnUnitDirect(place, true);
}

// Waits.

Wait MissionHelperController::titleCardDismissed() const {
    // Without a canvas there is no card to wait for, and the wait is over at once.
    return until([] { return !canvas() || canvas()->isTitleCardDismissed(); });
}

Routine MissionHelperController::playerEnters(Area area) {
    const Prop ring(&scene().instantiate("destination", {.position = area.middle}));
    ring.get()->transform.setLocalScale(Vector3(area.radius));
    // Asks for the player's ship at each check, so one that has replaced the former flagship
    // counts too. enters() is bound to a single unit instead.
    co_await until([area] { return playerInstance() && area.isReachedBy(*playerInstance()); });
}

/// Gives false when the unit is gone, or never was there.
static Wait whileAlive(Handle<ShipController> unit, Wait wait) {
    // An empty handle has no number to wait on. The temporary Scope lends its own and is gone at
    // the end of this line, so the wait depends on something that no longer exists and fails as it
    // would for a lost unit.
    wait.needed = unit.number() ? unit.number() : Scope().number();
    return wait;
}

Wait MissionHelperController::enters(Handle<ShipController> unit, const Area& area) const {
    return whileAlive(unit, until([unit, area] { return unit && area.isReachedBy(*unit); }));
}

Wait MissionHelperController::sendTo(Handle<ShipController> unit, Vector3 place, double latest) const {
    Handle<ShipMovementController> pilot = unit ? unit->movementController() : nullptr;
    if (pilot) pilot->moveTo(place);
    // Arrival means within the ship's own error margin, not on the exact point. Without a movement
    // controller this stays false, and for a living unit `latest` ends the wait.
    auto hasArrived = [pilot, place] { return pilot && pilot->distanceTo(place) <= pilot->moveTargetErrorMargin; };
    return whileAlive(unit, until(hasArrived)).orAfter(latest);
}

// Who comes, and who leaves.

std::vector<ShipController*> MissionHelperController::land(Faction side, const std::vector<Ship>& records,
                                                           std::vector<Pose> places) {
    // Where something lies in the way, ships would come down in front of it, far from where they are wanted.
    std::vector<Pose> blocked;
    // A place counts as free when the search for a safe point gives back exactly the same
    // position. Any shift means that something is in the way.
    std::erase_if(places, [&blocked](const Pose& place) {
        const bool isFree =
            ShipArrival::getSafeSpawnPoint(place.position, ShipSpawnService::safeRadius) == place.position;
        if (!isFree) blocked.push_back(place);
        return !isFree;
    });
    // Blocked places go to the end rather than being dropped: A, B, C with B blocked become A, C,
    // B. There are still as many places as before, but the free ones stand first.
    places.insert(places.end(), blocked.begin(), blocked.end());
    // Handed over as `onArrived`: the ship's NPC is switched on when the ship is down, not on its
    // way.
    auto fight = [](ShipController& unit) { unit.setNpcEnabled(unit, true); };
    return ShipSpawnService::spawnUnits(side, records, places,
                                        {.animate = true, .spawnSafely = true, .onArrived = fight});
}

/// Where an enemy who has given up leaves the field: not through the player's ship.
static Vector3 wayOutOf(const ShipController& enemy) {
    const auto& field = *BattleEnvironmentService::instance();
    const ShipController* flagship = ShipInstanceManager::flagship();
    // Multiplying by this sets the height to 0, so only the direction on the plane counts. Without
    // a flagship the way leads away from the middle.
    const Vector3 onIce{1, 0, 1}, here = enemy.transform().position() * onIce,
                                  there = flagship ? flagship->transform().position() * onIce : Vector3();
    // Goes far beyond the edge first and is then brought back to the nearest point of the field.
    // With the flagship at x = 10, the enemy at x = 40 and a `playerMoveField` of 100, the point
    // before that is x = 240.
    return field.getClosestPointInPlayerMoveField(here + normalized(here - there) * 2.f * field.playerMoveField);
}

// Changes the side and withdraws the unit, but gives no order to leave; sendAway() adds that.
void MissionHelperController::standDown(ShipController& enemy) {
    enemy.setFaction(Faction::Neutral);
    units().withdraw(enemy);
}

void MissionHelperController::sendAway(ShipController& enemy) {
    if (enemy.isDeadOrDestroyed()) return;
    if (auto* carrier = enemy.get<NPCShipCarrierController>()) {
        // The squadrons get their order to dock while the controller is still enabled; it is
        // switched off afterwards.
        carrier->dockAllSquadrons();
        carrier->setEnabled(false);
    }
    // The ship itself is the owner, so its arms stay off for as long as it exists, even if this
    // script is gone before it has left.
    for (Holds* arms : {&enemy.weaponsOff, &enemy.turretsOff, &enemy.abilitiesOff}) arms->hold(enemy);
    standDown(enemy);
    ShipArrival::moveToExitSequence(enemy, wayOutOf(enemy), true);
}

Routine MissionHelperController::spare(Handle<ShipController> enemy) {
    constexpr float enough = 0.3f;
    // The enemy must exist when this is called. The hold comes before the wait, so that one heavy
    // hit from above the threshold does not sink the ship before the check has seen it.
    enemy->sinkingOff.hold(*this);
    // With 1000 hit points at most, the enemy gives up below 300; at exactly 300 it still fights.
    co_await until([enemy] { return !enemy || enemy->currentHitPoints() < enough * enemy->ship.getMaxHp(); });
    if (!enemy) co_return;
    // Held by the enemy and not by this script, so it lasts for the whole way out.
    enemy->damageOff.hold(*enemy);
    sendAway(*enemy);
}

void MissionHelperController::sendEnemiesAway() {
    for (ShipController* enemy : units().units(Faction::Enemy)) sendAway(*enemy);
}

/// All who help the player.
static std::vector<ShipController*> helpers(Scene& scene) {
    std::vector<ShipController*> units = scene.all<ShipController>();
    std::erase_if(units, [](const ShipController* unit) {
        return unit->faction() != Faction::Friendly || unit == MissionHelperController::playerInstance();
    });
    return units;
}

void MissionHelperController::restHelpers(const Owner& film) const {
    // The film is the owner of the stun, so the helpers rest no longer than it lives.
    for (ShipController* unit : helpers(scene())) unit->stun(film);
}

/// A ship that has no part in a film goes out of its picture: to the side on which it lies, or the next one that is
/// free.
static void makeRoomFor(const ShipController& player, ShipController& other) {
    // A ship with a radius of 15 needs 75. If it lies 50 to the left of the player's ship, it is
    // moved out to 75 on that same side; at 75 or more it stays.
    const float room = 60 + other.radius(), clearance = 20, step = 30;
    const Vector3 onIce{1, 0, 1}, centre = player.transform().position() * onIce,
                                  way = other.transform().position() * onIce - centre;
    if (length(way) >= room) return;
    // A ship exactly at the player's place has no direction from it, so it goes to the player's
    // right.
    const Vector3 aside = length(way) > 0 ? normalized(way) : player.transform().right();
    Vector3 place = centre + aside * room;
    // Each try turns the first direction by 30 degrees more, around the player's ship. If none of
    // the places is free, the ship ends up at the last one, 330 degrees round, which is taken
    // unchecked.
    for (float turned = step; turned < 360 && !ShipArrival::isSafeSpawnPoint(place, {}, clearance); turned += step)
        place = centre + aroundAxis(upward, turned) * aside * room;
    other.transform().jumpTo(place, other.transform().rotation());
}

/// A rock near the player's ship may stand before the eye.
static void hideRocksAround(const ShipController& player) {
    constexpr Vector3 view{90, 90, 90};
    const Vector3 here = player.transform().position();
    std::vector<Collider*> rocks;
    // The box reaches 90 to each side of the ship, and only the obstacle layer is asked. The rocks
    // are switched off, not destroyed.
    player.engine().physics.around({here - view, here + view}, {.layers = {Constants::Layer::Obstacle}}, rocks);
    for (Collider* rock : rocks) rock->object().setActive(false);
}

// Without a player's ship the cast holds one empty handle, which the loops of the other overload
// skip.
void MissionHelperController::clearStage() { clearStage({playerInstance()}); }

void MissionHelperController::clearStage(const std::vector<Handle<ShipController>>& cast) {
    auto plays = [&cast](const Component& one) {
        // Compares the objects and not the components, so the same test serves pickups and ships.
        return std::ranges::any_of(cast, [&one](auto unit) { return unit && &unit->object() == &one.object(); });
    };
    if (auto* support = SupportService::instance()) support->object().setActive(false);
    config().destroySpawnedProjectiles();
    // Supplies and rocks stay off after the film until someone calls toggleDrift(true).
    toggleDrift(false);
    ShipController* flagship = playerInstance();
    const bool canGather = flagship && !flagship->isDeadOrDestroyed();
    for (PickupController* pickup : scene().all<PickupController>()) {
        if (plays(*pickup) || pickup->isOver()) continue;
        // Treasure goes to the flagship before its pickup is destroyed, so clearing the stage does
        // not cost the player what was still lying about. A dead flagship gets nothing.
        if (canGather && pickup->isTreasure()) pickup->giveQuietly(*flagship);
        pickup->onDestroyPickup(false);
    }
    for (ShipController* unit : scene().all<ShipController>()) {
        if (plays(*unit)) continue;
        // Only living ships of other sides that the manager still lists under their faction stay
        // in sight, and they move aside if they need room. Friends, wrecks and units no longer
        // listed are switched off.
        const bool isStaying = unit->faction() != Faction::Friendly && !unit->isDeadOrDestroyed() &&
                               std::ranges::count(units().units(unit->faction()), unit);
        if (!isStaying) unit->object().setActive(false);
        else if (unit->needsRoom())
            for (auto player : cast)
                if (player) makeRoomFor(*player, *unit);
    }
    for (auto player : cast)
        if (player) hideRocksAround(*player);
}

void MissionHelperController::toggleDrift(bool isOn) {
    toggleSupplies(isOn);
    if (auto* rocks = ObstacleSpawnController::instance()) rocks->setEnabled(isOn);
}

void MissionHelperController::toggleSupplies(bool isOn) {
    if (auto* supplies = PickupSpawnController::instance()) supplies->setEnabled(isOn);
}

void MissionHelperController::toggleBattleMusic(bool isOn) {
    auto* music = BackgroundMusicService::instance();
    if (!music) return;
    // Set before the music changes, in both directions. hushMusic() changes the music without
    // touching it.
    music->ignoreIntensity = !isOn;
    if (isOn) music->playMusic(BattleMusicMode::Battle);
    else music->stopCurrentMusic();
}

void MissionHelperController::hushMusic() {
    if (auto* music = BackgroundMusicService::instance()) music->playMusic(BattleMusicMode::Ambience);
}

// The player's ship.

ShipController& MissionHelperController::replaceFlagship(const Ship& record, const std::string& prefabName) {
    // Remembered before the new ship is spawned, because playerInstance() may mean the new one
    // afterwards. The old ship goes last, since the new one takes its position; references to it
    // must not be used after this call.
    Handle<ShipController> former = playerInstance();
    ShipController& flagship =
        ShipSpawnService::spawnPlayerShip(former ? former->transform().position() : Vector3(), &record, prefabName);
    if (former) former->object().destroy();
    return flagship;
}

void MissionHelperController::restoreHull(float hitPoints) {
    ShipController& flagship = *playerInstance();
    // Keeps the crew from commenting on hit points that the script sets. Afterwards the chatter is
    // on, whatever it was before. There must be a player's ship.
    flagship.playChatterOnDamageReceived = false;
    flagship.setHitPoints(hitPoints);
    flagship.playChatterOnDamageReceived = true;
}

void MissionHelperController::cancelPlayerMovement() {
    if (PlayerUnit* flagship = PlayerCommand::current().flagship()) flagship->stop();
}

Routine MissionHelperController::stopForStory() {
    const Handle<PlayerUnit> flagship = PlayerCommand::current().flagship();
    if (!flagship) co_return;
    // Copied before stop(), because the checks below take an empty way to mean that no new order
    // has come.
    const std::vector<Vector3> way(flagship->way().begin(), flagship->way().end());
    flagship->stop();
    // A ship that was not under way has nothing to resume, so no film is waited for.
    if (way.empty()) co_return;
    // Whoever orders something else before the film begins does not want the old way back.
    co_await until([flagship] { return Cutscene::isActive() || !flagship || !flagship->way().empty(); });
    co_await until([] { return !Cutscene::isActive(); });
    // Only a ship still without orders takes up its old way. If the player has sent it elsewhere
    // before the film, the first wait ends on that new way, and the new way stays.
    if (flagship && flagship->way().empty()) flagship->go(way);
}

void MissionHelperController::stopInCutscenes() {
    BattleView::current().onStoryBegun.subscribe(*this, [this] { stopForStory(); });
}

void MissionHelperController::cancelAndBlockPlayerMovement() {
    cancelPlayerMovement();
    // The stop comes first, so the ship does not go on along its old way while orders are off. The
    // block belongs to this controller, and unblockPlayerMovement() lifts only this one.
    PlayerCommand::current().ordersOff.set(*this, true);
}

void MissionHelperController::unblockPlayerMovement() { PlayerCommand::current().ordersOff.set(*this, false); }

void MissionHelperController::punishEscape(const Handle<ShipController>& guard, const std::string& taunt,
                                           Projectile missile) {
    // The record is a copy, so these values hold for the missiles fired here and not for the
    // caller's record.
    missile.initialSpeed = 25;
    missile.minSubsystemDamage = 75;
    missile.maxSubsystemDamage = 125;
    auto* wayOut = EscapeTimerUIController::instance();
    if (!wayOut) return;
    // `guard` is kept by reference, so the caller's handle must live as long as the override, as a
    // member does. `nextShot` is part of the mutable lambda and keeps its time from one call to
    // the next.
    wayOut->overrideEscapeButton(*this, [this, wayOut, &guard, taunt, missile, nextShot = GameTimer()]() mutable {
        const ShipController* flagship = playerInstance();
        if (!guard || !flagship || flagship->isDeadOrDestroyed()) return;
        // Within the missile's reload time a further attempt does nothing: no taunt and no shot.
        if (!nextShot.every(missile.reloadTime, clock())) return;
        wayOut->barred.set(*this, true);
        // The variant is drawn before say() looks the line up, so each numbered taunt needs its
        // own entry in the script and may have its own speaker.
        say(oneOf(taunt));
        // The way out is barred and the taunt is said even if the guard cannot fire; only the
        // missile is left out.
        if (!guard->npcEnabled() || guard->shotSpawns().empty()) return;
        const SceneObject& tube = *Random::pick(guard->shotSpawns());
        BaseWeaponController::tryPlayShotSpawnAnimator(tube);
        // The missile is as strong as its record says: nothing that strengthens the guard counts.
        WeaponSpawnController::current().spawnProjectile({.projectile = missile,
                                                          .owner = *guard,
                                                          .from = tube.transform.position(),
                                                          .heading = tube.transform.rotation(),
                                                          .targetTransform = flagship->object()});
    });
}

// Endings.

/// The prompt belongs to the scene, because a trader may end the mission in the middle of it.
static Routine presentEscapePrompt(Scene&, std::string firstKey, std::string prompt) {
    // Both are complete keys, so they go to presentQuickAlert(); announce() would put the
    // mission's prefix before them.
    if (!firstKey.empty()) co_await MissionHelperController::presentQuickAlert(firstKey, verdictSeconds);
    // Asked only now, because the battle may have been decided during the verdict's 2 seconds.
    if (!BattleStage::isDecided()) MissionHelperController::presentQuickAlert(prompt, escapePromptSeconds);
}

/// A mission may have words of its own for the prompt to escape.
std::string MissionHelperController::escapePrompt() const {
    const std::string own = getStringResPrefix() + "escape_enabled";
    return DefaultsService::isDefaultString(own) ? own : "msg_escape_enabled";
}

void MissionHelperController::enableEscapeAsVictory(bool showObjectivesCompleteMsg) {
    if (showObjectivesCompleteMsg) engine().sound.play("Sound/ui_objective_done", {.channel = SoundChannel::Interface});
    // Not awaited: escape is enabled at once, while the words are still on the screen. Without the
    // verdict its key is empty, and the prompt comes first.
    presentEscapePrompt(scene(), showObjectivesCompleteMsg ? "title_mission_objectives_complete" : "", escapePrompt());
    BattleEndService::enableEscapeAsVictory();
}

void MissionHelperController::enableEscapeAsDefeat(bool showObjectivesFailMsg) {
    if (showObjectivesFailMsg) engine().sound.play("Sound/ui_objective_failed", {.channel = SoundChannel::Interface});
    presentEscapePrompt(scene(), showObjectivesFailMsg ? "title_mission_objectives_failed" : "", escapePrompt());
    BattleEndService::enableEscapeAsDefeat();
}

void MissionHelperController::sealVictory() { BattleEndService::sealVictory(); }

void MissionHelperController::closeChapter() {
    sealVictory();
    if (auto* results = ResultsUIController::instance()) results->closeChapter();
}

Routine MissionHelperController::endChapter() {
    constexpr double untilResults = 5;
    Cutscene epilogue;
    // Comes before the check, which may end the battle: by then the victory is sealed and the
    // results have been told that the chapter closes.
    closeChapter();
    BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = true});
    co_await seconds(untilResults);
}
