#pragma once

#include <optional>

#include "engine/base/owner.h"
#include "engine/cameras/view.h"

/// What the game asks of the main camera's picture, and does to it.
namespace CameraExtensions {

/// Just outside of one edge, drawn at random, so many pixels away: where newcomers drift in.
Vector2 randomScreenEdgePoint(const View& view, float offset = 0);
/// The point of the ice that is seen at a pixel; none in the sky, or very far away.
std::optional<Vector3> pointOnIce(const View& view, Vector2 pixel);

/// Names, rings and lines that stand in the world only for the player are hidden as long as anybody wants it so. He
/// does until he takes it back, or is gone.
void toggleWorldUI(const Owner& owner, bool visible);

/// Lights up the whole picture and lets it fade: 25 for a nuclear strike. A new flash replaces the old. Ships that go
/// up have a look of their own, in their effects.
void flashBloom(float intensity, float duration);
/// The picture gets sharp again within so many seconds, and at the latest when its owner is gone.
void blurFrom(Owner& owner, float amount, float duration, bool unscaled = false);

}  // namespace CameraExtensions
