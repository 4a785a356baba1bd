#include "hangar/stage/hangar_camera_controller.h"

#include <algorithm>

#include "engine/cameras/virtual_camera.h"
#include "engine/engine.h"
#include "hangar/stage/ship_overview_radius.h"
#include "ships/ship_controller.h"
#include "ships/ship_name_mesh_controller.h"
#include "weapons/turrets/ship_turrets_manager.h"

static const RegisterComponent<HangarCameraController> registered;

/// How far from the ship its views are, for each unit of its radius.
static constexpr float nearestShip = 2.1f, farthestShip = 4.6f, normalShip = 3.2f, upgradedShip = 3.9f,
                       namelessShip = 1.5f;
static constexpr float nearestMount = 5, farthestMount = 22, normalMount = 11;
/// How far the view of all that the guns reach is from the ship, for each unit of their longest range.
static constexpr float killboxView = 3.6f;
static constexpr float highest = 75;  // degrees
/// How far the eye may go below the ship, and still be above the floor.
static constexpr float lowestEye = 7;
/// By how many degrees a way over the whole height or width of the picture turns the eye.
static constexpr float degreesAcross = 220;

void HangarCameraController::fields(Fields& f) {
    f("dragSensitivity", dragSensitivity);
    f("pinchZoomSensitivity", pinchZoomSensitivity);
    f("mouseScrollSensitivity", mouseScrollSensitivity);
}

VirtualCamera& HangarCameraController::camera(HangarView view) const {
    SceneObject* found = object().at(nameOf(view));
    if (!found) throw std::runtime_error("the hangar has no camera " + nameOf(view));
    return found->require<VirtualCamera>();
}

void HangarCameraController::setup(ShipController& shown) {
    ship = shown;
    radius = ShipOverviewRadius::getMin(shown.ship.prefabName);
    for (HangarView view : {HangarView::Normal, HangarView::Upgrades, HangarView::NameEdit, HangarView::Manual,
                            HangarView::TurretOverview, HangarView::TurretKillbox})
        camera(view).frames = shown.object();
    nameDistance = namelessShip * radius;
    if (auto* name = shown.object().getInChildren<ShipNameMeshController>()) {
        VirtualCamera& reader = camera(HangarView::NameEdit);
        reader.frames = name->object();
        reader.transform().setRotation(name->transform().rotation());
        nameDistance = name->viewDistance;
    }
    place();
}

void HangarCameraController::switchTo(HangarView view) {
    auto isAtGun = [](HangarView one) { return one == HangarView::TurretFocus || one == HangarView::TurretKillbox; };
    engine().cameras.blendSeconds.set(*this, isAtGun(view) || isAtGun(live), 0);
    camera(live).object().setActive(false);
    live = view;
    place();
    camera(live).object().setActive(true);
}

void HangarCameraController::focusOn(const SceneObject& mount) {
    focusDistance = normalMount;
    VirtualCamera& close = camera(HangarView::TurretFocus);
    close.frames = mount;
    // The gun is seen from before it and a little aside, looking down at what stands on deck and up at what hangs
    // below.
    float height = mount.transform.position().y > 0 ? 25 : -5;
    Vector3 angles = toAngles(mount.transform.rotation());
    close.transform().setRotation(fromAngles({height, angles.y + 180 + 35, 0}));
    place();
}

void HangarCameraController::setZoom(float value) {
    nearness = std::clamp(value, 0.f, 1.f);
    place();
}

void HangarCameraController::place() {
    float whole = std::lerp(farthestShip, nearestShip, nearness) * radius;
    camera(HangarView::Manual).nearest = whole;
    orbit({});
    camera(HangarView::TurretOverview).nearest = whole;
    camera(HangarView::Normal).nearest = normalShip * radius;
    camera(HangarView::Upgrades).nearest = upgradedShip * radius;
    camera(HangarView::NameEdit).nearest = nameDistance;
    camera(HangarView::TurretKillbox).nearest =
        killboxView * (ship ? ship->require<ShipTurretsManager>().maxTurretRange() : 0);
    camera(HangarView::TurretFocus).nearest = focusDistance;
}

void HangarCameraController::handleZoom(float value) {
    if (isWholeShip()) {
        setZoom(nearness + value);
    } else if (live == HangarView::TurretFocus) {
        focusDistance = std::clamp(focusDistance * (1 - value), nearestMount, farthestMount);
        place();
    }
}

/// The eye stays above the floor: from far away, a smaller angle leads down to it.
void HangarCameraController::orbit(Vector2 way) {
    VirtualCamera& eye = camera(HangarView::Manual);
    const float shipAboveMiddle = (0.5f - eye.place.y) * eye.degreesHigh,
                lowest = shipAboveMiddle - glm::degrees(std::asin(std::min(lowestEye / eye.nearest, 1.f)));
    Vector3 angles = toAngles(eye.transform().rotation());
    angles.x = std::clamp(angles.x + way.y * degreesAcross * dragSensitivity, lowest, highest);
    angles.y += way.x * degreesAcross * dragSensitivity;
    eye.transform().setRotation(fromAngles({angles.x, angles.y, 0}));
}

void HangarCameraController::onFrame(float) {
    const Input& input = engine().input;
    if (float notches = input.wheel().y; notches != 0 && !input.pointerOverInterface())
        handleZoom(notches * 0.08f * mouseScrollSensitivity);
    auto& fingers = input.fingers.all();
    if (std::ranges::any_of(fingers, [](auto& one) { return one.overInterface || one.startedOverInterface; })) return;
    if (fingers.size() == 2) handleZoom((input.fingers.spread() - 1) * pinchZoomSensitivity);
    if (fingers.size() == 1 && live == HangarView::Manual)
        orbit((fingers[0].position - fingers[0].lastPosition) / engine().cameras.size);
}
