/*
 * Builds the text keys of a room from a single word, so changing that word changes the keys, too.
 */
#include "foundation/records/subsystem_names.h"

std::string SubsystemNames::word(SubsystemType room) {
    switch (room) {
    case SubsystemType::None: break;
    case SubsystemType::Engines: return "engines";
    case SubsystemType::Reactor: return "reactor";
    case SubsystemType::Weapons: return "weapons";
    // This word differs from the enum's name, so it cannot be derived from it.
    case SubsystemType::Operations: return "sensors";
    }
    return "";
}

std::string SubsystemNames::title(SubsystemType room) { return "subsystem_" + word(room); }

std::string SubsystemNames::description(SubsystemType room) {
    return "hangar_info_subsystems_description_" + word(room);
}
