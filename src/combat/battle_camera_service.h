#pragma once

#include <deque>

#include "engine/cameras/view.h"
#include "engine/math/bounds.h"
#include "engine/scene/component.h"
#include "engine/time/routine.h"
#include "foundation/scenes/services.h"

class Shot;
class TargetGroup;
class VirtualCamera;

/// How the player sees a battle. In play, one camera keeps the flagship, its target and its company in the picture;
/// zooming gives the flagship more or less room, and the camera looks down more steeply the farther it is away. In move
/// mode another one hangs over the ice, and the player pushes it about. Cut-scenes have a third, and the flagship's
/// arrival has its own.
///
/// Whom the player flies and aims at it reads from PlayerCommand; move mode, zoom and panning are told to it.
class BattleCameraService : public Component, public SceneService<BattleCameraService> {
public:
    // Which camera is looked through; the others are off. The picture glides from one to the next.
    void switchToIntroEndVCam() { switchTo(introEndVCam); }
    /// In move mode that is the one over the ice, where the player has left it.
    void switchToGameplayVCam();
    void switchToCutsceneVCam() { switchTo(cutsceneVCam); }
    /// The short way into move mode and out of it does not count.
    bool isBlending() const;

    // What is kept in the picture in play. The player's next change of target replaces what a mission asks for.
    /// Without a target the flagship is alone. A negative radius is the usual one.
    void setupPlayerAndTarget(SceneObject* target, bool resetZoom = true, float targetRadius = -1);
    void setupPlayerOnly(bool resetZoom = true) { setupPlayerAndTarget(nullptr, resetZoom); }
    SceneObject* framedTarget() const { return framed.get(); }

    /// The room around the flagship, in units.
    float playerVCamZoomValue() const { return zoom; }
    void setPlayerVCamZoomValue(float radius);
    /// While anybody holds this, the player sees twice as far around him, and from above: he aims.
    Holds wideView;
    /// From the wheel and from two fingers; positive is nearer.
    void applyZoom(float value);
    /// Degrees below the horizon, for the present zoom.
    float pitchForZoom() const;
    /// The pictures of the last half second, the oldest first: a hand is late by 0.3 s, and a finger rests for up to
    /// 0.25 s before it is lifted.
    const std::deque<View>& lastPictures() const { return pictures; }

    // Move mode. Outside of it, panning and centring do nothing.
    void setMoveMode(bool isOn);
    /// Pulls the ice along, by a way that is measured in heights of the screen.
    void panCameraDirect(Vector2 way);
    void setCameraDirect(Vector3 middle);
    /// The player has been led somewhere, and has not panned there.
    Event<> onMoveModeCentred;
    /// A sticky one is followed until the next pan or change of mode.
    void centerCameraOnUnitDirect(SceneObject& unit, bool isSticky);
    /// The height of the camera in move mode.
    float currentCameraPosY() const { return height; }
    void setCameraPosY(float units);

    // Cut-scenes.
    struct CutsceneTarget {
        Handle<SceneObject> object;
        float radius = 0, weight = 1;
    };
    void setupCutsceneTargets(const std::vector<CutsceneTarget>& targets);
    // Only Shot calls these three. Of several shots the newest one is seen. `end` is true for the last one: then the
    // player's own camera is back, in move mode over his ship.
    void begin(const Shot& shot);
    bool end(const Shot& shot);
    bool isNewest(const Shot& shot) const { return !shots.empty() && shots.back() == &shot; }
    void setCutsceneVCamRotation(Quaternion rotation);
    /// Turned as it was before the first change.
    void resetCutsceneVCam();
    /// Circles a ship that leaves the battle, ever nearer, until the scene ends.
    Routine watchEscape(Handle<SceneObject> ship);

    Handle<VirtualCamera> gameplayVCam, moveModeVCam, introEndVCam, cutsceneVCam;
    /// Goes with the flagship and is as large as it, so that the shots of the arrival fit every ship.
    Handle<SceneObject> introStage;
    /// Units around the flagship that are in the picture at first.
    float initialPlayerCTRadius = 25;
    /// Units around the flagship's target that are in the picture.
    float initialEnemyCTRadius = 17.5f;
    /// The least and the most units around the flagship that the player can zoom to.
    float minPlayerCTRadius = 15, maxPlayerCTRadius = 80;
    /// Of a target that is farther away, only the way to it is shown, and of the company nobody who is farther away
    /// from it: the flagship never shrinks to a speck.
    float farthestTarget = 150;
    /// How high the camera hangs over the ice in move mode, at least and at most, in units.
    float directZoomMin = 50, directZoomMax = 250;
    /// What the player's settings are multiplied by. Where the product for panning is 1, the ice sticks to the finger.
    float cameraPanSensitivity = 2, cameraZoomSensitivity = 1;

    void fields(Fields& f) override;
    void onCreate() override;
    void onLateFrame(float seconds) override;

private:
    void switchTo(Handle<VirtualCamera> camera);
    void showNewestShot();
    Routine glideToMode();
    void hangOverIce();
    void setMiddle(Vector3 middle);
    void followPlayer();
    void followCompany(float seconds);
    float zoomNow() const;
    void frameUnits();
    void tilt(float seconds);
    void makeWayForTalk(float seconds);

    /// What the cameras really look at. They stay where they are when a ship is gone. The middle of the picture in play
    /// is the one between the flagship and the place opposite.
    Handle<SceneObject> playerPlace, oppositePlace, moveModeMiddle;
    Handle<TargetGroup> targetGroup, cutsceneTargetGroup;
    Handle<SceneObject> framed, aimedAt, stickyCamTarget;
    /// What bow and stern of a large flagship need beyond the usual room, along the ship.
    Vector3 overhang;
    /// The part of the ice on which its company is, seen from the flagship.
    Bounds company{{}, {}};
    float zoom = 0, framedRadius = 0, height = 0, pitchSpeed = 0;
    std::deque<View> pictures;
    bool isInMoveMode = false;
    Routine gliding;
    std::optional<Quaternion> cutsceneVCamRotation;
    std::vector<const Shot*> shots;
    /// How slowly the camera of cut-scenes follows, in seconds on each axis, unless a shot wants it stiff.
    Vector3 cutsceneDamping;
};
