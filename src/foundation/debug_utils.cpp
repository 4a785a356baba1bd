/*
 * Passes text on to the log if `isEditorOrDebug` is true at the call.
 */
#include "foundation/debug_utils.h"

#include "engine/base/log.h"
#include "foundation/constants.h"

void DebugUtils::print(const std::string& text) {
    if (Constants::isEditorOrDebug) logInfo(text);
}

void DebugUtils::printWarning(const std::string& text) {
    if (Constants::isEditorOrDebug) logWarning(text);
}
