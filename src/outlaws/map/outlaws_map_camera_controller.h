#pragma once

#include "engine/cameras/virtual_camera.h"
#include "engine/math/bounds.h"

/// The eye over a sector map. It shows all of the map, until the player pulls it along with one finger or the left
/// mouse button.
class OutlawsMapCameraController : public Component {
public:
    /// Units of the map for a finger's way over the height of the screen.
    float cameraPanSensitivity = 90;
    /// How far the player may look beyond the outermost nodes.
    float margin = 10;

    /// Shows all these nodes. Each has room of this radius in the picture.
    void setVCamTargets(const std::vector<Handle<SceneObject>>& nodes, float radius);

    void fields(Fields& f) override;
    void onCreate() override;

private:
    void pan(Vector2 way);

    /// The places that the eye may have.
    Bounds boundary;
};
