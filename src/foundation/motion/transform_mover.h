#pragma once

#include "engine/scene/component.h"
#include "foundation/timing/update_mode.h"

/// Glides to a place: visible bullets of turrets, units on patrol.
class TransformMover : public Component {
public:
    /// Where to; none stays. An object as `destination` is followed.
    void setDestinationPos(std::optional<Vector3> place);
    std::optional<Vector3> destinationPos() const { return place; }
    Handle<SceneObject> destination;
    /// About how many seconds it takes.
    float smoothTime = 0.5f;
    /// On the game's clock. Until then it waits.
    double startTime = 0;
    bool useUnscaledTime = false;
    UpdateMode updateMode = UpdateMode::Frame;

    /// Once it sets off.
    std::function<void()> onStartMoving;
    /// In each update in which it is there.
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
