#pragma once

#include <deque>

#include "engine/scene/component.h"

class ShipController;

/// Tells the player where his current missile would meet his target. His flagship must know enough for that, and be the
/// one that he commands; in move mode nobody aims. What it finds stands in PlayerCommand::leadPoint.
class TargetPredictionController : public Component {
public:
    void onFrame(float seconds) override;

private:
    /// Null while there is nothing to predict.
    ShipController* aimedAt() const;

    Handle<ShipController> target;
    /// The last ones, the oldest first. Their mean counts, and only when there are enough.
    std::deque<Vector3> solutions;
    Vector3 reticleVelocity;
};
