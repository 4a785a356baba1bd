/*
 * Takes controls, displays and alerts from the player while an object lives, and gives them back
 * in its destructor. All objects share one set of holds, which tells whether a cut-scene is
 * running. The camera changes only if `show` is called, and only then does the end fade back to
 * the player's view.
 */
#include "missions/cutscene.h"

#include "battle/battle_state_service.h"
#include "battle/player_input.h"
#include "battle_ui/battle_ui_repo.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "battle_ui/overlays/battle_canvas_ui_controller.h"
#include "engine/cameras/virtual_camera.h"
#include "foundation/cameras/camera_extensions.h"

static constexpr double blackSeconds = 0.25, fadeSeconds = 0.1;

Cutscene::Cutscene() {
    running.set(*this, true);
    togglePlayerInput(*this, false);
    CameraExtensions::toggleWorldUI(Engine::current().drawing, false);
    if (auto* canvas = BattleUIRepo::part(&BattleUIRepo::canvasUIController))
        canvas->toggleGameplayCanvasWithFlicker(*this, false);
    if (auto* alerts = BattleUIRepo::part(&BattleUIRepo::alertUIController)) {
        alerts->dismissQuickAlert();
        alerts->dismissAllAvatarAlerts();
    }
}

Cutscene::~Cutscene() {
    running.set(*this, false);
    auto* battle = BattleStateService::instance();
    // The own hold must be gone before this question, so that it asks about the others: of two
    // cut-scenes, the first to end leaves the marks hidden and the second restores them.
    if (!isActive() && !(battle && battle->gameDidEnd()))
        CameraExtensions::toggleWorldUI(Engine::current().drawing, true);
    // Null unless `show` was called and found the camera service.
    if (!camera) return;
    if (auto* alerts = BattleUIRepo::part(&BattleUIRepo::alertUIController))
        alerts->fadeToBlack(blackSeconds, fadeSeconds);
    camera->switchToGameplayVCam();
}

void Cutscene::show(const std::vector<BattleCameraService::CutsceneTarget>& targets) {
    camera = BattleCameraService::instance();
    if (!camera) return;
    camera->cutsceneVCam->damping = {};
    camera->setupCutsceneTargets(targets);
    camera->switchToCutsceneVCam();
}

void Cutscene::showLetterBoxMask() {
    if (auto* canvas = BattleUIRepo::part(&BattleUIRepo::canvasUIController)) canvas->showLetterBoxMask(*this, true);
}
