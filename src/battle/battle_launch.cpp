#include "battle/battle_launch.h"

#include "engine/files/resources.h"
#include "foundation/scenes/game_session.h"
#include "foundation/scenes/scene_loading_service.h"

static SceneLoadingService& scenes() { return *SceneLoadingService::instance(); }

/// A game without that scene goes on to the battle.
static bool hasHangar() { return !resources::find("Scenes/HangarScene.json").empty(); }

void BattleLaunch::start() const {
    const bool stops = stopsInHangar && hasHangar();
    takeBack();
    GameSession::instance()->missionOverride = mission;
    SceneParameters& params = scenes().params;
    params.set("hangar_previousSceneIndex", from);
    if (isInstantAction) params.set("is_instantAction", true);
    if (stakes) {
        params.set("outlaws_staged_fuelSpend", stakes->fuelSpend);
        params.set("outlaws_staged_nextNode", stakes->nextNode);
    }
    if (stops) params.set("hangar_canLaunch", true);
    scenes().loadScene(stops ? Constants::Scene::HangarScene : Constants::Scene::BattleScene);
}

void BattleLaunch::goOn() { scenes().loadScene(Constants::Scene::BattleScene); }

void BattleLaunch::takeBack() {
    for (const char* left : {"is_instantAction", "hangar_canLaunch", "hangar_previousSceneIndex", "outlaws_staged_"})
        scenes().params.forget(left);
}
