#include "foundation/constants.h"

std::string Constants::withoutPrefix(std::string prefabName) {
    for (std::string prefix : {PREFIX_ENEMY, PREFIX_PLAYER, PREFIX_FRIENDLY})
        for (size_t at; (at = prefabName.find(prefix)) != std::string::npos;) prefabName.erase(at, prefix.size());
    return prefabName;
}

std::string Constants::Scene::toString(int scene) {
    static constexpr const char* names[] = {"MenuScene",        "BattleScene",      "TutorialScene",  "HangarScene",
                                            "LevelSelectScene", "OutlawsMenuScene", "OutlawsMapScene"};
    return scene >= 0 && scene < int(std::size(names)) ? names[scene] : "Unknown";
}
