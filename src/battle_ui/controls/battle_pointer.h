#pragma once

#include <optional>

#include "engine/math/vector.h"

class Engine;

/// From the screen to the battle, for mouse and fingers alike. Places on the screen are pixels from the top left.
namespace BattlePointer {

/// The point of the ice that is seen there; none in the sky, or very far away.
std::optional<Vector3> project(Engine& engine, Vector2 pixel);

/// Whether an enemy ship is there, or close beside it.
bool isOverEnemy(Engine& engine, Vector2 pixel);

/// In move mode the ice follows a pointer that has moved by so many pixels.
void pull(Engine& engine, Vector2 pixels);

enum class Otherwise { Fire, Steer };
/// A left click or a tap. A button that stands in the world gets it first, then whoever waits for a point; otherwise
/// the selected unit fires, or goes there.
void click(Engine& engine, Vector2 pixel, Otherwise otherwise = Otherwise::Fire);

}  // namespace BattlePointer
