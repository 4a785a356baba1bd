#pragma once

#include "engine/math/colour.h"
#include "engine/scene/component.h"

class LineRenderer;

/// Arches a line from its object to each of some others, and keeps it there while they move: a carrier to its
/// squadrons, a zone to the ships in it. The lines are copies of a template with a LineRenderer.
class CurveLineRenderer : public Component {
public:
    struct Target {
        Handle<SceneObject> object;
        Colour colour;
    };
    /// Those that are gone have no line.
    std::vector<Target> targets;

    std::string connectorTemplate;
    /// How far above its middle a line is pulled, as a share of its length. It rises half as high.
    float heightFactor = 1;

    void fields(Fields& f) override;
    void onLateFrame(float seconds) override;

private:
    void arch(LineRenderer& line, Vector3 to) const;

    std::vector<Handle<LineRenderer>> lines;
};
