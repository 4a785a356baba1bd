#pragma once

#include <optional>

#include "engine/math/vector.h"

class Engine;
class PlayerWeaponController;

/// From the screen to the battle, for mouse and fingers alike. Places on the screen are pixels from the top left.
namespace BattlePointer {

/// The point of the ice that is seen at that pixel; none in the sky, or very far away.
std::optional<Vector3> project(Engine& engine, Vector2 pixel);

// Outside of move mode the picture may have turned since the player aimed. When nobody is at that pixel now, he means
// whoever was seen there a moment ago. The same goes for `fire`.

/// Where an order that is given there sends the selected unit: a squadron at an enemy, or home to the flagship.
std::optional<Vector3> goalAt(Engine& engine, Vector2 pixel);
/// Where a missile goes that is fired there, and where somebody is to become the target.
std::optional<Vector3> aimAt(Engine& engine, Vector2 pixel);

/// Whether somebody is seen at that pixel, or close beside it, whom a shot there is meant for: an enemy, or one who
/// takes no side and can be hurt.
bool isOverPrey(Engine& engine, Vector2 pixel);

/// In move mode the ice follows a pointer that has moved by so many pixels.
void pull(Engine& engine, Vector2 pixels);

// A left click or a tap. It is first for those who wait for one; if nobody does, the flagship fires there.

/// Gives it to a button that stands in the world, then to whoever waits for a point of the ice. False when nobody has
/// wanted it.
bool claim(Engine& engine, Vector2 pixel);
/// What a click fires with. Null unless the flagship is selected, lives and carries missiles.
PlayerWeaponController* flagshipWeapons();
/// The flagship fires there, if it is selected and the controls take clicks. But nobody means to fire at a friend or a
/// guest: one of the player's units is selected instead, and who waits to be hailed is hailed.
void fire(Engine& engine, Vector2 pixel);

}  // namespace BattlePointer
