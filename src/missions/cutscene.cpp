#include "missions/cutscene.h"

#include "battle/player_input.h"
#include "battle_ui/battle_ui_repo.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "battle_ui/overlays/battle_canvas_ui_controller.h"
#include "engine/cameras/virtual_camera.h"

static constexpr double blackSeconds = 0.25, fadeSeconds = 0.1;

Cutscene::Cutscene() {
    running.hold(*this);
    togglePlayerInput(*this, false);
    if (auto* canvas = BattleUIRepo::part(&BattleUIRepo::canvasUIController)) canvas->toggleGameplayCanvasWithFlicker(*this, false);
    if (auto* alerts = BattleUIRepo::part(&BattleUIRepo::alertUIController)) {
        alerts->dismissQuickAlert();
        alerts->dismissAllAvatarAlerts();
    }
}

Cutscene::~Cutscene() {
    if (!camera) return;
    if (auto* alerts = BattleUIRepo::part(&BattleUIRepo::alertUIController)) alerts->fadeToBlack(blackSeconds, fadeSeconds);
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
