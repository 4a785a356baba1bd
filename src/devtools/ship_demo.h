#pragma once

#include "combat/battle_view.h"
#include "engine/interface/ui_controller.h"

class FlyCamera;
class ShipController;
class TurretController;

/// What is seen of a battle's screen, for films and pictures.
struct DemoDisplays {
    /// All controls and displays.
    bool canvasUI = true;
    /// What is drawn on the ice for the player.
    bool worldUI = true;
    bool fpsCounter = true, cursor = true, escape = true, keybindLabels = true;
    void fields(Fields& f);
};

struct ShipDemoModel {
    /// The avatar flies.
    bool isAvatarShown = false;
    /// Shots that the avatar has left.
    int gunShots = 999, missileShots = 99;
    /// Seconds until each can fire again.
    float gunDelay = 0, missileDelay = 0;
    void fields(Fields& f);
};

/// For developers: shows a ship off. The camera turns around her, or around whatever else it is told to frame, without
/// anything over the picture, or it flies free through the battle, maybe with a small armed boat before it, while the
/// flagship looks after itself.
///
/// The FlyCamera beside it is used in flight: the mouse steers, W A S D and Z X move, Q E roll. The mouse buttons fire,
/// Space ends it.
class ShipDemo : public UIController<ShipDemoModel> {
public:
    ShipDemo() : UIController("ShipDemo") {}

    /// How much room the demo camera gives to what it frames, in units around its middle.
    float radius = 20;
    /// Degrees a second by which the demo camera turns.
    float spin = 12;
    /// What the demo camera frames. Without it, the first copy of this template counts; without either, the flagship.
    Handle<SceneObject> demoCameraTgt;
    std::string demoCamTgtSearchName;

    void showDisplays(const DemoDisplays& wanted);
    void toggleDemoCamera(bool on);
    bool isLooking() const { return bool(demoCamera); }
    void toggleFlyMode(bool on, bool withAvatar = false);
    bool isFlying() const { return isFlyModeEnabled; }

    // What the flagship's displays can be tried with.
    void addObjectives(int count);
    void damageSubsystems();
    void damageHull();

    void fields(Fields& f) override;
    void onFrame(float seconds) override;
    void onLateFrame(float seconds) override;

private:
    SceneObject& demoTarget();
    void updateDisplays();
    FlyCamera& flyCamera() const;
    void steerFlagship(bool on);
    void addAvatar();
    void burnJets();
    void fireAvatar(float seconds);

    DemoDisplays displays;
    bool isFlyModeEnabled = false;
    Handle<SceneObject> demoCamera;
    /// Goes with the main camera. The avatar flies before it.
    Handle<SceneObject> flyModeAvatar;
    Handle<TurretController> gun;
    std::vector<Handle<TurretController>> launchers;
    std::vector<Handle<SceneObject>> objectiveMarks;
};
