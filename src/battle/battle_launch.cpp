/*
 * Turns a launch into a mission override and scene parameters, then loads the hangar or the
 * battle. The parameters outlive the scene change, so they are cleared before each launch and
 * written before the scene is loaded.
 */
#include "battle/battle_launch.h"

#include "engine/files/resources.h"
#include "foundation/scenes/game_session.h"
#include "foundation/scenes/scene_loading_service.h"

static SceneLoadingService& scenes() { return *SceneLoadingService::instance(); }

/// A game without that scene goes on to the battle.
static bool hasHangar() { return !resources::find("Scenes/HangarScene.json").empty(); }

void BattleLaunch::start() const {
    const bool stops = stopsInHangar && hasHangar();
    // This must come before the parameters are set, since it forgets keys that are written below.
    takeBack();
    GameSession::instance()->missionOverride = mission;
    SceneParameters& params = scenes().params;
    params.set(SceneParameters::previousScene, from);
    if (isInstantAction) params.set(SceneParameters::isInstantAction, true);
    if (stakes) {
        params.set(SceneParameters::stakedFuel, stakes->fuelSpend);
        params.set(SceneParameters::stakedNode, stakes->nextNode);
    }
    if (stops) params.set(SceneParameters::canLaunch, true);
    scenes().loadScene(stops ? Constants::Scene::HangarScene : Constants::Scene::BattleScene);
}

// Touches no parameters, so the way back and the stakes from start() still hold.
void BattleLaunch::goOn() { scenes().loadScene(Constants::Scene::BattleScene); }

void BattleLaunch::takeBack() {
    for (const char* left : {SceneParameters::isInstantAction, SceneParameters::canLaunch,
                             SceneParameters::previousScene, SceneParameters::allStakes})
        scenes().params.forget(left);
}
