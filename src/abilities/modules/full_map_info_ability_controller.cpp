#include "abilities/modules/ability_controller.h"
#include "combat/battle_view.h"
#include "ships/ship_controller.h"

/// Aboard the flagship it shows the player what others have to guess.
class FullMapInfoAbilityController : public AbilityController {
public:
    void onEnable() override {
        AbilityController::onEnable();
        BattleView::current().fullMapInfo.set(*this, ship().isPlayerPrimaryUnit);
    }
    void onDisable() override {
        AbilityController::onDisable();
        if (auto* view = BattleView::instance()) view->fullMapInfo.set(*this, false);
    }
};
static const RegisterComponent<FullMapInfoAbilityController> registered;
