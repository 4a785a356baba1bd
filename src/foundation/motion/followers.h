#pragma once

#include "engine/scene/component.h"

/// Stays a step ahead of another object without being part of it: signs, bars and pointers of units.
class SceneObjectFollower : public Component {
public:
    Handle<SceneObject> objectToFollow;
    /// From the other object to this one, in the world.
    Vector3 offset;
    bool followRotation = false;
    /// Comes after instead of sticking to it, in about `smoothTime` seconds.
    bool enableSmoothing = false;
    float smoothTime = 1;

    void fields(Fields& f) override;
    void onLateFrame(float seconds) override;

private:
    Vector3 velocity;
};

/// Circles around another object.
class TransformOrbiter : public Component {
public:
    Handle<SceneObject> target;
    Vector3 axis = upward;
    float radius = 10;
    /// Degrees a second.
    float speed = 1;
    /// About how many seconds it takes to get to its distance.
    float smoothTime = 1;
    bool useUnscaledTime = false;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;

private:
    Vector3 velocity;
};

/// Turns its nose to another object, the faster the higher its speed.
/// Nothing in the game uses it at present.
class RotateToFaceObject : public Component {
public:
    Handle<SceneObject> target;
    float speed = 5;
    /// Keeps its own head up instead of the world's.
    bool useLocalUp = false;
    bool useUnscaledTime = false;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;
};

/// Turns as the camera is turned, so that what is flat faces the player.
/// Nothing in the game uses it at present.
class RotateToFaceCamera : public Component {
public:
    /// Pitch, yaw and roll in degrees, added to those of the camera.
    Vector3 offset;
    bool ignoreX = false, ignoreY = false, ignoreZ = false;

    void fields(Fields& f) override;
    void onLateFrame(float seconds) override;
};

/// Looks equally large from any distance: as large as in its first frame.
/// Nothing in the game uses it at present.
class ScaleWithDistanceToCamera : public Component {
public:
    void onStart() override;
    void onLateFrame(float seconds) override;

private:
    float distanceToCamera() const;

    float startingDistance = 0;
    Vector3 startingScale;
};
