#pragma once

#include <deque>
#include <optional>

#include "engine/scene/component.h"

class ShipController;
struct Projectile;

/// Tells where missiles would meet the player's target. His flagship must know enough for that; in move mode nobody
/// aims. While he commands the flagship himself, the place for its current missile stands in PlayerCommand::leadPoint.
class TargetPredictionController : public Component {
public:
    /// Where an ally's missile of that kind would meet the unit. Nothing unless that is the player's target.
    static std::optional<Vector3> getPredictionSolution(const ShipController& shooter, const ShipController& unit,
                                                        const Projectile& kind);

    void onFrame(float seconds) override;

private:
    Handle<ShipController> target;
    /// The meeting points of the last frames, the oldest first. Their mean counts, and only when there are enough.
    std::deque<Vector3> solutions;
    Vector3 reticleVelocity;
};
