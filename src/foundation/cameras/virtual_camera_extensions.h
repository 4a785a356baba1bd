#pragma once

#include "engine/cameras/virtual_camera.h"

/// The shakes of the battle. Each replaces the one before and ends at rest.
namespace VirtualCameraExtensions {

/// A shake that dies away: blows, explosions.
void shakeFrom(VirtualCamera& camera, float amount, float frequency, float duration, bool unscaled = false);
/// A shake that grows, and then stops.
void shakeTo(VirtualCamera& camera, float amount, float frequency, float duration, bool unscaled = false);
/// A shake that stays the same for as long as it lasts.
void setShake(VirtualCamera& camera, float frequency, float amount, float duration, bool unscaled = false);

}  // namespace VirtualCameraExtensions
