#pragma once

#include <array>

#include "engine/data/value_type.h"

/// The four parts of a ship that fail one by one before the ship does.
NAMED_ENUM(SubsystemType, None, Engines, Reactor, Weapons, Operations);

constexpr std::array allSubsystems{SubsystemType::Engines, SubsystemType::Reactor, SubsystemType::Weapons,
                                   SubsystemType::Operations};
