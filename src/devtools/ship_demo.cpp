/*
 * Tools for showing and filming a battle: a camera that circles a target, a flight with the free
 * camera, and calls that set up displays, objectives and damage. Both camera modes end in
 * updateDisplays, which works out from the wanted displays and the current mode what may be seen.
 * In flight the flagship is steered by the computer, while an avatar with guns of its own may
 * follow the camera; onFrame moves its jets and fires, and onLateFrame places it once the camera
 * has moved.
 */
#include "devtools/ship_demo.h"

#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/photo/free_camera_controller.h"
#include "combat/player_input.h"
#include "engine/cameras/target_group.h"
#include "engine/cameras/virtual_camera.h"
#include "engine/math/random.h"
#include "foundation/cameras/camera_extensions.h"
#include "foundation/effects/projectile_debug_utils.h"
#include "menus/fps_counter_controller.h"
#include "npc/npc_movement_controller.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "weapons/turrets/target_scan.h"
#include "weapons/turrets/turret_controller.h"

static const RegisterComponent<ShipDemo> registered;

void DemoDisplays::fields(Fields& f) {
    f("canvasUI", canvasUI);
    f("worldUI", worldUI);
    f("fpsCounter", fpsCounter);
    f("cursor", cursor);
    f("escape", escape);
    f("keybindLabels", keybindLabels);
}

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
    f("demoCameraTgt", demoCameraTgt);
    f("demoCamTgtSearchName", demoCamTgtSearchName);
}

// For callers that need a flagship to exist. steerFlagship and onFrame can be without one and
// check the pointer themselves.
static ShipController& flagship() { return *Handle<ShipController>(ShipInstanceManager::flagship()); }

void ShipDemo::showDisplays(const DemoDisplays& wanted) {
    displays = wanted;
    updateDisplays();
}

void ShipDemo::updateDisplays() {
    // Filming hides the canvas and the marks in the world whatever was asked for; the timer, the
    // frame rate and the key hints follow displays alone. So this has to run again whenever the
    // mode or the wishes change.
    const bool isFilming = isLooking() || isFlying();
    BattleView::current().displaysOff.set(*this, isFilming || !displays.canvasUI, BattleView::silently);
    CameraExtensions::toggleWorldUI(*this, !isFilming && displays.worldUI);
    // The timer, the frame rate and the interface may each be absent, and are then passed over.
    if (auto* escape = EscapeTimerUIController::instance()) escape->screen.hidden.set(*this, !displays.escape);
    if (auto* rate = engine().scenes.lasting().first<FPSCounterController>())
        rate->screen.hidden.set(*this, !displays.fpsCounter);
    if (engine().interface) engine().interface->keyHintsOff.set(*this, !displays.keybindLabels);
    engine().input.cursor.set(*this, false);  // onLateFrame hides it
}

/// A copy has the name of its template.
static SceneObject* findCopy(SceneObject& top, const std::string& name) {
    // Goes down each branch before the next one and gives the first match, so of several copies
    // with one name it finds the first in that order.
    if (top.name == name) return &top;
    for (SceneObject* child : top.children())
        if (SceneObject* found = findCopy(*child, name)) return found;
    return nullptr;
}

SceneObject& ShipDemo::demoTarget() {
    // A target that was set goes first, then a copy found by its name, and last the flagship. A
    // name that finds nothing therefore shows the flagship.
    if (demoCameraTgt) return *demoCameraTgt;
    SceneObject* copy = demoCamTgtSearchName.empty() ? nullptr : findCopy(scene().top(), demoCamTgtSearchName);
    return copy ? *copy : flagship().object();
}

void ShipDemo::toggleDemoCamera(bool on) {
    // Asking for the state it is in does nothing, so a second camera is never made on top of the
    // first.
    if (on == isLooking()) return;
    if (on) {
        SceneObject& camera = scene().create("demo camera", {.rotation = fromAngles({20, -209, 0})});
        camera.add<TargetGroup>().targets = {{demoTarget(), 1, radius}};
        camera.add<VirtualCamera>().frames = camera;
        demoCamera = camera;
    } else {
        demoCamera->destroy();
    }
    // Last, because the displays depend on whether the camera is there.
    updateDisplays();
}

FlyCamera& ShipDemo::flyCamera() const { return require<FlyCamera>(); }

void ShipDemo::toggleFlyMode(bool on, bool withAvatar) {
    constexpr float flyingDegreesHigh = 90;
    // The exchange stores the new state and gives the old one, so a repeated call changes nothing,
    // not even the ammunition.
    if (std::exchange(isFlyModeEnabled, on) == on) return;
    // The player's controls are off during the flight, which is why the flight reads its keys with
    // Input::Always.
    toggleControls(*this, !on);
    if (auto* photos = FreeCameraController::instance()) photos->forbidden.set(*this, on);
    steerFlagship(on);
    flyCamera().setEnabled(on);
    if (on) engine().cameras.degreesHigh = flyingDegreesHigh;
    updateDisplays();
    // Sets shots and delays back to their defaults. It has to come before addAvatar, which marks
    // the avatar as shown in this same model.
    model = {};
    // The old avatar goes on leaving as well as on entering, so there is at most one.
    if (flyModeAvatar) flyModeAvatar->destroy();
    if (on && withAvatar) addAvatar();
}

/// The flagship flies as a computer's ship would, and unharmed.
void ShipDemo::steerFlagship(bool on) {
    ShipController* ship = ShipInstanceManager::flagship();
    if (!ship) return;
    ship->damageOff.set(*this, on);
    auto* pilot = ship->get<NPCMovementController>();
    // The pilot is added on the first flight and stays on the ship; later flights only switch it
    // on and off.
    if (!pilot) pilot = &ship->object().add<NPCMovementController>();
    pilot->setup(NPCBehaviorProfile::getBehavior(BehaviorType::Agile));
    pilot->setEnabled(on);
}

/// The avatar's guns are those of the flagship, so they know whom to fire at.
void ShipDemo::addAvatar() {
    // The outer object is what onLateFrame moves with the camera. The boat is its child, so it
    // keeps its own place before the eye.
    flyModeAvatar = scene().create("avatar");
    SceneObject& boat = scene().instantiate("fly_avatar", {.parent = flyModeAvatar.get()});
    // One scan is shared by all the turrets of the boat.
    const auto scan = std::make_shared<TargetScan>();
    // Those of an earlier flight belonged to an avatar that has been destroyed.
    launchers.clear();
    for (TurretController* turret : boat.allInChildren<TurretController>()) {
        // The name of the object decides: "gun" becomes the gatling on the left button, and any
        // other turret a launcher on the right one.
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
        // Multiplied from the left, the turn is about the upright axis of the world, so the camera
        // keeps its tilt of 20 degrees while it circles. With a spin of 10 a round takes 36
        // seconds.
        camera.setRotation(aroundAxis(upward, spin * seconds) * camera.rotation());
    }
    if (!isFlying()) return;
    // The flight also ends with the flagship, on which the avatar's turrets are mounted.
    if (engine().input.pressed("space", Input::Always) || !ShipInstanceManager::flagship()) return toggleFlyMode(false);
    // One can fly without an avatar; then there is nothing to burn or to fire.
    if (!flyModeAvatar) return;
    burnJets();
    fireAvatar(seconds);
}

/// After the camera, and after everybody who wants another pointer.
void ShipDemo::onLateFrame(float) {
    // Asked for again in every frame, since updateDisplays takes the request back each time it
    // runs.
    if (!displays.cursor) engine().input.cursor.set(*this, true, {.visible = false});
    if (!flyModeAvatar) return;
    const Transform& eye = engine().cameras.main().transform;
    flyModeAvatar->transform.setPosition(eye.position());
    flyModeAvatar->transform.setRotation(eye.rotation());
}

/// The flames of its template are named after what they do; they burn while the player wants that.
void ShipDemo::burnJets() {
    constexpr float leastPixels = 3;
    const Input& input = engine().input;
    const FlyCamera& keys = flyCamera();
    const Vector2 mouse = input.pointerMoved(Input::Always);
    auto held = [&](const std::string& key) { return input.held(key, Input::Always); };
    // Keys light the jets for moving and rolling, and the mouse those for turning. It has to move
    // by more than 3 pixels in a frame: 4 to the right light "clockwise", 3 light nothing.
    const std::pair<const char*, bool> jets[]{{"forward", held(keys.keyForward)},
                                              {"back", held(keys.keyBack)},
                                              {"left", held(keys.keyStrafeLeft)},
                                              {"right", held(keys.keyStrafeRight)},
                                              {"elevate up", held(keys.keyElevateUp)},
                                              {"elevate down", held(keys.keyElevateDown)},
                                              {"roll clockwise", held(keys.keyRollClockwise)},
                                              {"roll counter-clockwise", held(keys.keyRollCounterClockwise)},
                                              {"pitch up", mouse.y < -leastPixels},
                                              {"pitch down", mouse.y > leastPixels},
                                              {"clockwise", mouse.x > leastPixels},
                                              {"counter-clockwise", mouse.x < -leastPixels}};
    // The boat is the only child that addAvatar gives to the outer object.
    SceneObject& boat = *flyModeAvatar->children().front();
    // Each jet is set in every frame, so one goes out as soon as its key is let go.
    for (auto [name, burns] : jets) boat.at(std::string("jets/") + name)->setActive(burns);
}

void ShipDemo::fireAvatar(float seconds) {
    // Serves both buttons. shots and delay are references into the model, so what is fired here is
    // at once what the display shows.
    auto fire = [&](const char* button, int& shots, float& delay,
                    const std::vector<Handle<TurretController>>& turrets) {
        // Runs down whether or not the button is held, and stops at 0.
        delay = std::max(0.f, delay - seconds);
        // A salvo needs a shot for every turret. With two launchers and 5 missiles, two salvos
        // leave 1, and that one stays unfired.
        if (delay > 0 || shots < int(turrets.size()) || !engine().input.held(button, Input::Always)) return;
        for (const Handle<TurretController>& turret : turrets) turret->fireImmediate(true);
        shots -= int(turrets.size());
        // The first turret's reload time holds for the whole salvo.
        delay = turrets.front()->turret.reloadTime;
    };
    fire("left button", model.gunShots, model.gunDelay, {gun});
    fire("right button", model.missileShots, model.missileDelay, launchers);
}

void ShipDemo::addObjectives(int count) {
    auto* display = ObjectiveUIController::instance();
    if (!display) return;
    // The cubes of the last call go first, so a new call replaces the objectives instead of adding
    // to them; a count of 0 clears them. A cube may already be gone, hence the check.
    for (auto& mark : objectiveMarks)
        if (mark) mark->destroy();
    objectiveMarks.clear();
    std::vector<Objective> objectives;
    for (int i = 0; i < count; ++i) {
        constexpr int reach = 500;
        const ObjectiveType type = Random::chance(0.5f) ? ObjectiveType::Primary : ObjectiveType::Secondary;
        // Somewhere in a level square that reaches 500 units from the origin to each side.
        const Vector3 place(Random::whole(-reach, reach), 0, Random::whole(-reach, reach));
        // The number runs on through both types, so no two objectives share a name.
        objectives.push_back({type, nameOf(type) + "-" + std::to_string(i), {place}});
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
    // A quarter of each room's full strength, not of what is left: a room of 80 loses 20 with
    // every call.
    for (SubsystemType type : allSubsystems) damage[type] = rooms.of(type).max / 4;
    // All rooms are hit in a single call, once the whole list is filled.
    rooms.applySubsystemDamages(damage);
}

void ShipDemo::damageHull() { flagship().onPureDamageReceived(200); }
