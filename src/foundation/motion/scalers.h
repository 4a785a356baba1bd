#pragma once

#include "engine/scene/component.h"
#include "engine/time/tween.h"
#include "foundation/motion/transform_axis.h"

/// Grows or shrinks its object, once or again and again: markers, scans, shields.
/// Nothing in the game uses it at present.
class TransformScaler : public Component {
public:
    TransformAxis axis = TransformAxis::All;
    /// The scale to get to.
    float value = 1;
    /// Seconds that it takes to get there.
    float duration = 1;
    /// Seconds before it begins; when it repeats, between two turns.
    float delay = 0;
    bool repeat = false;
    /// Goes back the same way instead of jumping back.
    bool pingPong = false;
    /// Draws a breath before it goes.
    bool easeBounce = false;
    bool autoPlay = false;

    /// Begins to scale its object, from the first scale that it had.
    void startScaling();

    void fields(Fields& f) override;
    void onCreate() override;
    void onEnable() override;
    void onDisable() override;

private:
    Routine scale();
    Routine scaleTo(Vector3 to);

    Vector3 startingScale;
    Routine running;
};

/// Makes the colliders of its object larger or smaller, for a while or for good.
/// Nothing in the game uses it at present.
class ColliderScaler : public Component {
public:
    float scaleFactor = 1;
    /// Seconds; -1 is for good.
    float duration = -1;
    /// With each contact instead of at the start.
    bool doOnCollisionEnter = false;

    void scaleCollidersForDuration(float factor, float duration);

    void fields(Fields& f) override;
    void onStart() override;
    void onContactEnter(const Contact& contact) override;

private:
    void scaleColliders(float factor);
};
