#pragma once

#include "engine/scene/component.h"

/// A rope or a hose that hangs between two objects and swings. It is drawn by the LineRenderer beside it, and pulls at
/// nothing.
class VerletRope : public Component {
public:
    /// The objects between which it hangs. Without one, that end hangs free; without either, the first is where this
    /// object is.
    Handle<SceneObject> start, end;
    float totalLength = 10;
    /// How long it is between two of its points.
    float segmentPartLength = 5;
    /// The steady pull on every point.
    Vector3 gravity;
    /// Instead of `gravity`, the points can be pulled by chance: up to so much along each axis, and anew in every step.
    Vector3 randomGravityAmount;
    bool simulateWhenOffScreen = false;

    /// Hangs its end on another object, and makes it so many times as long as the way there: below 1 it is taut.
    void tieTo(SceneObject& other, float slack = 1);
    /// Forgets how it hung.
    void reset();
    /// Hangs still at once.
    void settle();
    size_t segmentCount() const;
    const Vector3& point(size_t i) const { return points[i].now; }

    void fields(Fields& f) override;
    void onPhysicsStep(float seconds) override;
    void onLateFrame(float seconds) override;

private:
    struct Point {
        Vector3 now, before;
    };
    std::vector<Point> points;
};
