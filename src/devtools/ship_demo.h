#pragma once

#include "combat/battle_view.h"
#include "engine/interface/ui_controller.h"

class ShipController;
class TurretController;

struct ShipDemoModel {
    /// The avatar flies, and has so many shots left.
    bool isAvatarShown = false;
    int gunShots = 999, missileShots = 99;
    /// Seconds until each can fire again.
    float gunDelay = 0, missileDelay = 0;
    void fields(Fields& f);
};

/// For developers: shows a ship off. The camera turns around the flagship without anything over the picture, or it
/// flies free through the battle, maybe with a small armed boat before it, while the flagship looks after itself.
///
/// In flight the pointer steers, away from the middle of the picture; W A S D and R F move, Q E roll, the mouse buttons
/// fire, Space ends it.
class ShipDemo : public UIController<ShipDemoModel> {
public:
    ShipDemo() : UIController("ShipDemo") {}

    /// Framing radius, and degrees a second.
    float radius = 20, spin = 12;
    float moveSpeed = 60, turnSpeed = 90, rollSpeed = 60;

    void toggleDemoCamera(bool on);
    bool isLooking() const { return bool(demoCamera); }
    void toggleFlyMode(bool on, bool withAvatar = false);
    bool isFlying() const { return bool(flyCamera); }

    // What the flagship's displays can be tried with.
    void addObjectives(int count);
    void damageSubsystems();
    void damageHull();

    void fields(Fields& f) override;
    void onFrame(float seconds) override;

private:
    void steerFlagship(bool on);
    void addAvatar();
    void fly(float seconds);
    void fireAvatar(float seconds);

    Handle<SceneObject> demoCamera, flyCamera;
    Handle<TurretController> gun;
    std::vector<Handle<TurretController>> launchers;
    std::vector<Handle<SceneObject>> objectiveMarks;
};
