#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

struct TargetReticleModel {
    /// Each is empty while its reticle is not shown.
    Handle<SceneObject> target, selectedUnit;
    float size = 0;
    /// How often the brackets have snapped onto somebody.
    int locks = 0;
    /// How bright the buttons for the previous and the next enemy are: 0 hides them, and they are faint when there is
    /// nobody else.
    float buttons = 0;

    bool isLocking = false;
    Vector3 lockPlace;
    float lockSize = 0;

    /// Where a missile would meet the target.
    bool isLeading = false;
    Vector3 leadPlace;
    void fields(Fields& f);
};

/// What the choice of a target looks like in the world: brackets that snap onto it, with a button to either side; a
/// square that closes in while a finger is held; a smaller one where a missile would meet it; and, from far above, a
/// ring that shows the player where he is himself.
class TargetReticleViewHolder : public UIController<TargetReticleModel>, public SceneService<TargetReticleViewHolder> {
public:
    TargetReticleViewHolder();

    void onFrame(float seconds) override;

private:
    void showTarget(SceneObject& target);

    Handle<SceneObject> lastTarget;
};
