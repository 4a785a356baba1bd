#pragma once

#include "engine/cameras/virtual_camera.h"

/// The shakes of the battle. Each replaces the one before and ends at rest.
namespace VirtualCameraExtensions {

/// Dies away: blows, explosions.
void shakeFrom(VirtualCamera& camera, float amount, float frequency, float duration, bool unscaled = false);
/// Grows, and then stops.
void shakeTo(VirtualCamera& camera, float amount, float frequency, float duration, bool unscaled = false);
/// Stays the same.
void setShake(VirtualCamera& camera, float frequency, float amount, float duration, bool unscaled = false);

}  // namespace VirtualCameraExtensions
