#include "menus/instant_action.h"

#include "foundation/constants.h"
#include "foundation/scenes/scene_loading_service.h"

void InstantAction::start(Engine& engine) {
    constexpr int battle = Constants::Scene::BattleScene;
    if (engine.templates.find(Constants::Scene::toString(battle))) SceneLoadingService::instance()->loadScene(battle);
    else engine.scenes.change("sandbox");
}
