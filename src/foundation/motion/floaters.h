#pragma once

#include "engine/scene/component.h"
#include "foundation/motion/transform_axis.h"

NAMED_ENUM(TransformDirection, Forward, Right, Up);

/// Lets its object swing gently around the place where it is, along an axis of the world or of its parent.
class TransformFloater : public Component {
public:
    TransformAxis axis = TransformAxis::Y;
    float strength = 1;
    /// Radians a second.
    float frequency = 1;
    bool useLocalPos = false;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;
    void onDisable() override;

protected:
    virtual Vector3 way() const { return toVector(axis); }

private:
    void shift(Vector3 to);
    /// By how much it is away from its place.
    Vector3 offset;
};

/// Lets its object swing like a TransformFloater, but along one of its own directions.
/// Nothing in the game uses it at present.
class TransformDirectionFloater : public TransformFloater {
public:
    TransformDirection direction = TransformDirection::Forward;

    void fields(Fields& f) override;

protected:
    Vector3 way() const override;
};

/// A backdrop that drifts forward and begins anew, so that it never ends.
/// Nothing in the game uses it at present.
class BackgroundScroller : public Component {
public:
    /// How fast it drifts, in units a second.
    float scrollRate = 1;
    /// How far it drifts before it begins anew, in units.
    float scrollLimit = 10;
    /// Stretches both, the rate and the limit.
    float scrollMultiplier = 1;

    void fields(Fields& f) override;
    void onStart() override;
    void onFrame(float seconds) override;

private:
    Vector3 startPosition;
};
