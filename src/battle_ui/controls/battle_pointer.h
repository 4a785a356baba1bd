#pragma once

#include <optional>

#include "engine/math/vector.h"

class Engine;

/// From the screen to the battle, for mouse and fingers alike. Places on the screen are pixels from the top left.
namespace BattlePointer {

/// The point of the ice that is seen there; none in the sky, or very far away.
std::optional<Vector3> project(Engine& engine, Vector2 pixel);

/// A left click or a tap. A button that stands in the world gets it first; otherwise the flagship fires there, if it is selected.
void click(Engine& engine, Vector2 pixel);

}  // namespace BattlePointer
