#pragma once

#include <string>

#include "engine/data/value_type.h"

class ShipEditingSession;

NAMED_ENUM(LoadoutPart, Ammo, Turrets, Modules, All);

/// The key of the text that tells the player beforehand what he would lose.
std::string resetQuestion(LoadoutPart part);

/// Empties slots of the ship, and puts what was in them into storage. Its missiles become those that it came with, and
/// what is built in stays. Gives the text that tells the player.
std::string resetLoadout(ShipEditingSession& session, LoadoutPart part);
