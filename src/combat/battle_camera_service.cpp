/*
 * Frames a battle for the player by moving a few invisible places at which the cameras look. Late
 * in each frame these places are set from the flagship, its target and its company, and the
 * distance, screen position and tilt of the camera in play follow from them. Move mode replaces
 * that camera with one over a point on the ice, which panning and centring shift. Shots are
 * stacked above both: the newest has the cut-scene camera, and when the last one ends, the mode
 * decides which camera returns. onCreate has to run first, because it makes the places.
 */
#include "combat/battle_camera_service.h"

#include <algorithm>

#include "combat/battle_environment_service.h"
#include "combat/battle_mission.h"
#include "combat/battle_screen.h"
#include "combat/battle_view.h"
#include "combat/cutscene.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "engine/cameras/target_group.h"
#include "engine/cameras/virtual_camera.h"
#include "engine/drawing/model_renderer.h"
#include "engine/engine.h"
#include "engine/models/model.h"
#include "foundation/records/game_settings.h"
#include "foundation/saves/prefs_service.h"

static const RegisterComponent<BattleCameraService> registered;

// Degrees below the horizon. Short of 90, so that the camera keeps a heading and its upward
// direction still points along the ice.
static constexpr float moveModePitch = 80;

static Vector3 onIce(Vector3 point) { return {point.x, 0, point.z}; }

/// From where the flagship is seen while it comes in: right or left, astern or ahead. Four in turn, by the last sign of
/// the mission's code, so that no part of the story begins with the pictures of the one before.
static Vector3 sideOfIntro() {
    // The two lowest bits of the last character choose the signs. '3' is 51, with both bits set,
    // and gives {-1, 1, -1}; '4' is 52, with neither, and gives {1, 1, 1}, as does an empty code.
    // The result becomes a scale, so a minus mirrors the stage.
    const BattleMission* battle = BattleMission::instance();
    const std::string code = battle ? battle->missionConfig.display.code : "";
    const int turn = code.empty() ? 0 : code.back();
    return {turn & 1 ? -1.f : 1.f, 1, turn & 2 ? -1.f : 1.f};
}

static SceneObject* currentTarget() { return PlayerCommand::current().target(); }

void BattleCameraService::fields(Fields& f) {
    f("gameplayVCam", gameplayVCam);
    f("moveModeVCam", moveModeVCam);
    f("introEndVCam", introEndVCam);
    f("cutsceneVCam", cutsceneVCam);
    f("introStage", introStage);
    f("initialPlayerCTRadius", initialPlayerCTRadius);
    f("initialEnemyCTRadius", initialEnemyCTRadius);
    f("minPlayerCTRadius", minPlayerCTRadius);
    f("maxPlayerCTRadius", maxPlayerCTRadius);
    f("farthestTarget", farthestTarget);
    f("directZoomMin", directZoomMin);
    f("directZoomMax", directZoomMax);
    f("cameraPanSensitivity", cameraPanSensitivity);
    f("cameraZoomSensitivity", cameraZoomSensitivity);
}

// The places are children of this service and not of any ship, so they outlast the ships they
// stand for.
void BattleCameraService::onCreate() {
    auto make = [this](const char* name) -> SceneObject& { return scene().create(name, {.parent = &object()}); };
    playerPlace = make("player's place");
    oppositePlace = make("place opposite");
    moveModeMiddle = make("middle in move mode");
    targetGroup = make("player and target").add<TargetGroup>();
    cutsceneTargetGroup = make("cut-scene targets").add<TargetGroup>();
    gameplayVCam->frames = targetGroup->object();
    cutsceneVCam->frames = cutsceneTargetGroup->object();
    moveModeVCam->follows = moveModeMiddle;
    height = directZoomMin;
    // Kept because a stiff shot sets the camera's own damping to zero; showNewestShot puts this
    // value back.
    cutsceneDamping = cutsceneVCam->damping;
    setupPlayerOnly();
}

void BattleCameraService::switchTo(Handle<VirtualCamera> camera) {
    for (auto& other : {introEndVCam, moveModeVCam, gameplayVCam, cutsceneVCam})
        other->object().setActive(other == camera);
}

void BattleCameraService::switchToGameplayVCam() { switchTo(isInMoveMode ? moveModeVCam : gameplayVCam); }

// The glide between the two modes is a blend as well, but the player goes on steering during it,
// so it is left out.
bool BattleCameraService::isBlending() const { return engine().cameras.blending() && !gliding.running(); }

void BattleCameraService::setupPlayerAndTarget(SceneObject* target, bool resetZoom, float targetRadius) {
    framed = target;
    // A zoom that is not reset stays as the player chose it, which is what onLateFrame wants when
    // only the target changes.
    framedRadius = targetRadius < 0 ? initialEnemyCTRadius : targetRadius;
    if (resetZoom) zoom = initialPlayerCTRadius;
}

void BattleCameraService::setPlayerVCamZoomValue(float radius) {
    zoom = std::clamp(radius, minPlayerCTRadius, maxPlayerCTRadius);
}

void BattleCameraService::applyZoom(float value) {
    constexpr float heightByRadius = 4;
    // A positive value brings the camera nearer, so it is subtracted. A step that takes 1 unit off
    // the radius in play takes 4 off the height in move mode, whose range is wider.
    const float nearer = value * cameraZoomSensitivity * PrefsService::gameSettings().gameplay.zoomSensitivity;
    if (isInMoveMode) setCameraPosY(height - nearer * heightByRadius);
    else setPlayerVCamZoomValue(zoom - nearer);
}

void BattleCameraService::setCameraPosY(float units) { height = std::clamp(units, directZoomMin, directZoomMax); }

float BattleCameraService::zoomNow() const {
    constexpr float wider = 2;
    return wideView.held() ? zoom * wider : zoom;
}

float BattleCameraService::pitchForZoom() const {
    // With radii from 15 to 80 the steepest pitch is reached at 80 * 89.5 / 125, about 57 units. A
    // zoom of 25 is 0.44 of that and gives 60 + 0.44 * 29.5, about 73 degrees. It ends short of 90
    // because tilt reads the angles back each frame, and straight down there is no clear heading
    // to read.
    constexpr float steepest = 89.5f, degreesAtNoRadius = 45;
    const float steepestFrom = maxPlayerCTRadius * steepest / (maxPlayerCTRadius + degreesAtNoRadius);
    return std::lerp(minPlayerCTRadius + degreesAtNoRadius, steepest, std::clamp(zoomNow() / steepestFrom, 0.f, 1.f));
}

void BattleCameraService::setMoveMode(bool isOn) {
    stickyCamTarget = nullptr;
    // onLateFrame does not look for a new target during move mode, so a change made meanwhile is
    // caught up with here, before the early return.
    aimedAt = currentTarget();
    if (framed != aimedAt) setupPlayerAndTarget(aimedAt.get());
    if (std::exchange(isInMoveMode, isOn) == isOn) return;
    // Reads the camera in play, so it has to come before the switch.
    if (isOn) hangOverIce();
    // During a cut-scene or the arrival only the mode is noted. switchToGameplayVCam picks the
    // right camera afterwards.
    if (!gameplayVCam->running() && !moveModeVCam->running()) return;
    // The old glide ends before the new one begins, so that two of them do not hold the blend time
    // at once.
    gliding.stop();
    gliding = glideToMode();
}

Routine BattleCameraService::glideToMode() {
    constexpr float glideSeconds = 0.35f;
    Hold quickly(engine().cameras.blendSeconds, glideSeconds);
    switchToGameplayVCam();
    co_await seconds(glideSeconds);
    // One more frame, so that isBlending does not report the very end of the glide.
    co_await nextFrame();
}

/// The camera hangs over what the player was looking at, and about as high as before.
void BattleCameraService::hangOverIce() {
    const Transform& before = gameplayVCam->transform();
    // Follows the line of sight down to where y is 0. From a height of 60 with a forward of {0,
    // -0.8, 0.6} the factor is -75, and the point lies 45 units ahead. The camera must look
    // downwards, or there is no such point.
    moveModeMiddle->transform.setPosition(
        onIce(before.position() - before.forward() * (before.position().y / before.forward().y)));
    moveModeVCam->transform().setRotation(fromAngles({moveModePitch, toAngles(before.rotation()).y, 0}));
    setCameraPosY(before.position().y);
}

void BattleCameraService::panCameraDirect(Vector2 way) {
    if (!isInMoveMode) return;
    // The height of the picture measured on the ice. With a camera height of 100 and a half size
    // of 0.5 it is 100 units; if both sensitivities multiply to 1, a way of 0.1 shifts the middle
    // by 10.
    const float iceHigh = 2 * height * View{.degreesHigh = moveModeVCam->degreesHigh}.halfSize().y;
    way *= iceHigh * cameraPanSensitivity * PrefsService::gameSettings().gameplay.mapScrollSensitivity;
    const Transform& camera = moveModeVCam->transform();
    stickyCamTarget = nullptr;
    // The middle goes against the finger, so that the ice goes with it. The camera's up has a
    // small part off the ice, which setMiddle drops.
    setMiddle(moveModeMiddle->transform.position() - camera.right() * way.x + camera.up() * way.y);
}

void BattleCameraService::setCameraDirect(Vector3 middle) {
    if (!isInMoveMode) return;
    setMiddle(middle);
    onMoveModeCentred.raise();
}

void BattleCameraService::setMiddle(Vector3 middle) {
    // Keeps the middle within the field to which the player's ships can be sent. Without an
    // environment it is not limited.
    if (auto* field = BattleEnvironmentService::instance()) middle = field->getClosestPointInPlayerMoveField(middle);
    moveModeMiddle->transform.setPosition(onIce(middle));
}

void BattleCameraService::centerCameraOnUnitDirect(SceneObject& unit, bool isSticky) {
    setCameraDirect(unit.transform.position());
    if (isInMoveMode && isSticky) stickyCamTarget = unit;
}

void BattleCameraService::setupCutsceneTargets(const std::vector<CutsceneTarget>& targets) {
    cutsceneTargetGroup->targets.clear();
    // The order differs: a CutsceneTarget has its radius before its weight, a member of the group
    // its weight first.
    for (auto& target : targets) cutsceneTargetGroup->targets.push_back({target.object, target.weight, target.radius});
}

void BattleCameraService::begin(const Shot& shot) {
    // Only the address is kept, so a shot has to call end before it is gone.
    shots.push_back(&shot);
    showNewestShot();
}

bool BattleCameraService::end(const Shot& shot) {
    // A shot that is not in the list, perhaps because it has ended already, changes nothing and is
    // not reported as the last.
    if (std::erase(shots, &shot) == 0) return false;
    showNewestShot();
    return shots.empty();
}

void BattleCameraService::showNewestShot() {
    cutsceneVCam->damping = !shots.empty() && shots.back()->options.isStiff ? Vector3() : cutsceneDamping;
    if (shots.empty()) {
        // playerPlace and not the flagship itself, since the place remains when the ship is gone.
        if (isInMoveMode) setMiddle(playerPlace->transform.position());
        return switchToGameplayVCam();
    }
    setupCutsceneTargets(shots.back()->targets);
    switchToCutsceneVCam();
}

void BattleCameraService::setCutsceneVCamRotation(Quaternion rotation) {
    // Only the first change stores the rotation; later ones would otherwise store a turned camera
    // as the original.
    if (!cutsceneVCamRotation) cutsceneVCamRotation = cutsceneVCam->transform().rotation();
    cutsceneVCam->transform().setRotation(rotation);
}

void BattleCameraService::resetCutsceneVCam() {
    if (cutsceneVCamRotation) cutsceneVCam->transform().setRotation(*cutsceneVCamRotation);
}

// Has no end of its own: whoever runs it has to stop it. The radius shrinks from 50 to 20 in 12
// seconds while the lens narrows and the camera sinks, each down to its own limit; only the
// circling goes on. The doubled noise and the narrowed lens are not put back here.
Routine BattleCameraService::watchEscape(Handle<SceneObject> ship) {
    constexpr float firstRadius = 50, lastRadius = 20, narrowest = 15, flattest = 25;
    constexpr float closing = 2.5f, sinking = 1, circling = 2.5f;  // units and degrees a second
    VirtualCamera& camera = *cutsceneVCam;
    switchToCutsceneVCam();
    camera.damping = {};
    camera.noise = {camera.noise.amplitude * 2, camera.noise.frequency * 2};
    Vector3 angles = toAngles(camera.transform().rotation());
    for (float radius = firstRadius;;) {
        setupCutsceneTargets({{ship, radius}});
        co_await nextFrame();
        // Read after the wait, so that the steps fit the frame just begun and the speeds do not
        // depend on the frame rate.
        const float passed = clock().frameTime;
        radius = std::max(lastRadius, radius - closing * passed);
        camera.degreesHigh = std::max(narrowest, camera.degreesHigh - closing * passed);
        angles = {std::max(flattest, angles.x - sinking * passed), angles.y + circling * passed, angles.z};
        camera.transform().setRotation(fromAngles(angles));
    }
}

void BattleCameraService::makeWayForTalk(float seconds) {
    constexpr float middle = 0.5f, aboveTalk = 0.4f, quickness = 4;
    const auto* view = BattleView::instance();
    const float wanted = view && view->conversation.held() ? aboveTalk : middle;
    float& now = cutsceneVCam->place.y;
    // Covers a share of the remaining way: 8 percent in a frame of 0.02 s. The limit of 1 keeps
    // frames longer than a quarter of a second from overshooting.
    now += (wanted - now) * std::min(1.f, quickness * seconds);
}

// The order matters: followPlayer sets the place from which followCompany measures, and frameUnits
// needs the results of both.
void BattleCameraService::onLateFrame(float seconds) {
    constexpr size_t remembered = 33;  // of 60 in a second
    // Taken before the cameras are changed below, so it is a picture the player has already had
    // before him.
    pictures.push_back(engine().cameras.view());
    if (pictures.size() > remembered) pictures.pop_front();
    makeWayForTalk(seconds);
    // Compares with the last target aimed at and not with the framed one, so that what a mission
    // has framed stays until the player's target really changes.
    if (!isInMoveMode && aimedAt.get() != currentTarget()) {
        aimedAt = currentTarget();
        setupPlayerAndTarget(aimedAt.get(), false);
    }
    followPlayer();
    followCompany(seconds);
    frameUnits();
    tilt(seconds);
    if (stickyCamTarget) setMiddle(stickyCamTarget->transform.drawn().position);
    const Vector3 down = moveModeVCam->transform().forward();
    // Goes back along the line of sight until the offset is exactly `height` above the ice; down.y
    // is negative, which turns the way upwards.
    if (isInMoveMode) moveModeVCam->offset = down * (height / down.y);
}

/// The lengths of the flagship and of its target for which all numbers of the cameras are meant.
static constexpr float usualLength = 25, usualTarget = 10;

/// By how much bow and stern of a longer ship stand out.
static Vector3 overhangOf(const SceneObject& ship, float usual) {
    const auto* hull = ship.get<ModelRenderer>();
    const float length = hull ? hull->shape().bounds.size().z : 0;
    // Half the surplus at each end: a ship of 45 where 25 is usual gives 10 units along its
    // heading. Shorter ships, and those without a model, give none.
    return ship.transform.forward() * std::max(0.f, (length - usual) / 2);
}

/// The camera follows the selected unit; but nobody looks away from his own end.
static const PlayerUnit* followedUnit() {
    const PlayerUnit *flagship = PlayerCommand::current().flagship(),
                     *selected = PlayerCommand::current().selectedUnit();
    return flagship && selected && !flagship->isDead() ? selected : flagship;
}

void BattleCameraService::followPlayer() {
    const PlayerUnit* flagship = PlayerCommand::current().flagship();
    // With a flagship, followedUnit cannot be null, which the next line relies on. Without one,
    // all places stay where they were.
    if (!flagship) return;
    const SceneObject& followed = followedUnit()->object();
    playerPlace->transform.setPosition(followed.transform.drawn().position);
    overhang = overhangOf(followed, usualLength);

    // The stage goes with the flagship even while another unit is followed. It takes only the
    // heading, so that a rolling ship does not tilt the shots.
    const Pose pose = flagship->transform().drawn();
    introStage->transform.setPosition(pose.position);
    introStage->transform.setRotation(fromAngles({0, toAngles(pose.rotation).y, 0}));
    if (auto* hull = flagship->get<ModelRenderer>())
        introStage->transform.setLocalScale(sideOfIntro() * (hull->shape().bounds.size().z / usualLength));
}

/// The place of the target in the picture. If the point where a missile would meet it is marked, it is halfway there:
/// both are to be seen.
static Vector3 framedPlace(SceneObject& target) {
    const Vector3 place = onIce(target.transform.drawn().position);
    // The lead point belongs to the player's own target; anything else that a mission has framed
    // is shown where it is.
    const auto lead = &target == currentTarget() ? PlayerCommand::current().leadPoint : std::nullopt;
    return lead ? (place + onIce(*lead)) / 2.f : place;
}

/// The picture grows quickly and shrinks slowly: while ships come and go, it stays calm.
void BattleCameraService::followCompany(float seconds) {
    constexpr float outwards = 1.5f, back = 0.3f;
    // Begins as a point at the followed unit, so the lowest edge is never above 0 and the highest
    // never below. Without company the edges go back to it.
    Bounds now{{}, {}};
    if (const PlayerUnit* unit = followedUnit())
        for (const SceneObject* other : unit->company())
            now.include(onIce(other->transform.drawn().position - playerPlace->transform.position()));
    auto move = [seconds](float& edge, float to) {
        edge = approach(edge, to, std::abs(to) > std::abs(edge) ? outwards : back, seconds);
    };
    for (int axis : {0, 2}) {
        move(company.lowest[axis], now.lowest[axis]);
        move(company.highest[axis], now.highest[axis]);
    }
}

/// All ships are kept within an ellipse in the free part of the picture, flagship and target from bow to stern. Who
/// zooms in gives up the others, also while he aims.
void BattleCameraService::frameUnits() {
    const float radius = zoomNow();
    // 1 from a zoom of 25 upwards, 0.5 at 20 and 0 at 15. It uses the plain zoom, not the doubled
    // one of the wide view, so that aiming does not bring back those whom the player has zoomed
    // away from.
    const float part = std::clamp((zoom - minPlayerCTRadius) / (initialPlayerCTRadius - minPlayerCTRadius), 0.f, 1.f);
    const Vector3 player = playerPlace->transform.position();
    const Vector3 wanted = framed ? framedPlace(*framed) - player : Vector3();
    const Vector3 target = moveTowards({}, wanted, farthestTarget * part);
    Bounds shown{min(Vector3(), target), max(Vector3(), target)};
    // With a target 100 units along an axis, company counts from -50 to 150 there: no farther than
    // 150 from the far side of what is shown so far. Both limits are taken before the box grows,
    // so one side does not shift the other.
    const Vector3 lowest = shown.highest - farthestTarget, highest = shown.lowest + farthestTarget;
    shown.include(max(company.lowest * part, lowest));
    shown.include(min(company.highest * part, highest));
    // Both places have the same weight, so the middle of the picture falls halfway between them,
    // on the centre of the box. A box from -50 to 150 puts the opposite place at 100.
    oppositePlace->transform.setPosition(player + 2.f * onIce(shown.centre()));
    targetGroup->targets = {{playerPlace, 1, radius + length(overhang)},
                            {oppositePlace, 1, framed ? framedRadius * part : 0}};

    const ui::Box free = BattleScreen::current().freePart();
    gameplayVCam->place = free.centre();
    const Vector2 half = View{.degreesHigh = gameplayVCam->degreesHigh, .size = engine().cameras.size}.halfSize();
    const Quaternion toPicture = inverse(gameplayVCam->transform().rotation());
    const Vector3 aside = toPicture * onIce(shown.size()) / 2.f, hull = toPicture * overhang;
    // The target's bow and stern count only if the target itself is reached, not when just the way
    // to it is shown.
    const Vector3 otherHull = framed && target == wanted ? toPicture * overhangOf(*framed, usualTarget) : Vector3();
    const float moreRoom = std::max(0.f, radius - initialPlayerCTRadius) / half.y;
    const Vector2 hulls = max(abs(Vector2(hull)), abs(Vector2(otherHull)));
    // Dividing by the half size of the free part gives the distance that each axis needs. Taking
    // the length of both, 50 for 30 and 40, puts the corners on an ellipse instead of the
    // picture's edge. The depth is added because the near side of the box stands closer to the
    // camera.
    gameplayVCam->nearest = length((abs(Vector2(aside)) + hulls) / (half * free.size())) + std::abs(aside.z) + moreRoom;
}

/// The camera tilts as gently as it moves, so that what it shows stays in the middle.
void BattleCameraService::tilt(float seconds) {
    Vector3 angles = toAngles(gameplayVCam->transform().rotation());
    // A camera that is off takes its pitch at once, so it does not start from an outdated one.
    angles.x = gameplayVCam->running() ? follow(angles.x, pitchForZoom(), pitchSpeed, gameplayVCam->damping.y, seconds)
                                       : pitchForZoom();
    gameplayVCam->transform().setRotation(fromAngles(angles));
}
