/*
 * Turns the running count of hits into what the combo display shows. onStart() subscribes show()
 * to the player's weapon controller, and each new count then goes through getContainingTier() for
 * its colour and flavour text. A step into a higher tier plays a sound and starts flare(); growth
 * within a tier only pops the number. The last count and tier are kept between calls to tell these
 * cases apart.
 */
#include "battle_ui/displays/combo_counter_ui_controller.h"

#include <algorithm>

#include "weapons/player_weapon_controller.h"

static const RegisterComponent<ComboCounterUIController> registered;

void ComboTier::fields(Fields& f) {
    f("minCount", minCount);
    f("maxCount", maxCount);
    f("textId", textId);
    f("color", color);
}

void ComboModel::fields(Fields& f) {
    f("isShown", isShown);
    f("count", count);
    f("flavor", flavor);
    f("color", color);
    f("pops", pops);
    f("advances", advances);
    f("isFlaring", isFlaring);
}

void ComboCounterUIController::fields(Fields& f) {
    UIController::fields(f);
    f("comboTiers", comboTiers);
}

void ComboCounterUIController::onStart() {
    PlayerWeaponController::current().onComboChanged.subscribe(*this, &ComboCounterUIController::show);
}

const ComboTier* ComboCounterUIController::getContainingTier(int count) const {
    auto tier = std::ranges::find_if(
        comboTiers, [&](const ComboTier& tier) { return tier.minCount <= count && count <= tier.maxCount; });
    // This points into comboTiers, and show() keeps it in lastTier, so the list must not be
    // rebuilt while a combo runs.
    return tier == comboTiers.end() ? nullptr : &*tier;
}

void ComboCounterUIController::show(int count) {
    const int before = std::exchange(lastCount, count);
    model.isShown = count > 0;
    if (count == 0) return;
    model.count = count;
    const ComboTier* tier = getContainingTier(count);
    if (!tier) return;
    model.color = tier->color;
    model.flavor = tier->textId;
    // The exchange stands first so that the tier is recorded even when it is the lowest one.
    // Entering that one is no advance and merely pops.
    const bool isHigher = std::exchange(lastTier, tier) != tier && tier != &comboTiers.front();
    if (isHigher) {
        ++model.advances;
        playSound("Sound/ui_combo_" + std::to_string(tier - comboTiers.data() + 1));
        // An older flare still waiting would otherwise switch off the new one before its 1.25
        // seconds are over.
        flaring.stop();
        flaring = flare();
    } else if (count > before) {
        ++model.pops;
    }
}

Routine ComboCounterUIController::flare() {
    constexpr double flareSeconds = 1.25;
    model.isFlaring = true;
    co_await seconds(flareSeconds).inRealTime();
    model.isFlaring = false;
}
