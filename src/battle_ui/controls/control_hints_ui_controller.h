#pragma once

#include "engine/interface/ui_controller.h"

class PlayerUnit;
class WaypointCursorController;

struct ControlHintsModel {
    /// Where the hand that shows it stands; empty while it is not shown.
    Handle<SceneObject> steerAt, fireAt;
    void fields(Fields& f) {
        f("steerAt", steerAt);
        f("fireAt", fireAt);
    }
};

/// Shows a new player how to steer and how to fire, without a sentence: a mouse or a finger does it on the ice, over
/// and over, until he has done it himself. Who has fought for a while sees none of it.
class ControlHintsUIController : public UIController<ControlHintsModel> {
public:
    ControlHintsUIController() : UIController("BattleControlHints") {}

    /// The way that is proposed, and the place of the hand on it.
    Handle<WaypointCursorController> line;
    Handle<SceneObject> hand;
    /// Of all earlier battles together.
    float newForSeconds = 15 * 60;

    void fields(Fields& f) override;
    void onStart() override;
    void onLateFrame(float seconds) override;

private:
    void showSteering(const PlayerUnit& unit);

    bool hasSteered = false, hasFired = false;
};
