#include "devtools/ship_demo.h"

#include "battle_ui/displays/objective_ui_controller.h"
#include "engine/cameras/target_group.h"
#include "engine/cameras/virtual_camera.h"
#include "engine/math/random.h"
#include "foundation/effects/projectile_debug_utils.h"
#include "npc/npc_movement_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_subsystems_controller.h"
#include "weapons/target_scan.h"
#include "weapons/turret_controller.h"

static const RegisterComponent<ShipDemo> registered;

void ShipDemoModel::fields(Fields& f) {
    f("isAvatarShown", isAvatarShown);
    f("gunShots", gunShots);
    f("missileShots", missileShots);
    f("gunDelay", gunDelay);
    f("missileDelay", missileDelay);
}

void ShipDemo::fields(Fields& f) {
    UIController::fields(f);
    f("radius", radius);
    f("spin", spin);
    f("moveSpeed", moveSpeed);
    f("turnSpeed", turnSpeed);
    f("rollSpeed", rollSpeed);
}

static ShipController& flagship() { return *Handle<ShipController>(ShipInstanceManager::flagship()); }

void ShipDemo::toggleDemoCamera(bool on) {
    if (on == bool(demoCamera)) return;
    BattleView::current().displaysOff.set(*this, on, BattleView::silently);
    if (!on) return demoCamera->destroy();
    SceneObject& camera = scene().create("demo camera", {.rotation = fromAngles({20, -209, 0})});
    camera.add<TargetGroup>().targets = {{flagship().object(), 1, radius}};
    camera.add<VirtualCamera>().frames = camera;
    demoCamera = camera;
}

void ShipDemo::toggleFlyMode(bool on, bool withAvatar) {
    if (on == isFlying()) return;
    BattleView::current().displaysOff.set(*this, on, BattleView::silently);
    for (Holds* hands : {&engine().input.keyboardOff, &engine().input.mouseOff, &engine().input.touchOff})
        hands->set(*this, on);
    steerFlagship(on);
    model = {};
    if (!on) return flyCamera->destroy();
    const Pose eye = engine().cameras.view().eye;
    flyCamera = scene().create("fly camera", {.position = eye.position, .rotation = eye.rotation});
    flyCamera->add<VirtualCamera>();
    if (withAvatar) addAvatar();
}

/// As a computer's ship would, and unharmed.
void ShipDemo::steerFlagship(bool on) {
    ShipController* ship = ShipInstanceManager::flagship();
    if (!ship) return;
    ship->damageOff.set(*this, on);
    auto* pilot = ship->get<NPCMovementController>();
    if (!pilot) pilot = &ship->object().add<NPCMovementController>();
    pilot->setup(NPCBehaviorProfile::getBehavior(BehaviorType::Agile));
    pilot->setEnabled(on);
}

/// Its guns are those of the flagship, so they know whom to fire at.
void ShipDemo::addAvatar() {
    SceneObject& avatar = scene().instantiate("fly_avatar", {.parent = flyCamera.get()});
    const auto scan = std::make_shared<TargetScan>();
    launchers.clear();
    for (TurretController* turret : avatar.allInChildren<TurretController>()) {
        const bool isGun = turret->object().name == "gun";
        turret->setup(*Turret::named(isGun ? "player_turret_gatling_2" : "player_turret_msl"));
        turret->mountOn(flagship(), scan);
        turret->setEnabled(false);  // it waits for the mouse
        if (isGun) gun = turret;
        else launchers.push_back(turret);
    }
    model.isAvatarShown = true;
}

void ShipDemo::onFrame(float seconds) {
    if (demoCamera) {
        Transform& camera = demoCamera->transform;
        camera.setRotation(aroundAxis(upward, spin * seconds) * camera.rotation());
    }
    if (!isFlying()) return;
    if (engine().input.pressed("space", Input::Always) || !ShipInstanceManager::flagship()) return toggleFlyMode(false);
    fly(seconds);
    if (model.isAvatarShown) fireAvatar(seconds);
}

void ShipDemo::fly(float seconds) {
    const Input& input = engine().input;
    auto axis = [&](const char* more, const char* less) {
        return float(input.held(more, Input::Always)) - float(input.held(less, Input::Always));
    };
    const Vector2 picture = engine().cameras.size, aside = (input.pointer() * 2.f - picture) / picture.y;
    constexpr float restingPart = 0.1f;
    const Vector2 turn = length(aside) < restingPart ? Vector2() : aside * turnSpeed * seconds;
    Transform& eye = flyCamera->transform;
    eye.setRotation(eye.rotation() * fromAngles({turn.y, turn.x, axis("q", "e") * rollSpeed * seconds}));
    const Vector3 way{axis("d", "a"), axis("r", "f"), axis("w", "s")};
    eye.setPosition(eye.position() + eye.rotation() * way * moveSpeed * seconds);
}

void ShipDemo::fireAvatar(float seconds) {
    auto fire = [&](const char* button, int& shots, float& delay,
                    const std::vector<Handle<TurretController>>& turrets) {
        delay = std::max(0.f, delay - seconds);
        if (delay > 0 || shots < int(turrets.size()) || !engine().input.held(button, Input::Always)) return;
        for (const Handle<TurretController>& turret : turrets) turret->fireImmediate(true);
        shots -= int(turrets.size());
        delay = turrets.front()->turret.reloadTime;
    };
    fire("left button", model.gunShots, model.gunDelay, {gun});
    fire("right button", model.missileShots, model.missileDelay, launchers);
}

void ShipDemo::addObjectives(int count) {
    auto* display = ObjectiveUIController::instance();
    if (!display) return;
    for (auto& mark : objectiveMarks)
        if (mark) mark->destroy();
    objectiveMarks.clear();
    std::vector<Objective> objectives;
    for (int i = 0; i < count; ++i) {
        constexpr int reach = 500;
        const ObjectiveType type = Random::chance(0.5f) ? ObjectiveType::Primary : ObjectiveType::Secondary;
        const Vector3 place(Random::whole(-reach, reach), 0, Random::whole(-reach, reach));
        objectives.push_back({type, nameOf(type) + "-" + std::to_string(i), place});
        const Colour colour =
            type == ObjectiveType::Primary ? ProjectileDebugUtils::yellow : ProjectileDebugUtils::white;
        objectiveMarks.push_back(ProjectileDebugUtils::drawDebugCube(place, 20, colour));
    }
    display->setUIVisible(true);
    display->setData(objectives);
}

void ShipDemo::damageSubsystems() {
    ShipSubsystemsController& rooms = flagship().require<ShipSubsystemsController>();
    OrderedMap<SubsystemType, float> damage;
    for (SubsystemType type :
         {SubsystemType::Engines, SubsystemType::Reactor, SubsystemType::Weapons, SubsystemType::Operations})
        damage[type] = rooms.of(type).max / 4;
    rooms.applySubsystemDamages(damage);
}

void ShipDemo::damageHull() { flagship().onPureDamageReceived(200); }
