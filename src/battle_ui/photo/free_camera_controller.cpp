/*
 * This runs the photo mode, with toggleFreeCameraMode() as its one switch for the button, for
 * changes of the battle and for conversations. The `mode` scope exists while it is on and owns the
 * holds on time, controls and messages. Along with it the fly camera on the same object is enabled
 * and the other screens are hidden. Each frame then turns fingers into calls of that camera.
 * Pictures are taken by a separate routine, which hides this screen for a moment.
 */
#include "battle_ui/photo/free_camera_controller.h"

#include "battle_ui/dialogue/scenario_ui_controller.h"
#include "battle_ui/marks/ship_marks_ui_controller.h"
#include "combat/battle_stage.h"
#include "combat/battle_view.h"
#include "combat/player_input.h"
#include "combat/time_scale_service.h"
#include "engine/base/log.h"
#include "engine/data/date_time.h"
#include "engine/engine.h"
#include "engine/interface/widgets/widget.h"
#include "engine/time/next_picture.h"
#include "foundation/cameras/camera_extensions.h"
#include "foundation/network/permissions_service.h"
#include "foundation/saves/io_service.h"

static const RegisterComponent<FreeCameraController> registered;

static constexpr const char* screenshotPath = "Screenshots";
static constexpr float twistPart = 0.1f;
/// How long the shutter is closed.
static constexpr double closedSeconds = 0.15;
/// The height of the picture in the units of Finger.
static constexpr float unitsHigh = 720;

void PhotoModel::fields(Fields& f) {
    f("canBegin", canBegin);
    f("isOn", isOn);
    f("areNamesShown", areNamesShown);
    f("isTimeRunning", isTimeRunning);
    f("needsPermission", needsPermission);
    f("isShutterClosed", isShutterClosed);
}

FreeCameraController::FreeCameraController() : UIController("PhotoMode") {
    screen.on("photoMode", [this] { toggleFreeCameraMode(!model.isOn); });
    screen.on("names", [this] { toggleWorldUI(!model.areNamesShown); });
    screen.on("time", [this] { toggleResumeTime(!model.isTimeRunning); });
    on("takePicture", &FreeCameraController::captureAndSaveScreenshot);
}

void FreeCameraController::fields(Fields& f) {
    UIController::fields(f);
    f("dragLookSensitivity", dragLookSensitivity);
    f("moveSensitivity", moveSensitivity);
    f("twistSensitivity", twistSensitivity);
}

FlyCamera& FreeCameraController::camera() const {
    auto* known = get<FlyCamera>();
    // The camera is added at the first call, and later calls find the same one.
    return known ? *known : object().add<FlyCamera>();
}

void FreeCameraController::onStart() {
    FlyCamera& fly = camera();
    // Enabled, it would take over the main camera, so it rests until the mode begins.
    fly.setEnabled(false);
    // These values replace the fly camera's own defaults. They are copied once, so a later change
    // here does not reach it.
    fly.mouseSensitivity = dragLookSensitivity;
    fly.moveSpeed = moveSensitivity;
    fly.twistSpeed = twistSensitivity;
    model.needsPermission = !PermissionsService::hasAndroidExternalStoragePermission();
    engine().leftUnattended.subscribe(*this, [this] { toggleResumeTime(false); });
    if (auto* stage = BattleStage::instance())
        stage->onBattleStateChanged.subscribe(*this, [this](BattleState, BattleState) { toggleFreeCameraMode(false); });
}

/// People talk, or the player is shown something, or was until a moment ago.
static bool isWatching() {
    auto* dialogue = ScenarioUIController::instance();
    const BattleView& view = BattleView::current();
    return (dialogue && dialogue->conversation()) || view.skipOffers.held() || view.displaysOff.held() ||
           view.displaysInert.held();
}

bool FreeCameraController::canBegin() const {
    // A time scale of zero means that something else, such as the pause menu, already holds the
    // battle still.
    return BattleStage::isFought() && !isWatching() && !forbidden.held() && TimeScaleService::timeScale() > 0;
}

void FreeCameraController::toggleFreeCameraMode(bool isOn) {
    // Repeated calls do nothing, so events and frames may ask for the end freely. Beginning can be
    // refused, leaving cannot.
    if (isOn == model.isOn || (isOn && !canBegin())) return;
    // This has to change before the rest, because toggleWorldUI() below hides or shows the other
    // screens by it.
    model.isOn = isOn;
    if (isOn) {
        mode.emplace();
        toggleControls(*mode, false);
        BattleView::current().messagesWait.hold(*mode);
    } else {
        mode.reset();
        // The names may have been switched off in the mode, and must not stay away after it.
        toggleWorldUI(true);
    }
    camera().setEnabled(isOn);
    hideOthers(isOn);
    // The mode begins with frozen time. On leaving, its scope is already gone, so this only clears
    // the flag.
    toggleResumeTime(false);
}

void FreeCameraController::hideOthers(bool hidden) {
    for (Scene* place : {&scene(), &engine().scenes.lasting()})
        for (AnyUIController* other : place->all<AnyUIController>(Which::All)) {
            const bool isName = dynamic_cast<ShipMarksUIController*>(other);
            // This screen is left out, or its own buttons would vanish. With the mode and the
            // names both on, the ship marks get false and the others true; with the mode off, all
            // get false. The hold is this controller's own, apart from those of other owners.
            if (other != this) other->anyScreen().hidden.set(*this, hidden && !(isName && model.areNamesShown));
        }
}

void FreeCameraController::toggleWorldUI(bool isShown) {
    model.areNamesShown = isShown;
    CameraExtensions::toggleWorldUI(*this, isShown);
    hideOthers(model.isOn);
}

void FreeCameraController::toggleResumeTime(bool isRunning) {
    model.isTimeRunning = isRunning;
    // Outside the mode there is no scope that could own a hold on time, so only the flag changes.
    if (!mode) return;
    if (isRunning) TimeScaleService::setToLastTime(*mode);
    else TimeScaleService::freezeTime(*mode);
}

void FreeCameraController::onFrame(float) {
    // This comes first, so that the button and the fingers below already see that the mode has
    // ended.
    if (isWatching()) toggleFreeCameraMode(false);
    model.canBegin = !model.isOn && canBegin();
    if (model.isOn) followFingers();
}

// Tells where a finger is on a widget, measured from its centre, with 1 at the edge; nothing if it
// did not go down there. It may slide off and still steer, with values beyond 1. On a stick 200
// units wide, a finger 50 units right of the centre gives an x of 0.5.
std::optional<Vector2> FreeCameraController::steeredBy(const Finger& finger, const std::string& widget) const {
    const ui::Interface* interface = engine().interface.get();
    const ui::Widget* stick = interface && finger.startedOverInterface ? interface->find(widget) : nullptr;
    if (!stick) return {};
    const float scale = interface->pixelsPerUnit();
    // The way is turned into pixels, to be taken from the position: on a picture 1440 pixels high,
    // 10 units are 20 pixels. What is left is the point where the finger went down.
    const Vector2 way = finger.movedSinceDown * engine().cameras.size.y / unitsHigh;
    if (!stick->box.contains((finger.position - way) / scale)) return {};
    return (finger.position / scale - stick->box.centre()) / (stick->box.size() / 2.f);
}

/// One finger looks around and two tilt the camera; those on the stick and on the buttons beside it fly.
void FreeCameraController::followFingers() {
    constexpr float rest = 0.2f;  // in the middle of the stick
    const Fingers& fingers = engine().input.fingers;
    const Finger* looking = nullptr;
    // Counts the fingers that went down on the picture itself. The condition below raises it for
    // each of them, but only the first becomes the one that looks.
    int free = 0;
    for (const Finger& finger : fingers.all()) {
        // updatePosition() goes by signs alone, so without the rest zone the slightest tremble
        // would fly at full speed. The y is turned round because a negative one on the stick means
        // ahead.
        if (auto way = steeredBy(finger, "Stick"))
            camera().updatePosition(std::abs(way->x) > rest ? way->x : 0, std::abs(way->y) > rest ? -way->y : 0);
        else if (steeredBy(finger, "Up")) camera().updateElevation(1);
        else if (steeredBy(finger, "Down")) camera().updateElevation(-1);
        else if (!finger.startedOverInterface && !free++) looking = &finger;
    }
    // updateRoll() multiplies by the length of a frame, which the division cancels: a twist of 10
    // tilts by 10 * 0.1 * `twistSensitivity`. With three or more fingers, the first still looks
    // around.
    if (free == 2) return camera().updateRoll(fingers.twist() * twistPart / float(Clock::frameSeconds));
    if (looking) {
        // A way across the whole picture turns the camera by as many degrees as `dragLookSensitivity` says, squared.
        const Vector2 way = (looking->position - looking->lastPosition) / engine().cameras.size;
        // Here, too, the division cancels the length of a frame. With a sensitivity of 20, a way
        // across half the picture turns the camera by 20 * 20 * 0.5 = 200 degrees. An upright way
        // turns around the x axis, hence y before x.
        camera().updateRotation(dragLookSensitivity * way.y / float(Clock::frameSeconds),
                                dragLookSensitivity * way.x / float(Clock::frameSeconds));
    }
}

void FreeCameraController::captureAndSaveScreenshot() {
    // Without permission a press only asks for it, and the picture takes another press.
    if (!PermissionsService::hasAndroidExternalStoragePermission())
        return PermissionsService::requestAndroidPermission([this](bool granted) { model.needsPermission = !granted; });
    // A press during a capture is dropped, since both would work the same shutter.
    if (!capturing.running()) capturing = capture();
}

std::filesystem::path FreeCameraController::nextScreenshot(const std::filesystem::path& folder) {
    // While a name is taken, the time in it moves on by 10 milliseconds, so that no earlier
    // picture is overwritten.
    for (DateTime::Time now = DateTime::now();; now += std::chrono::milliseconds(10)) {
        std::filesystem::path file = folder / ("ORVIK-" + DateTime::toStamp(now) + ".png");
        if (!std::filesystem::exists(file)) return file;
    }
}

static void save(const Pixels& picture) {
    const std::filesystem::path& saves = IOService::persistentDataFolder();
    // Without a folder for data the picture is dropped.
    if (saves.empty()) return;
    const std::filesystem::path folder = saves / screenshotPath;
    std::filesystem::create_directories(folder);
    const std::filesystem::path file = FreeCameraController::nextScreenshot(folder);
    logInfo("FreeCameraController - saving screenshot " + file.string());
    picture.save(file);
}

/// To write a picture takes a moment, which nobody sees behind the closed shutter.
Routine FreeCameraController::capture() {
    std::optional<Pixels> picture;
    {
        // The hold ends with this block, before the shutter closes: the shutter belongs to this
        // same screen and would be hidden as well.
        Hold unseen(screen.hidden);
        co_await nextFrame();
        screen.settle();
        // Only a picture drawn after the screen has gone is free of its buttons, hence the waits
        // before it is fetched.
        co_await nextPicture();
        // Where the display offers no picture this stays empty; the shutter still closes, but
        // nothing is saved.
        if (engine().display.picture) picture = engine().display.picture();
    }
    playSound("Sound/ui_shutter");
    model.isShutterClosed = true;
    // Battle time may be frozen here, and a wait that went by it would leave the shutter closed.
    co_await seconds(closedSeconds).inRealTime();
    // Writing files can throw, and the shutter has to open again after that, too.
    if (picture) guarded([&] { return title(); }, [&] { save(*picture); });
    model.isShutterClosed = false;
}

void FreeCameraController::onDisable() {
    // The mode ends before the base class is disabled, which gives back time, controls, camera and
    // the other screens.
    toggleFreeCameraMode(false);
    UIController::onDisable();
}
