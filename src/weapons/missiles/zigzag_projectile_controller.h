#pragma once

#include "engine/scene/component.h"
#include "engine/time/game_timer.h"

/// Leads the missile beside it in a zigzag: from one point somewhere ahead to the next, so that no gun knows where to
/// wait for it. Near its target, or when it has flown as far as that, it makes straight for it, and turns ever harder.
class ZigzagProjectileController : public Component {
public:
    /// Units from the target at which it stops weaving.
    float distanceStopLimit = 0;
    /// Half the angle of the cone in which the next point lies, in degrees: drawn between these.
    float jitterSpreadAngleMin = 30, jitterSpreadAngleMax = 90;
    /// Units from the missile to the next point.
    float jitterProjectionDist = 15;
    /// Seconds until the next point: drawn between these.
    float jitterIntervalMin = 0, jitterIntervalMax = 0;
    /// The part of its turn rate that it has while it weaves.
    float jitterRotationMultiplier = 0.5f;
    /// Draws each point a little towards the target.
    bool enableSmoothing = true;
    /// It aims ahead of whoever it follows, and ends when he is gone.
    bool lookaheadHoming = false;
    /// Marks the points.
    bool debug = false;

    void fields(Fields& f) override;
    void onCreate() override;

private:
    void onRotateToTarget();
    /// Units ahead of its prey at which it aims.
    float lookahead(const SceneObject& prey);
    void addTargetPointJitter();

    GameTimer nextJitter;
    float initialErrorMargin = 0, timeSinceFinalApproach = 0, distToHomingTarget = 0;
    Vector3 tgtJitterSmoothVelocity;
};
