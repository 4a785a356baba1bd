/*
 * Cuts the side from template names and turns scene numbers into names.
 */
#include "foundation/constants.h"

#include "foundation/helpers/string_extensions.h"

std::string Constants::withoutPrefix(const std::string& prefabName) {
    return StringExtensions::remove(prefabName, {PREFIX_ENEMY, PREFIX_PLAYER, PREFIX_FRIENDLY});
}

std::string Constants::Scene::toString(int scene) {
    // The order must match the numbers in `Constants::Scene`: 3 gives "HangarScene", while -1 and
    // 7 are "Unknown".
    static constexpr const char* names[] = {"MenuScene",        "BattleScene",      "TutorialScene",  "HangarScene",
                                            "LevelSelectScene", "OutlawsMenuScene", "OutlawsMapScene"};
    return scene >= 0 && scene < int(std::size(names)) ? names[scene] : "Unknown";
}
