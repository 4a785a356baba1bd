/*
 * Fills the hull panels of the flagship and the known target each frame, and turns blows into
 * shaking and coloured edges. Blows arrive from two sides, the battle news and the flagship's own
 * damage event, and both end in shakeAndShowDmgFrameOnce(). That sets the timers which onFrame()
 * reads to show or hide the edges. onFrame() also moves the damage subscription along when the
 * flagship changes.
 */
#include "battle_ui/displays/health_ui_controller.h"

#include "battle_ui/displays/screen_grid_ui_controller.h"
#include "battle_ui/displays/target_ui_controller.h"
#include "combat/battle_news.h"
#include "foundation/cameras/virtual_camera_extensions.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<HealthUIController> registered;

static constexpr float criticalHpThreshold = 0.285f;

namespace {
struct Blow {
    float shakeFrequency, shakeAmount, frameSeconds, gridAmount, gridSeconds;
};
}  // namespace
static constexpr Blow normalBlow{150, 0.5f, 0.25f, 8.5f, 0.2f}, secondaryBlow{500, 0.1f, 0.1f, 5, 0.1f};
static constexpr float shakeSeconds = 0.5f, reducedShakeSeconds = 1;

void HpContainer::fields(Fields& f) {
    f("unit", unit);
    f("name", name);
    f("model", model);
    f("points", points);
    f("most", most);
    f("ratio", ratio);
    f("isCritical", isCritical);
    f("side", side);
}

void HealthModel::fields(Fields& f) {
    f("player", player);
    f("enemy", enemy);
    f("showsDmgFrame", showsDmgFrame);
    f("showsArmorDmgFrame", showsArmorDmgFrame);
    f("blows", blows);
}

void HealthUIController::onStart() {
    BattleNews::current().onPlayerStruck.subscribe(
        *this, [this](BattleNews::Blow blow) { shakeAndShowDmgFrameOnce(blow.isSecondary, blow.isReduced); });
    BattleNews::current().onGreatBlast.subscribe(*this, &HealthUIController::shakeForExplosion);
}

static void fill(std::vector<HpContainer>& panel, const ShipController* unit) {
    // No unit means an empty panel, which is also how enemyHpContainerIsVisible() knows that there
    // is none.
    panel.resize(unit ? 1 : 0);
    if (!unit) return;
    HpContainer& shown = panel.front();
    // Name and model are looked up only when the unit changes; the values below are renewed each
    // frame.
    if (shown.unit.get() != unit)
        shown = {.unit = unit, .name = unit->ship.display.nameOrUnknown(), .model = UnitLooks::modelOf(*unit)};
    const float left = unit->currentHitPoints();
    // Half a point left still reads 1, and 0 is kept for who is dead.
    shown.points = left > 0 ? std::max(1, int(left)) : 0;  // who lives has some left
    shown.most = int(unit->ship.getMaxHp());
    shown.ratio = UnitLooks::hullOf(*unit);
    // A ratio of 0.28 is critical and 0.29 is not. A unit without any maximum is never critical,
    // though its ratio may be 0.
    shown.isCritical = shown.most > 0 && shown.ratio <= criticalHpThreshold;
    shown.side = UnitLooks::sideOf(*unit);
}

void HealthUIController::onFrame(float) {
    ShipController* flagship = ShipInstanceManager::flagship();
    // The subscription has to follow the flagship, and exactly once, or a hit would be felt twice
    // or not at all. If the old ship is gone its handle is empty and there is nothing to
    // unsubscribe from.
    if (flagship != watchedFlagship.get()) {
        if (watchedFlagship) watchedFlagship->onDamageReceived.unsubscribe(*this, &HealthUIController::onFlagshipHit);
        if (flagship) flagship->onDamageReceived.subscribe(*this, &HealthUIController::onFlagshipHit);
        watchedFlagship = flagship;
    }
    fill(model.player, UnitLooks::isFlagshipShown() && !playerHidden.held() ? flagship : nullptr);
    auto* card = TargetUIController::instance();
    // The target's hull is shown only along with the target's card.
    fill(model.enemy, card && card->isUIVisible() && !enemyHidden.held() ? UnitLooks::knownTarget() : nullptr);
    model.showsDmgFrame = !dmgFrameEnd.isDue(clock());
    model.showsArmorDmgFrame = !armorDmgFrameEnd.isDue(clock());
}

void HealthUIController::shakeAndShowDmgFrameOnce(bool isSecondary, bool isReduced) {
    // Secondary chooses how strong the blow is; reduced chooses the colour of the edges and how
    // long the camera shakes. The two edges have timers of their own, so a blow on the armour does
    // not cut the red short.
    const Blow& blow = isSecondary ? secondaryBlow : normalBlow;
    if (VirtualCamera* camera = engine().cameras.live())
        VirtualCameraExtensions::setShake(*camera, blow.shakeFrequency, blow.shakeAmount,
                                          isReduced ? reducedShakeSeconds : shakeSeconds, true);
    if (auto* grid = ScreenGridUIController::instance()) grid->shake(blow.gridAmount, blow.gridSeconds);
    (isReduced ? armorDmgFrameEnd : dmgFrameEnd) = {clock(), blow.frameSeconds};
    // A count rather than a flag: a second blow changes it even while the frame of the first is
    // still lit.
    if (!isSecondary) ++model.blows;
}

void HealthUIController::shakeForExplosion() {
    constexpr float amount = 0.5f, frequency = 100, duration = 5;
    if (VirtualCamera* camera = engine().cameras.live())
        VirtualCameraExtensions::shakeFrom(*camera, amount, frequency, duration, true);
}

/// A miss or a repair is not felt.
void HealthUIController::onFlagshipHit(const ShipDamageResult& hit) {
    if (hit.damageValue > 0) shakeAndShowDmgFrameOnce(hit.isSecondary, hit.isReduced);
}
