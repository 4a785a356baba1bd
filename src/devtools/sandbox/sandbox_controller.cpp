#include "devtools/sandbox/sandbox_controller.h"

#include "battle/battle_environment_service.h"
#include "battle/battle_state_service.h"
#include "battle/mission_config_service.h"
#include "battle_ui/battle_ui_repo.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/displays/target_ui_controller.h"
#include "devtools/spectator_camera.h"
#include "foundation/constants.h"
#include "foundation/scenes/scene_loading_service.h"
#include "ships/damage.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_movement_controller.h"
#include "ships/ship_spawn_service.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<SandboxController> registered;

static constexpr float secondsToNextWave = 6, secondsToNextShip = 9, spacing = 55;
/// In pixels.
static constexpr float longestClick = 6;
static constexpr float blow = 150, subsystemBlow = 60;

void SandboxController::fields(Fields& f) {
    UIController::fields(f);
    f("playerShip", playerShip);
    f("friends", friends);
    f("waves", waves);
    f("sky", sky);
}

static ShipInstanceManager& units() { return MissionConfigService::instance()->shipManager(); }

void SandboxController::onStart() {
    engine().drawing.sky = sky;
    BattleStateService::instance()->setBattleState(BattleState::DidStart);
    launchPlayer();
    launch(Faction::Friendly, friends, -40);
    launchWave();
}

static const Ship& recordOf(const std::string& name) {
    if (const Ship* ship = Ship::named(name)) return *ship;
    throw std::runtime_error("the sandbox knows no ship \"" + name + "\"");
}

void SandboxController::launchPlayer() {
    isShipComing = false;
    auto& ship = ShipSpawnService::spawnPlayerShip({}, &recordOf(playerShip));
    if (auto* camera = object().getInChildren<SpectatorCamera>()) camera->followed = ship.object();
}

void SandboxController::launchWave() {
    isWaveComing = false;
    if (waves.empty()) return;
    launch(Faction::Enemy, waves[size_t(wave++) % waves.size()], 190);
}

/// In a line that faces the middle of the field.
void SandboxController::launch(Faction faction, const std::vector<std::string>& names, float distance) {
    for (size_t i = 0; i < names.size(); ++i) {
        float aside = (float(i) - float(names.size() - 1) / 2) * spacing;
        Quaternion heading = fromAngles({0, faction == Faction::Enemy ? 180.f : 0.f, 0});
        ShipSpawnService::spawnUnit(faction, recordOf(names[i]), {.position = {aside, 0, distance}, .rotation = heading},
                                    {.animate = true});
    }
    units().toggleAllNPCs(*this, true);
}

void SandboxController::showWave() {
    ObjectiveUIController& objectives = *require<BattleUIRepo>().objectiveUIController;
    objectives.setData({{.text = "Wave " + std::to_string(wave)}});
    objectives.setUIVisible(true);
}

void SandboxController::onFrame(float) {
    showWave();
    if (engine().input.pressed("escape")) SceneLoadingService::instance()->loadScene(Constants::Scene::MenuScene);
    if (!units().hasEnemies() && !std::exchange(isWaveComing, true)) after(*this, secondsToNextWave, [this] { launchWave(); });
    if (ShipController* ship = units().playerShip(); ship && !ship->isDeadOrDestroyed()) command(*ship);
    else if (!std::exchange(isShipComing, true)) after(*this, secondsToNextShip, [this] { launchPlayer(); });
}

void SandboxController::command(ShipController& ship) {
    const Input& input = engine().input;
    dragged = input.pressed("left button") || input.pressed("right button") ? 0 : dragged + length(input.pointerMoved());
    if (dragged <= longestClick && !input.pointerOverInterface()) {
        if (input.released("left button")) orderAt(ship, false);
        if (input.released("right button")) orderAt(ship, true);
    }
    TargetUIController& targets = *require<BattleUIRepo>().targetUIController;
    if (input.pressed("tab")) targets.targetNextEnemy();
    if (auto* weapons = PlayerWeaponController::instance()) {
        for (int i = 0; i < int(weapons->magazines.size()); ++i)
            if (input.pressed(std::to_string(i + 1))) weapons->setCurrentWeaponIndex(i);
        if (input.pressed("space") && targets.target()) weapons->fireCurrentWeapon(targets.target()->transform.position());
    }
    if (input.pressed("i")) strike(ship, forward);
    if (input.pressed("k")) strike(ship, -forward);
    if (input.pressed("j")) strike(ship, -rightward);
    if (input.pressed("l")) strike(ship, rightward);
    if (input.pressed("h")) ship.onPureDamageReceived(-blow);
}

/// Where the pointer touches the ice.
void SandboxController::orderAt(ShipController& ship, bool fires) {
    View view = engine().cameras.view();
    Vector3 way = view.directionThrough(engine().input.pointer());
    if (way.y >= 0) return;
    Vector3 point = view.eye.position - way * (view.eye.position.y / way.y);
    if (fires) {
        if (auto* weapons = PlayerWeaponController::instance()) weapons->fireCurrentWeapon(point);
    } else {
        point = BattleEnvironmentService::instance()->getClosestPointInPlayerMoveField(point);
        ship.movementController()->moveTo(point);
        engine().effects.play("zone_taken", {.position = point, .scale = 0.3f});
    }
}

void SandboxController::strike(ShipController& ship, Vector3 side) {
    Damage damage{.type = ShipDamageResult::DamageType::Projectile, .roll = {blow}};
    damage.position = ship.transform().position() + ship.transform().rotation() * side * 10.f;
    damage.armorDamage = blow;
    for (SubsystemType type : {SubsystemType::Engines, SubsystemType::Reactor, SubsystemType::Weapons, SubsystemType::Operations})
        damage.subsystemDamage[type] = subsystemBlow;
    ship.receive(damage);
    engine().effects.play("hit_hull", {.position = *damage.position});
}
