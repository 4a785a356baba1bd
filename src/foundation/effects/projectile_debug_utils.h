#pragma once

#include "engine/math/colour.h"

class Component;
class SceneObject;

/// Transparent shapes that show developers the rules at work. Each is an object of the scene, which its caller
/// destroys:
///
///     ProjectileDebugUtils::drawDebugSphere(point, 3, ProjectileDebugUtils::red).destroyAfter(2);
namespace ProjectileDebugUtils {

inline constexpr float debugAlpha = 0.4f;
inline const Colour red{1, 0, 0, 1}, green{0, 1, 0, 1}, yellow{1, 1, 0, 1}, magenta{1, 0, 1, 1}, white{1, 1, 1, 1},
    blue{0, 0, 1, 1};

SceneObject& drawDebugSphere(Vector3 location, float radius, Colour colour, float alpha = debugAlpha);
SceneObject& drawDebugCube(Vector3 location, float size, Colour colour, float alpha = debugAlpha);
SceneObject& drawDebugLine(Vector3 from, Vector3 to, Colour colour, float alpha = debugAlpha);

/// Now and then a line from something that drifts to where it will be; to be called in every frame.
void drawDrift(const Component& drifting, Vector3 direction);

}  // namespace ProjectileDebugUtils
