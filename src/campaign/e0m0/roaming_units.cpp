/*
 * Keeps a battle supplied with ships and decides how much they have to do with the player. A
 * routine looks at the two sides in turn and spawns a group for one that has run out. Units that
 * spawn sends are kept in one list, from which the living of a side are picked; carriers have a
 * list of their own. Enemies start hidden from the player and are revealed by his hit. Once a
 * prize is set, new ones come unhidden and both sides turn to it.
 */
#include "campaign/e0m0/roaming_units.h"

#include <algorithm>

#include "battle_ui/marks/enemy_ship_pointer_controller.h"
#include "combat/player_command.h"
#include "engine/math/random.h"
#include "foundation/constants.h"
#include "foundation/helpers/list_extensions.h"
#include "missions/frame/mission_helper_controller.h"
#include "npc/npc_movement_controller.h"
#include "npc/npc_weapon_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/npc_fighter_group_controller.h"
#include "npc/squadrons/npc_ship_carrier_controller.h"
#include "npc/squadrons/ship_carrier_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"
#include "weapons/turrets/ship_turrets_manager.h"
#include "weapons/turrets/turret_controller.h"
#include "weapons/turrets/turret_effects.h"

static const RegisterComponent<RoamingUnits> registered;

/// Seconds between two looks, each at one side.
static constexpr double interval = 0.5;
/// How loud guns are that are only heard from afar.
static constexpr float distantVolume = 0.25f;

void RoamingUnits::fields(Fields& f) {
    f("enemyShipSpawns", enemyShipSpawns);
    f("friendlyShipSpawns", friendlyShipSpawns);
    f("enemyCarrierSpawn", enemyCarrierSpawn);
    f("friendlyCarrierSpawn", friendlyCarrierSpawn);
    f("enemyCarrier", enemyCarrier);
    f("friendlyCarrier", friendlyCarrier);
}

int RoamingUnits::maxRoamingNpcCount() { return Constants::isPC() ? 4 : 2; }

void RoamingUnits::start() {
    refilling.stop();
    refilling = refill();
}

Routine RoamingUnits::refill() {
    // With this extra wait the first look comes after a second, at the friendly side. Then the
    // sides take turns: friends at 1.0 and 2.0, enemies at 1.5 and 2.5.
    co_await seconds(interval);
    for (Faction side = Faction::Friendly;; side = side == Faction::Enemy ? Faction::Friendly : Faction::Enemy) {
        co_await seconds(interval);
        // Enemies are counted among the mission's units, friends only among those sent from here.
        // That is why spawnRoamingCarriers takes its ships out of the units: an enemy carrier
        // would otherwise hold back the next group.
        const bool hasSome =
            side == Faction::Enemy ? MissionHelperController::units().hasActiveEnemyShips() : !of(side).empty();
        if (!hasSome && !areAway) spawn(side, maxRoamingNpcCount(), true);
    }
}

static void changeVolume(TurretController& gun, float factor) {
    auto& sounds = gun.require<TurretEffects>();
    sounds.setBurstAmbSoundVolume(sounds.burstAmbSoundVolume * factor);
}

/// A new unit gets its guns a moment later.
void RoamingUnits::muffle(ShipController& unit) {
    unit.require<ShipTurretsManager>().onTurretSpawned.subscribe(
        unit, [](TurretController& gun) { changeVolume(gun, distantVolume); });
}

RoamingUnits::Units RoamingUnits::spawn(Faction side, int count, bool animated, Handle<SceneObject> places) {
    const bool isEnemy = side == Faction::Enemy;
    const Mission& mission = MissionHelperController::mission();
    // A negative count must become 0 first, or the cast would make it huge. The records are
    // copies, so the changes below do not reach the mission's lists.
    std::vector<Ship> records =
        ListExtensions::getRandom(isEnemy ? mission.enemies : mission.friendlies, size_t(std::max(count, 0)));
    for (Ship& record : records) {
        if (isEnemy) record.display.name = enemyNames.next();
        record.lootLoadout = {};  // nobody is here to gather anything
        if (!Constants::isPC()) record.ammoLoadout = {};
    }
    std::vector<Pose> spots = MissionHelperController::placesIn(places    ? places
                                                                : isEnemy ? enemyShipSpawns
                                                                          : friendlyShipSpawns);
    // Only the map's own places are turned round; places that a caller names keep their order.
    if (Random::chance(0.5f) && !places) std::ranges::reverse(spots);
    const Units units = ShipSpawnService::spawnUnits(
        side, records, spots, {.animate = animated, .onArrived = [this](ShipController& unit) { settle(unit); }});
    for (ShipController* unit : units) {
        sent.push_back(*unit);
        if (isEnemy && !prize) hide(*unit);
        muffle(*unit);
    }
    return units;
}

// Called on arrival. The prize is read at that moment, so one that was set while the unit came
// down counts as well.
void RoamingUnits::settle(ShipController& unit) {
    unit.setNpcEnabled(unit, true);
    if (prize) goForPrize(unit);
}

static void setPlayerFocus(ShipController& unit, float priority) {
    if (auto* pilot = unit.get<NPCMovementController>()) pilot->orders.playerPriority = priority;
    if (auto* gunner = unit.get<NPCWeaponController>()) gunner->playerFocusPriority = priority;
}

// The focus, the exclusion and the pointer entry are undone in reveal, so a step added here needs
// its counterpart there. Only setPrize takes back othersFight.
void RoamingUnits::hide(ShipController& enemy) {
    setPlayerFocus(enemy, 0);
    PlayerCommand::current().setExcluded(enemy.object(), true);
    PlayerCommand::current().othersFight.set(*this, true);
    if (auto* pointers = EnemyShipPointerController::instance()) pointers->excludeList.push_back(enemy.object());
    // The subscription is made in the name of this component, not of the enemy, hence the handle,
    // which is tested before use.
    enemy.onDamageReceived.subscribe(*this, [this, unit = Handle(enemy)](const ShipDamageResult& hit) {
        const ShipController* flagship = MissionHelperController::playerInstance();
        const bool isByPlayer = flagship && hit.sourceId == flagship->object().number();
        if (unit && isByPlayer && hit.type == ShipDamageResult::DamageType::Projectile) reveal(*unit);
    });
}

void RoamingUnits::reveal(ShipController& enemy) {
    PlayerCommand& command = PlayerCommand::current();
    // The exclusion doubles as the mark of a hidden unit, so a second hit ends here. The volume
    // went from 1 to 0.25 in muffle and goes back by a factor of 4; a second pass would make it 4.
    if (enemy.isDeadOrDestroyed() || !command.isExcluded(enemy.object().number())) return;
    setPlayerFocus(enemy, 1);
    for (TurretController* gun : enemy.require<ShipTurretsManager>().currentTurretControllers())
        changeVolume(*gun, 1 / distantVolume);
    command.setExcluded(enemy.object(), false);
    command.setTarget(&enemy.object());
    if (auto* pointers = EnemyShipPointerController::instance())
        std::erase(pointers->excludeList, Handle<SceneObject>(enemy.object()));
}

void RoamingUnits::setPrize(ShipController& unit, SceneObject& surroundings) {
    // Set first, as goForPrize reads it. The new places reach refill through the member that spawn
    // uses.
    prize = unit;
    PlayerCommand::current().othersFight.set(*this, false);  // from now on it is his fight
    enemyShipSpawns = surroundings;
    for (Faction side : {Faction::Friendly, Faction::Enemy})
        for (ShipController* each : of(side)) goForPrize(*each);
}

void RoamingUnits::goForPrize(ShipController& unit) {
    setPlayerFocus(unit, 0);
    auto* pilot = unit.get<NPCMovementController>();
    if (!pilot) return;
    // The orders are replaced as a whole, so the player's priority has to be given again beside
    // the prize.
    pilot->orders = {.places = {prize->object()}, .placePriority = 1, .playerPriority = 0};
    if (!unit.isEnemyNPC()) return;
    NPCBehavior bold = pilot->npcBehavior();
    bold.aggression = 1;
    pilot->setup(bold);
}

/// The carriers count for neither side: the battle goes on around them.
void RoamingUnits::spawnRoamingCarriers() {
    constexpr float roomToMove = 50;
    for (Faction side : {Faction::Friendly, Faction::Enemy}) {
        const bool isEnemy = side == Faction::Enemy;
        const SceneObject& place = *(isEnemy ? enemyCarrierSpawn : friendlyCarrierSpawn);
        ShipController& carrier =
            ShipSpawnService::spawnUnit(side, isEnemy ? enemyCarrier : friendlyCarrier,
                                        {place.transform.position(), place.transform.rotation()}, {.animate = true});
        carriers.push_back(carrier);
        MissionHelperController::units().remove(carrier);
        muffle(carrier);
        if (isEnemy) {
            hide(carrier);
            // A squadron's leader has a focus of its own, which hiding the carrier does not touch,
            // so it is set at each launch.
            carrier.require<ShipCarrierController>().onSquadronLaunched.subscribe(
                *this, [](FighterGroupController& squadron) {
                    if (auto* leader = squadron.get<NPCFighterGroupController>()) leader->playerFocusPriority = 0;
                });
        }
        // Carriers are large, and keep out of the way.
        NPCMovementController::order(carrier, {.places = {place}, .placePriority = 1});
        if (auto* pilot = carrier.get<NPCMovementController>()) {
            NPCBehavior settled = pilot->npcBehavior();
            settled.minTargetRange = roomToMove;
            pilot->setup(settled);
        }
        carrier.setNpcEnabled(carrier, true);
    }
}

void RoamingUnits::toggle(bool areThere) {
    areAway = !areThere;
    for (const auto& units : {sent, carriers})
        for (Handle<ShipController> unit : units)
            if (unit && !unit->isDeadOrDestroyed()) unit->object().setActive(areThere);
}

RoamingUnits::Units RoamingUnits::of(Faction side) const {
    // These are plain pointers for use at once, since a unit may be gone after a wait. The dead
    // stay in the list until clear and are passed over here.
    Units found;
    for (Handle<ShipController> unit : sent)
        if (unit && unit->faction() == side && !unit->isDeadOrDestroyed()) found.push_back(unit.get());
    return found;
}

void RoamingUnits::thinOut(Faction side, int left) {
    Units units = of(side);
    Random::shuffle(units);
    // After the shuffle the first ones stay: with four alive and left at 1, those at 1, 2 and 3
    // go. If no more than that are alive, nobody goes.
    for (size_t i = size_t(left); i < units.size(); ++i)
        side == Faction::Enemy ? units[i]->object().destroy() : units[i]->setHitPoints(0);
}

void RoamingUnits::clear() {
    // Both lists are emptied before the first unit is destroyed, so whatever asks for units
    // meanwhile finds none of these.
    for (const auto& units : {std::exchange(sent, {}), std::exchange(carriers, {})})
        for (Handle<ShipController> unit : units)
            if (unit) unit->object().destroy();
}
