/*
 * Shows prices and takes payment, or refuses it with a sound and a message. Both functions ask the
 * same isAffordable, so a price marked in red is one that would be refused.
 */
#include "missions/frame/payment.h"

#include "battle_ui/overlays/alert_ui_controller.h"
#include "combat/battle_news.h"
#include "engine/engine.h"
#include "foundation/helpers/string_extensions.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/saves/purchase.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static constexpr float signSeconds = 2;

std::string priceTag(int price) {
    const std::string text = StringExtensions::formatAsCurrency(price);
    return Price{.credits = price}.isAffordable() ? text : "<color=bad>" + text + "</color>";
}

bool payInBattle(int price, const std::function<void()>& change) {
    Sound& sound = Engine::current().sound;
    if (!Price{.credits = price}.isAffordable()) {
        sound.play("Sound/ui_error", {.channel = SoundChannel::Interface});
        // Without an interface the refusal is just the sound and the false that the caller gets.
        if (auto* alerts = AlertUIController::instance()) alerts->presentQuickAlert("warning_no_money", signSeconds);
        return false;
    }
    PrefsService::spendInBattle(price);
    change();
    sound.play("Sound/ui_buy", {.channel = SoundChannel::Interface});
    // The payment stands even without a flagship; just the rising sum needs a place to appear.
    if (const ShipController* flagship = ShipInstanceManager::flagship())
        BattleNews::current().onSign.raise(flagship->transform().position(),
                                           "-" + StringExtensions::formatAsCurrency(price), signSeconds);
    return true;
}
