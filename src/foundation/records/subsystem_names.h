#pragma once

#include <string>

#include "foundation/records/subsystem_type.h"

/// What the player knows the rooms of a ship by.
namespace SubsystemNames {

/// "engines": what its key on the keyboard is called, and the end of the other names.
std::string word(SubsystemType room);
/// The key of its title, which is the name of its icon, too.
std::string title(SubsystemType room);
/// The key of the text that says what it is there for.
std::string description(SubsystemType room);

}  // namespace SubsystemNames
