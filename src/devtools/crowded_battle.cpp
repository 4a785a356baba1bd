/*
 * Sets up a battle of a chosen size and holds it there. The constructor works in a fixed order: it
 * loads the scene, waits for the battle to begin, widens the field, fills it, then runs 600 steps.
 * After that the caller goes on with step(), which tops up the missiles before each frame, and can
 * send idle ships on with keepMoving(). Both draw on the list that addShip fills, which does not
 * include the player's ship.
 */
#include "devtools/crowded_battle.h"

#include "battle/battle_state_service.h"
#include "battle/mission_config_service.h"
#include "combat/battle_environment_service.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/physics/rigid_body.h"
#include "foundation/scenes/game_session.h"
#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/fighter_groups.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"
#include "weapons/turrets/turret_controller.h"

// Squadrons come whole, so the number of fighters is rounded up to a multiple of this: 120 make 24
// squadrons, 12 make three with 15 craft.
static constexpr int craftInSquadron = 5;

static Vector3 somewhere(float field) {
    Vector2 place = Random::inCircle(field);
    return {place.x, 0, place.y};
}

CrowdedBattle::Crowd CrowdedBattle::Crowd::whole(int ships) {
    Crowd crowd = of(ships);
    crowd.fighters = ships * 2;
    crowd.isWhole = true;
    return crowd;
}

CrowdedBattle::CrowdedBattle(Engine& game, const std::string& scene, Crowd crowd) : game(game), crowd(crowd) {
    // Comes before anything here is drawn at random, so that places, angles and tubes follow from
    // the same seed.
    Random::seed(1);
    GameSession::instance()->missionOverride = Mission::fromJson("Levels/Missions/empty_mission");
    game.scenes.change(scene);
    game.runFrames(1);
    if (!game.runUntil([] { return BattleStateService::instance()->gameDidStart(); }, 60))
        throw std::runtime_error("no battle began");
    // This ship does not come from addShip and so lacks the huge hit points given there; a hold
    // keeps it alive instead.
    MissionConfigService::instance()->shipManager().playerShip()->damageOff.hold(owner);
    float field = widenField();
    for (int i = 0; i < crowd.ships; ++i) addShip(i, field);
    for (int i = 0; i < crowd.rocks; ++i) addRock(field);
    for (int i = 0; i < crowd.fighters; i += craftInSquadron) addSquadron(i / craftInSquadron, field);
    if (crowd.isWhole) game.scene().instantiate("static_clouds");
    MissionConfigService::instance()->shipManager().toggleAllNPCs(owner, true);
    for (int frame = 0; frame < 600; ++frame) step();
    if (game.scene().all<TurretController>().size() < size_t(crowd.ships * 8))
        throw std::runtime_error("guns are missing");
}

// Counts once, then launches the difference: with 400 wanted and 390 in flight, ten go off.
// Missiles that end during the frame are made up for at the next call.
void CrowdedBattle::step() {
    WeaponSpawnController& missiles = WeaponSpawnController::current();
    auto flying = std::ranges::count_if(missiles.projectiles(),
                                        [](auto& missile) { return missile && !missile->isDeadOrDestroyed(); });
    for (; flying < crowd.missiles; ++flying) missiles.spawnProjectile(launch());
    game.runFrames(1);
}

int CrowdedBattle::keepMoving() {
    int underWay = 0;
    for (Handle<ShipController> ship : ships) {
        ShipMovementController& pilot = *ship->movementController();
        // Only a ship at rest gets a new goal, so frequent calls do not turn the others off their
        // course.
        if (!pilot.isMoving()) pilot.moveTo(somewhere(BattleEnvironmentService::instance()->npcMoveField));
        underWay += pilot.currentSpeed() > 0;
    }
    return underWay;
}

// Area grows with the square of the radius, so the root keeps the room per ship equal: 60 ships
// give a factor of 1, 240 give 2. The sizes are multiplied in place, so a second call would widen
// them again.
float CrowdedBattle::widenField() const {
    float times = std::sqrt(float(crowd.ships) / 60);
    BattleEnvironmentService& field = *BattleEnvironmentService::instance();
    for (float* size : {&field.playerMoveField, &field.npcMoveField, &field.boundary}) *size *= times;
    return field.npcMoveField;
}

void CrowdedBattle::addShip(int number, float field) {
    static constexpr std::array characters{BehaviorType::Balanced, BehaviorType::Brawler, BehaviorType::Agile};
    Ship ship = *Ship::named("player_tiamat");  // it has the eight mounts
    ship.npcBehaviorType = characters[size_t(number) % characters.size()];
    ship.ammoLoadout = Ship::named("enemy_condor")->ammoLoadout;
    ship.maxHitPoints = ship.subsystemsHpMultiplier = 1e6f;
    ship.collisionDamageMultiplier = 0;
    if (crowd.isWhole) {
        ship.maxAuxPower = ship.apRecoveryRate = 1e3f;
        for (const char* module : {"ability_turret_burst", "ability_speed_armor", "ability_auto_missile"})
            ship.abilityLoadout.push_back({.prefabName = module});
    }
    Pose place{somewhere(field), fromAngles({0, Random::real(0, 360), 0})};
    // Odd numbers are friendly and even ones hostile, unless the crowd is at peace. As characters
    // go round in threes, six ships in a row cover each pairing of side and character.
    ships.push_back(ShipSpawnService::spawnUnit(crowd.isAtPeace || number % 2 ? Faction::Friendly : Faction::Enemy,
                                                ship, place, {}));
}

void CrowdedBattle::addSquadron(int number, float field) {
    static constexpr std::array kinds{"interceptor", "bomber", "basic_drone", "adv_drone"};
    FighterGroupController& group =
        FighterGroupController::create({.kind = kinds[size_t(number) % kinds.size()],
                                        .faction = number % 2 ? Faction::Friendly : Faction::Enemy,
                                        .place = somewhere(field),
                                        .count = craftInSquadron});
    for (FighterController* craft : group.fighters()) {
        // These craft exist already, while a ship's record is changed before it spawns, so both
        // the maximum and the present points are set.
        craft->unit().ship.maxHitPoints = 1e6f;
        craft->unit().setHitPoints(1e6f);
        craft->ammoConsumption = 0;
    }
    FighterGroups::current().add(group);
}

void CrowdedBattle::addRock(float field) {
    SceneObject& rock = game.scene().instantiate("drifting_rock", {.position = somewhere(field)});
    rock.require<RigidBody>().setVelocity(somewhere(4));
}

// Picks a ship, then one of its tubes, and looks for the nearest foe from that tube. It needs a
// ship in the list, a tube on it and a ship on the other side to aim at.
MissileLaunch CrowdedBattle::launch() const {
    static const Projectile& kind = *Projectile::named("player_missile_standard");
    ShipController& ship = *Random::pick(ships);
    ShipInstanceManager& units = MissionConfigService::instance()->shipManager();
    const auto& tubes = ship.shotSpawns();
    Pose tube = Random::pick(tubes)->transform.pose();
    ShipController* target =
        ship.isEnemyNPC() ? units.findClosestFriendlyShip(tube.position) : units.findClosestEnemyShip(tube.position);
    return {.projectile = kind,
            .owner = ship,
            .from = tube.position,
            .heading = tube.rotation,
            .targetPoint = target->transform().position()};
}
