#include "devtools/bot/bot_player.h"

#include "battle/battle_end_service.h"
#include "battle/battle_state_service.h"
#include "battle/field/pickup_controller.h"
#include "battle/field/solar_flare_hazard_controller.h"
#include "battle/mission_config_service.h"
#include "battle_ui/battle_pointer.h"
#include "battle_ui/controls/ability_ui_controller.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/displays/weapon_select_ui_controller.h"
#include "battle_ui/marks/enemy_ship_pointer_controller.h"
#include "battle_ui/marks/guest_sign.h"
#include "battle_ui/marks/objective_pointer_controller.h"
#include "combat/battle_environment_service.h"
#include "combat/on_tap_or_lmb_listener.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "combat/time_scale_service.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "foundation/constants.h"
#include "foundation/scenes/scene_loading_service.h"
#include "missions/frame/capture_zone_controller.h"
#include "missions/frame/guide.h"
#include "missions/generated/assassination_mission_controller.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/player_ship_unit.h"
#include "ships/player_target.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<BotPlayer> registered;

/// Seconds until the bot notices something, and between two orders to move.
static constexpr double reactionTime = 0.5, orderInterval = 4;
/// Seconds from one missile to the next.
static constexpr float quickestShot = 0.8f, slowestShot = 2;
/// The bot circles its enemy at this distance, within reach of nearly every gun, and so many degrees further with each
/// order.
static constexpr float keptDistance = 55, leastDegrees = 35, mostDegrees = 70;
/// The bot goes no farther out of its way for something that floats.
static constexpr float fetchDistance = 60;
/// How near the bot has to be to open a wreck.
static constexpr float wreckDistance = 35;
/// The bot saves its missiles for enemies that are this near, and not still high above the ice.
static constexpr float firingDistance = 110, firingHeight = 25;
/// Seconds for which the bot looks around before it leaves a battle that has nothing more for it.
static constexpr double patience = 10;

static Vector3 onTheIce(Vector3 point) { return {point.x, 0, point.z}; }

static float between(const ShipController& flagship, Vector3 point) {
    return distance(flagship.transform().position(), point);
}

void BotPlayer::onFrame(float) {
    hands.move(engine());
    auto* battle = BattleStateService::instance();
    if (!battle || battle->gameDidEnd()) return;
    if (battle->asleep()) {
        // A harbour has led the bot into the hangar, in the middle of the battle.
        if (SceneLoadingService::activeScene() == Constants::Scene::HangarScene) BotHands::press(engine(), "back");
        return;
    }
    answer();
    ShipController* flagship = ShipInstanceManager::flagship();
    const bool hasHelm = battle->gameDidStart() && !engine().input.mouseOff.held() && TimeScaleService::timeScale() > 0;
    // After a film the bot looks around first.
    if (!hasHelm && lastBusy > 0) lastBusy = clock().gameSeconds;
    if (!hasHelm || !flagship || flagship->isDeadOrDestroyed()) return;
    for (Skill& skill : skills)
        if (clock().gameSeconds >= skill.next) skill.next = clock().gameSeconds + (this->*skill.use)(*flagship);
}

// What the bot is told and asked.

/// The last answer is the one to do next. Where people talk, any answer will do.
void BotPlayer::answer() {
    constexpr double readingTime = 1;
    constexpr int mostAnswers = 4;
    if (clock().realSeconds < nextAnswer) return;
    nextAnswer = clock().realSeconds + readingTime;
    engine().interface->paint();  // where the buttons over ships and crates find their places
    auto press = [this](const char* button, int number = 0) { return BotHands::press(engine(), button, number); };
    if (chooseSquadron() || (skips && press("skip"))) return;
    if (press("choose", Random::whole(0, mostAnswers)) || press("choose")) return;
    if (const std::string lit = Guide::lit(); !lit.empty() && press(lit.c_str())) return;
    for (const char* goOn : {"nextPage", "read", "next", "openCrate"})
        if (press(goOn)) return;
    for (int last = mostAnswers; last-- > 0;)
        if (press("answer", last)) return;
    if (hasHailed || !press("hail")) return;
    hasHailed = true;
    lastBusy = clock().gameSeconds;
}

static std::vector<Objective> objectives() {
    auto* list = ObjectiveUIController::instance();
    return list ? list->data() : std::vector<Objective>();
}

static std::vector<Vector3> placesOf(const Objective& objective) {
    return objective.target ? std::vector{objective.target->transform.position()} : objective.places;
}

/// The bot counts as busy until the mission has said that the player may go, and as long as there is anybody to fight,
/// or something to do that may still lead to a fight.
double BotPlayer::leave(ShipController& flagship) {
    constexpr double longestErrand = 240;
    const bool isDecided = BattleEndService::escapeAsVictory() || BattleEndService::escapeAsDefeat();
    const ShipController* enemy =
        ShipInstanceManager::instance()->findClosestEnemyShip(flagship.transform().position());
    const bool hasJustCome = lastBusy == 0, isGuestComing = !hasHailed && flagship.scene().first<GuestSign>();
    if (hasJustCome || (!isDecided && enemy)) lastFight = clock().gameSeconds;
    // A guest may be coming; a harbour may also stay closed.
    const bool hasErrand =
        (isGuestComing || (!isDecided && !objectives().empty())) && clock().gameSeconds < lastFight + longestErrand;
    if (hasJustCome || hasErrand || (!isDecided && enemy)) lastBusy = clock().gameSeconds;
    if (clock().gameSeconds > lastBusy + patience && watch.press(engine(), "escape")) lastBusy = clock().gameSeconds;
    return reactionTime;
}

double BotPlayer::lookAround(ShipController&) {
    watch.look();
    return reactionTime;
}

// Where the bot goes.

static const ShipController* unitOf(const Objective& objective) {
    return objective.target ? objective.target->get<ShipController>() : nullptr;
}

/// Of a group in which somebody hides, the bot takes whom it has heard to be the one, or else anybody.
static const ShipController* suspect(const ShipController& flagship) {
    const auto* hunt = flagship.scene().first<AssassinationMissionController>();
    if (!hunt || hunt->initialEnemies().empty()) return nullptr;
    const auto& group = hunt->initialEnemies();
    return group[hunt->commRelaySite ? group.size() - 1 : 0].get();
}

/// Whom a mission wants the player to see instead of all other enemies.
static std::vector<ShipController*> pointedAt() {
    std::vector<ShipController*> units;
    if (auto* pointers = EnemyShipPointerController::instance())
        for (Handle<SceneObject> enemy : pointers->customEnemies)
            if (auto* unit = enemy ? enemy->get<ShipController>() : nullptr; unit && !unit->isDeadOrDestroyed())
                units.push_back(unit);
    return units;
}

/// The missile that a mission wants the player to see: only his guns can stop it, and they have to see it, too.
static std::optional<Vector3> pointedMissile() {
    if (auto* pointers = EnemyShipPointerController::instance())
        for (Handle<SceneObject> enemy : pointers->customEnemies)
            if (enemy && enemy->get<ProjectileController>()) return enemy->transform.position();
    return std::nullopt;
}

/// The bot fights ships before structures, which it leaves alone unless all have to go.
static std::vector<ShipController*> enemiesOf(const ShipController& flagship) {
    const ShipInstanceManager& units = *ShipInstanceManager::instance();
    const bool areAllWanted =
        MissionConfigService::instance()->missionConfig.objective == MissionObjective::DestroyOrCaptureAll;
    return areAllWanted && !units.hasActiveEnemyShips()
               ? units.findEnemyShipsByDistance(flagship.transform().position())
               : units.activeEnemyShips();
}

/// The bot fights the nearest enemy, but for the one that it is sent to sink it goes twice as far.
static const ShipController* opponentOf(const ShipController& flagship) {
    const std::vector<Objective> wanted = objectives();
    const auto enemies = pointedAt().empty() ? enemiesOf(flagship) : pointedAt();
    if (enemies.empty()) return suspect(flagship);
    auto cost = [&](const ShipController* enemy) {
        const bool isWanted = std::ranges::any_of(wanted, [&](auto& it) { return unitOf(it) == enemy; });
        return between(flagship, enemy->transform().position()) * (isWanted ? 0.5f : 1);
    };
    auto best = std::ranges::min_element(enemies, {}, cost);
    return best == enemies.end() ? nullptr : *best;
}

/// Squadrons go for whoever is nearest to those whom the mission wants to be safe, or else for the bot's own opponent.
const ShipController* BotPlayer::preyOfSquadrons(const ShipController& flagship) {
    for (const Objective& objective : objectives())
        if (const ShipController* unit = unitOf(objective); unit && unit->faction() == flagship.faction())
            return ShipInstanceManager::instance()->findClosestEnemyShip(unit->transform().position());
    return opponentOf(flagship);
}

/// Whether the place is a buoy that can be taken. There the bot has to stay, whoever shoots.
static bool isBuoy(Scene& scene, Vector3 place) {
    return std::ranges::any_of(scene.all<CaptureZoneController>(), [place](const CaptureZoneController* zone) {
        return distance(zone->transform().position(), place) < zone->radius;
    });
}

/// Where the mission wants the bot, but for its enemies. Once there, the bot waits on the move.
static std::vector<Vector3> errandsOf(const ShipController& flagship) {
    constexpr float thereAlready = 30, roomThere = 25;
    const ShipController* enemy = opponentOf(flagship);
    const bool isFought = enemy && between(flagship, enemy->transform().position()) < firingDistance;
    std::vector<Vector3> errands;
    for (const Objective& objective : objectives()) {
        const ShipController* unit = unitOf(objective);
        // Whoever is nobody's enemy can wait until the others are sunk.
        if (unit && (isHostile(unit->faction(), flagship.faction()) || (enemy && unit->faction() == Faction::Neutral)))
            continue;
        for (Vector3 place : placesOf(objective)) {
            const bool isThere = between(flagship, place) <= (unit ? keptDistance : thereAlready);
            const Vector2 aside = isThere ? Random::inCircle(roomThere) : Vector2();
            if (!isThere || (!unit && (!isFought || isBuoy(flagship.scene(), place))))
                errands.push_back(place + Vector3(aside.x, 0, aside.y));
        }
    }
    return errands;
}

/// Something that floats nearby, or a place where the mission wants it.
std::optional<Vector3> BotPlayer::errandOf(const ShipController& flagship) const {
    std::vector<Vector3> places;
    for (const PickupController* pickup : flagship.scene().all<PickupController>())
        if (pickup->canBeTakenBy(flagship) && between(flagship, pickup->transform().position()) <= fetchDistance)
            places.push_back(pickup->transform().position());
    if (places.empty()) places = errandsOf(flagship);
    if (places.empty() && find) return between(flagship, *find) > wreckDistance ? find : std::nullopt;
    auto nearest = std::ranges::min_element(places, {}, [&](Vector3 place) { return between(flagship, place); });
    return nearest == places.end() ? std::nullopt : std::optional(*nearest);
}

/// The bot searches with the button that a mission has lent it, and its eyes on the largest arrow.
double BotPlayer::search(ShipController&) {
    auto* modules = AbilityUIController::instance();
    auto* arrows = ObjectivePointerController::instance();
    if (!modules || !modules->missionButton) find.reset();
    if (!modules || !modules->missionButton || !arrows || !isAtHelm()) return reactionTime;
    const auto& pointers = arrows->model.pointers;
    if (auto largest = std::ranges::max_element(pointers, {}, &Pointer::size); modules->missionButton->isActive)
        find = largest == pointers.end() ? std::nullopt : std::optional(largest->place);
    else if (modules->missionButton->canPress && !modules->model.buttons.empty())
        watch.press(engine(), "useAbility", int(modules->model.buttons.size()) - 1);
    return reactionTime;
}

/// Presses buttons that a mission has put on the ice.
double BotPlayer::pressInWorld(ShipController& flagship) {
    constexpr double considers = 1.5;
    for (const OnTapOrLMBListener* button : flagship.scene().all<OnTapOrLMBListener>())
        if (button->running() && hands.fireAt(engine(), button->transform().position())) break;
    return considers;
}

/// As long as nobody fights, the bot has time to send a squadron where the mission wants somebody, and then takes its
/// own ship again. Who does not go is told so a few times.
double BotPlayer::leadOthers(ShipController& flagship) {
    constexpr double considers = 3;
    constexpr int mostOrders = 4;
    const PlayerCommand& command = PlayerCommand::current();
    PlayerUnit* unit = command.selectedUnit();
    const bool isQuiet =
        std::ranges::none_of(ShipInstanceManager::instance()->activeEnemyShips(), &ShipController::npcEnabled);
    if (!unit || command.ordersOff.held() || hands.areBusy() || command.units().size() < 2) return considers;
    // The first press selects a unit, the second brings it into the picture.
    auto choose = [this](int row) {
        for (int press = 0; press < 2; ++press) BotHands::press(engine(), "UnitRow", row);
    };
    if (!isQuiet) return leadSquadrons(flagship);
    std::vector<Vector3> places;
    for (const Objective& objective : objectives()) std::ranges::copy(placesOf(objective), std::back_inserter(places));
    if (unit == command.flagship()) {
        // Of several units, the one that the mission has lent the player.
        const auto all = command.units();
        const auto lent = std::ranges::find_if(all, [](const PlayerUnit* each) {
            const auto* ship = each->get<PlayerShipUnit>();
            return ship && ship->isLent;
        });
        if (!places.empty()) choose(lent == all.end() ? 1 : int(lent - all.begin()));
        return places.empty() ? considers : reactionTime;
    }
    const bool isOnItsWay = !unit->way().empty();  // or the unit would turn back for whatever it leaves behind
    if (isOnItsWay && places.size() > 1) {         // it is sent on from there
        ordersGiven = 0;
        return reactionTime;
    }
    if (places.empty() || isOnItsWay || ordersGiven++ == mostOrders) {
        ordersGiven = 0;
        choose(0);
        return considers;
    }
    // The arrow at the edge of the screen is the shortest way to what is far; it wants two taps.
    if (!BotHands::press(engine(), "pointer") || !BotHands::press(engine(), "pointer"))
        hands.sendShip(engine(), unit->object().transform.position(), places.front());
    return 2 * reactionTime;
}

/// A place away from a wall of fire that has come too near.
static std::optional<Vector3> escapeFromFire(const ShipController& flagship) {
    constexpr float tooNear = 45, ahead = 100;
    const auto* fire = flagship.scene().first<SolarFlareHazardController>();
    const Vector3 here = flagship.transform().position();
    return fire && fire->reaches(here, tooNear) ? std::optional(here + fire->transform().forward() * ahead)
                                                : std::nullopt;
}

bool BotPlayer::isAtHelm() {
    const PlayerCommand& command = PlayerCommand::current();
    return !command.selectedUnit() || command.selectedUnit() == command.flagship();
}

/// The numbers of the kinds of missiles that would leave the ship, and go off at this distance.
static std::vector<int> readyMissiles(float distance) {
    constexpr float armingMargin = 10;
    std::vector<int> ready;
    for (int i = 0; const WeaponMagazine& magazine : PlayerWeaponController::current().magazines) {
        if (magazine.canBeFired() && distance >= magazine.projectile.minArmingDistance + armingMargin)
            ready.push_back(i);
        ++i;
    }
    return ready;
}

/// Whether the bot searches for a wreck and cannot open one from here: a cloud keeps its missiles aboard, or the wreck
/// is too near for them.
static bool isSearchStuck(const ShipController& flagship, std::optional<Vector3> wreck) {
    const auto* modules = AbilityUIController::instance();
    return modules && modules->missionButton &&
           (flagship.weaponsOff.held() || (wreck && readyMissiles(between(flagship, *wreck)).empty()));
}

double BotPlayer::steer(ShipController& flagship) {
    const bool isUnderWay = flagship.movementController()->isMoving();
    if (!moves || !isAtHelm() || (isUnderWay && clock().gameSeconds < lastOrder + orderInterval)) return reactionTime;
    std::optional<Vector3> point = escapeFromFire(flagship);
    if (!point) point = pointedMissile();
    if (!point) point = errandOf(flagship);
    if (!point)
        if (const ShipController* enemy = opponentOf(flagship)) point = nextPointAround(flagship, *enemy);
    if (!point && isSearchStuck(flagship, find))
        point = flagship.transform().position() + flagship.transform().forward() * keptDistance;
    if (!point || flagship.steeringOff.held() || PlayerCommand::current().ordersOff.held()) return reactionTime;
    lastOrder = clock().gameSeconds;
    hands.sendShip(engine(), flagship.transform().position(),
                   BattleEnvironmentService::instance()->getClosestPointInPlayerMoveField(onTheIce(*point)));
    return reactionTime;
}

/// Whether somebody who is nobody's enemy lies at a point, or on the way there.
static bool isBarred(const ShipController& flagship, Vector3 point) {
    constexpr float beam = 18;
    const Vector3 here = flagship.transform().position();
    return std::ranges::any_of(
        flagship.engine().physics.sweep(here, beam, normalized(point - here), distance(here, point),
                                        {.layers = {Constants::Layer::Default}}),
        [](const Hit& hit) { return ShipController::of(*hit.collider) != nullptr; });
}

/// The bot circles an enemy on the way round that its nose already points, so that it keeps its speed; on the other one
/// when it would run into somebody.
Vector3 BotPlayer::nextPointAround(const ShipController& flagship, const ShipController& enemy) const {
    Vector3 centre = enemy.transform().position();
    Vector3 outwards = normalized(onTheIce(flagship.transform().position() - centre));
    float way = dot(cross(upward, outwards), flagship.transform().forward()) >= 0 ? 1.f : -1.f;
    const float degrees = Random::real(leastDegrees, mostDegrees);
    auto pointAt = [&](float angle) { return centre + aroundAxis(upward, angle) * outwards * keptDistance; };
    const Vector3 next = pointAt(way * degrees), back = pointAt(-way * degrees);
    // Among those whom it is about to attack, the bot minds nobody.
    const bool isFight = isHostile(enemy.faction(), flagship.faction());
    return isFight && isBarred(flagship, next) && !isBarred(flagship, back) ? back : next;
}

// How the bot fires.

/// The bot misjudges the enemy's way by up to half, and its hand slips the more the farther it aims.
static Vector3 aimByEye(const ShipController& enemy, float away, const Projectile& missile) {
    constexpr float meanSpeed = 0.85f, leastSlip = 3, slipPerUnit = 0.1f;
    const ShipMovementController* engines = enemy.movementController();
    float flight = away / (meanSpeed * missile.maxSpeed) * Random::real(0.5f, 1.2f);
    Vector2 slip = Random::inCircle(leastSlip + slipPerUnit * away);
    return onTheIce(enemy.transform().position() + (engines ? engines->velocity() * flight : Vector3())) +
           Vector3{slip.x, 0, slip.y};
}

static bool isPickerOpen() {
    auto* picker = WeaponSelectUIController::instance();
    return picker && picker->isOverlayVisible();
}

/// With no missile to choose the bot closes the list.
void BotPlayer::chooseMissile(const std::vector<int>& ready) {
    const int lastRow = int(PlayerWeaponController::current().magazines.size()) - 1;  // the list stands upside down
    if (ready.empty() || !BotHands::press(engine(), "chooseWeapon", lastRow - Random::pick(ready)))
        watch.press(engine(), "pickWeapon");
}

double BotPlayer::fire(ShipController& flagship) {
    const ShipController* enemy = opponentOf(flagship);
    const bool isAiming = PlayerCommand::current().isAnyAwaitingInteraction();  // the bot's next click is no missile
    if (!fires || isAiming || !BattlePointer::flagshipWeapons()) return reactionTime;
    const bool isAtWreck = find && between(flagship, *find) <= 1.5f * wreckDistance;
    const std::optional<Vector3> mark = isAtWreck ? find
                                        : enemy   ? std::optional(enemy->transform().position())
                                                  : std::nullopt;
    const float away = mark ? between(flagship, *mark) : 0;
    const std::vector<int> ready = readyMissiles(away);
    if (isPickerOpen()) {
        chooseMissile(ready);
        return reactionTime;
    }
    if (!mark || ready.empty() || away > firingDistance || std::abs(mark->y) > firingHeight) return reactionTime;
    PlayerWeaponController& weapons = PlayerWeaponController::current();
    if (!std::ranges::count(ready, weapons.currentWeaponIndex())) {
        watch.press(engine(), "pickWeapon");
        return reactionTime / 2;
    }
    const Projectile& missile = weapons.getCurrentWeapon()->projectile;
    if (hands.fireAt(engine(), isAtWreck ? *mark : aimByEye(*enemy, away, missile)))
        return Random::real(quickestShot, slowestShot);
    if (isAtWreck) return reactionTime / 2;
    // The camera keeps the target in the picture, and whoever is nobody's enemy cannot be one.
    if (!isHostile(enemy->faction(), flagship.faction())) hands.zoomOut(engine());
    else if (!PlayerTarget::is(*enemy)) BotHands::press(engine(), "nextTarget");
    return reactionTime / 2;
}
