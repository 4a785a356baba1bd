#pragma once

#include <functional>
#include <optional>

#include "engine/math/vector.h"

class Scene;
class ShipController;

/// How ships come to a battle and leave it: they drop onto the ice, and fly to its edge before they lift.
namespace ShipArrival {

/// The point itself, or one beside it, when a ship or a rock is in the way.
Vector3 safePoint(Scene& scene, Vector3 point);
/// From high above the edge of the field to near the point, in 8 to 17 seconds. Nothing can hurt it on the way.
void drop(ShipController& unit, Vector3 point, std::function<void(ShipController&)> onArrived = {});
/// To the point, or anywhere on the edge, and away. It leaves the registry there, and the scene a little later if asked to.
void exit(ShipController& unit, std::optional<Vector3> point, bool destroyOnExit, std::function<void()> onExit = {});

}  // namespace ShipArrival
