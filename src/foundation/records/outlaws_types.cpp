/*
 * Classifies Outlaws game modes and derives their text keys and labels.
 */
#include "foundation/records/outlaws_types.h"

#include "engine/base/letters.h"
#include "engine/data/fields.h"
#include "foundation/defaults_service.h"

bool OutlawsGameModeExtensions::isHardMode(OutlawsGameMode mode) {
    return mode == OutlawsGameMode::Hard || mode == OutlawsGameMode::OneShot;
}

std::string OutlawsGameModeExtensions::keyOf(OutlawsGameMode mode) { return lowerCase(nameOf(mode)); }

std::string OutlawsGameModeExtensions::getLabel(OutlawsGameMode mode) {
    // OneShot gives "outlaws_menu_oneshot_title". Unknown returns an empty label without looking
    // up this key.
    const std::string title = "outlaws_menu_" + keyOf(mode) + "_title";
    return mode == OutlawsGameMode::Unknown ? "" : DefaultsService::getDefaultString(title);
}
