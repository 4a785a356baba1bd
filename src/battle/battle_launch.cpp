#include "battle/battle_launch.h"

#include "foundation/scenes/game_session.h"
#include "foundation/scenes/scene_loading_service.h"

static SceneLoadingService& scenes() { return *SceneLoadingService::instance(); }

void BattleLaunch::start() const {
    takeBack();
    GameSession::instance()->missionOverride = mission;
    SceneParameters& params = scenes().params;
    params.set("hangar_previousSceneIndex", from);
    if (isInstantAction) params.set("is_instantAction", true);
    if (stakes) {
        params.set("outlaws_staged_fuelSpend", stakes->fuelSpend);
        params.set("outlaws_staged_nextNode", stakes->nextNode);
    }
    if (stopsInHangar) params.set("hangar_canLaunch", true);
    scenes().loadScene(stopsInHangar ? Constants::Scene::HangarScene : Constants::Scene::BattleScene);
}

void BattleLaunch::goOn() { scenes().loadScene(Constants::Scene::BattleScene); }

void BattleLaunch::takeBack() {
    for (const char* left : {"is_instantAction", "hangar_canLaunch", "hangar_previousSceneIndex", "outlaws_staged_"})
        scenes().params.forget(left);
}
