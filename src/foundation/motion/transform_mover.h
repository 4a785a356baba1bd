#pragma once

#include "engine/scene/component.h"
#include "foundation/timing/update_mode.h"

/// Glides to a place: visible bullets of turrets, units on patrol.
class TransformMover : public Component {
public:
    /// Where it glides to; none lets it stay. An object as `destination` is followed.
    void setDestinationPos(std::optional<Vector3> place);
    std::optional<Vector3> destinationPos() const { return place; }
    Handle<SceneObject> destination;
    /// About how many seconds it takes.
    float smoothTime = 0.5f;
    /// The moment until which it waits, on the game's clock.
    double startTime = 0;
    bool useUnscaledTime = false;
    UpdateMode updateMode = UpdateMode::Frame;

    /// Called when it sets off.
    std::function<void()> onStartMoving;
    /// Raised in each update in which it is there.
    Event<> onReachedDestination;

    /// Units a second, for `timeToDestination` alone.
    float speed = 1;
    float distanceToDestination() const { return way; }
    float timeToDestination() const { return way / speed; }

    void fields(Fields& f) override;
    void onFrame(float seconds) override;
    void onLateFrame(float seconds) override;
    void onPhysicsStep(float seconds) override;

private:
    void update(float seconds);

    std::optional<Vector3> place;
    Vector3 velocity;
    float way = 0;
    bool isMoving = false;
};
