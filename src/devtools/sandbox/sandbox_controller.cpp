/*
 * Runs an endless battle. onStart spawns the player and his friends and leaves the enemies to
 * sendWaves, a routine that waits for one wave to be beaten before it sends the next. Meanwhile
 * onFrame turns keys into blows and repairs on the player's ship or its target. The loss of the
 * player's ship loads the same scene again, which starts everything over.
 */
#include "devtools/sandbox/sandbox_controller.h"

#include "battle/mission_config_service.h"
#include "combat/battle_news.h"
#include "foundation/cameras/skybox.h"
#include "ships/hull/damage.h"
#include "ships/player_target.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"

static const RegisterComponent<SandboxController> registered;

static constexpr float secondsToNextWave = 6, secondsToNextShip = 3;
/// What a key does to the hull, to the armour, and to each room.
static constexpr float hullBlow = 150, armorBlow = 60, subsystemBlow = 15;

void SandboxController::fields(Fields& f) {
    UIController::fields(f);
    f("playerShip", playerShip);
    f("friends", friends);
    f("waves", waves);
    f("sky", sky);
}

static ShipInstanceManager& units() { return MissionConfigService::instance()->shipManager(); }

static std::vector<Ship> recordsOf(const std::vector<std::string>& names) {
    std::vector<Ship> records;
    for (const std::string& name : names) {
        const Ship* ship = Ship::named(name);
        // A wrong name in the scene's file stops here with the name in the message, rather than
        // leaving a ship out.
        if (!ship) throw std::runtime_error("the sandbox knows no ship \"" + name + "\"");
        records.push_back(*ship);
    }
    return records;
}

void SandboxController::onStart() {
    setSky(*this, sky);
    MissionConfigService::instance()->missionConfig.skipAllIntro = true;
    // The list of records is a temporary that lives until the end of this statement, so the
    // pointer to its first record holds while the ship is spawned.
    ShipSpawnService::spawnPlayerShip({}, &recordsOf({playerShip})[0]).onDestroyed.subscribe(*this, [this] {
        after(*this, secondsToNextShip, [this] { scene().scenes.change(scene().name); });
    });
    ShipSpawnService::spawnUnits(Faction::Friendly, recordsOf(friends), {}, {});
    sendWaves();
}

Routine SandboxController::sendWaves() {
    // Without waves the loop does not run at all. With three, the fourth round has wave 3 and 3 %
    // 3 = 0, the first list again. Only the opening wave appears without animation.
    for (size_t wave = 0; !waves.empty(); ++wave) {
        for (ShipController* unit : ShipSpawnService::spawnUnits(Faction::Enemy, recordsOf(waves[wave % waves.size()]),
                                                                 {}, {.animate = wave > 0}))
            unit->setNpcEnabled(*this, true);
        // Waits for the last enemy to be gone, then gives the player a pause.
        co_await until([] { return !units().hasEnemies(); });
        co_await seconds(secondsToNextWave);
    }
}

void SandboxController::onFrame(float) {
    const Input& input = engine().input;
    ShipController* ship = input.held("shift") ? PlayerTarget::unit() : units().playerShip();
    // There may be no ship of the player's, or with Shift no target.
    if (!ship) return;
    for (auto [key, side] : {std::pair{"i", forward}, {"k", -forward}, {"j", -rightward}, {"l", rightward}})
        if (input.pressed(key)) strike(*ship, side);
    if (input.pressed("o")) ship->syncStatsWithPlayerDefault();
    // One press gives back as much as the hull part of one blow.
    if (input.pressed("h")) ship->mend(hullBlow);
}

void SandboxController::strike(ShipController& ship, Vector3 side) {
    // side is a unit axis, so the product keeps the extent along that axis alone and puts the blow
    // in the middle of that side, in front or behind, left or right.
    Damage damage{.type = ShipDamageResult::DamageType::Projectile,
                  .roll = {hullBlow},
                  .position = ship.transform().toWorld(side * ship.extent()),
                  .armorDamage = armorBlow};
    for (SubsystemType type : allSubsystems) damage.subsystemDamage[type] = subsystemBlow;
    engine().effects.play("hit_hull",
                          {.position = *damage.position, .rotation = ship.transform().rotation() * looking(side)});
    // The news goes out only if the blow did something and the ship is the player's own.
    if (ship.receive(damage) > 0 && ship.isPlayerPrimaryUnit) BattleNews::current().onPlayerStruck.raise({});
}
