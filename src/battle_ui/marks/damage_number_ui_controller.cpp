/*
 * Shows hits as short-lived numbers in the model. Hits arrive from BattleNews and from the damage
 * events of the enemies and the flagship, and all end in showDamageNumber. There a hit is dropped,
 * added to a running sum, or given an entry of its own, for which a smaller one may have to go.
 * watchUnits keeps the subscriptions in line with the units, and onFrame fades and removes entries
 * by their timers.
 */
#include "battle_ui/marks/damage_number_ui_controller.h"

#include "battle_ui/unit_looks.h"
#include "foundation/records/game_settings.h"
#include "foundation/saves/prefs_service.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<DamageNumberUIController> registered;

static constexpr double shownSeconds = 1, fadeSeconds = 0.2;
/// Small hits within so many seconds and units of the world are one number.
static constexpr float sumSeconds = 0.65f, sumReach = 22;

void DamageNumber::fields(Fields& f) {
    f("id", id);
    f("point", point);
    f("text", text);
    f("colour", colour);
    f("scale", scale);
    f("isUp", isUp);
}

void DamageNumberUIController::fields(Fields& f) {
    UIController::fields(f);
    f("styles", styles);
}

void DamageNumberUIController::onStart() {
    BattleNews::current().onDamageNumber.subscribe(*this, &DamageNumberUIController::showDamageNumber);
    if (auto* units = ShipInstanceManager::instance())
        units->onEnemyOrPlayerChanged.subscribe(*this, &DamageNumberUIController::watchUnits);
    // The event tells only of later changes, so the units that are there already are picked up
    // here.
    watchUnits();
}

/// Who is watched already is not watched twice.
void DamageNumberUIController::watchUnits() {
    auto* units = ShipInstanceManager::instance();
    if (!units) return;
    for (ShipController* enemy : units->units(Faction::Enemy))
        enemy->onDamageReceived.subscribe(*this, &DamageNumberUIController::onEnemyHit);
    ShipController* flagship = units->playerShip();
    // A ship that is no longer the flagship must not go on reporting its hits as the player's
    // losses. The handle is tested first because the old flagship may not exist any more.
    if (watchedFlagship && watchedFlagship.get() != flagship) watchedFlagship->onDamageReceived.unsubscribe(*this);
    if (flagship) flagship->onDamageReceived.subscribe(*this, &DamageNumberUIController::onFlagshipHit);
    watchedFlagship = flagship;
}

static BattleNews::Hit withType(const ShipDamageResult& hit, DamageTextType normal, DamageTextType secondary) {
    // The order decides when several flags are set: a secondary hit that is also critical stays
    // secondary, and so can still join a running sum. A reduced hit counts as reduced even if it
    // is critical.
    const DamageTextType type = hit.isSecondary ? secondary
                                : hit.isReduced ? DamageTextType::Reduced
                                : hit.isCrit    ? DamageTextType::Critical
                                                : normal;
    return {hit.position, hit.damageValue, hit.minDamage, hit.maxDamage, type};
}

void DamageNumberUIController::onFlagshipHit(const ShipDamageResult& hit) {
    showDamageNumber(withType(hit, DamageTextType::PlayerReceived, DamageTextType::PlayerReceivedSecondary));
}

void DamageNumberUIController::onEnemyHit(const ShipDamageResult& hit) {
    showDamageNumber(withType(hit, DamageTextType::Normal, DamageTextType::Secondary));
}

/// How good a roll was, from 0 to 1; 0 for what lies outside.
static float placeInRange(float damage, float least, float most) {
    // A roll of 15 between 10 and 20 gives 0.5. When both bounds are equal the result is 0, which
    // also avoids a division by zero.
    return least < most && least <= damage && damage <= most ? (damage - least) / (most - least) : 0;
}

static std::string textOf(float damage, DamageTextType type) {
    bool isLoss = type == DamageTextType::PlayerReceived || type == DamageTextType::PlayerReceivedSecondary;
    // Rounding up keeps a small hit from reading as 0: 0.2 becomes "1", and a loss of 12.3 becomes
    // "-13".
    return (isLoss ? "-" : "") + std::to_string(int(std::ceil(damage)));
}

DamageNumber* DamageNumberUIController::runningSum(Vector3 point, DamageTextType type) {
    // Only the two secondary types are summed; every other hit gets its own number.
    if (type != DamageTextType::Secondary && type != DamageTextType::PlayerReceivedSecondary) return nullptr;
    auto found = std::ranges::find_if(model.numbers, [&](const DamageNumber& number) {
        // The age is worked out from the time left: with 0.4 of the 1 second left it is 0.6, still
        // under 0.65. Adding to a sum does not renew its timer, so the window runs from the first
        // hit and steady fire starts a new number again and again.
        double age = shownSeconds - number.end.left(clock());
        return number.type == type && age < sumSeconds && distance(number.point, point) < sumReach;
    });
    return found == model.numbers.end() ? nullptr : &*found;
}

void DamageNumberUIController::showDamageNumber(const BattleNews::Hit& hit) {
    const bool isWanted = PrefsService::gameSettings().gameplay.enableDmgNumbers && styles.contains(hit.type);
    if (hit.damageValue <= 0 || !isWanted || !isUIVisible() || UnitLooks::isFlagshipBlind()) return;
    // Sums are tried before the limit is checked, so a full list still takes up small hits. The
    // place, scale and end of the number stay those of its first hit.
    if (DamageNumber* sum = runningSum(hit.point, hit.type)) {
        sum->value += hit.damageValue;
        // Made from the exact sum, not from rounded parts: two hits of 0.4 show "1", not "2".
        sum->text = textOf(sum->value, hit.type);
        return;
    }
    if (model.numbers.size() >= mostNumbers) {
        // A new hit smaller than all that are shown is dropped. One that equals the smallest
        // replaces it, and among equals the oldest goes, since new numbers are put at the end.
        auto smallest = std::ranges::min_element(model.numbers, {}, &DamageNumber::value);
        if (smallest->value > hit.damageValue) return;
        model.numbers.erase(smallest);
    }
    // The check for a style above ensures that this lookup finds one and does not add an empty
    // one.
    const DamageText& style = styles[hit.type];
    int id = ++lastId;
    // The scale grows with the roll: with a minScale of 1 and a scaleByValue of 0.5, a roll
    // halfway through its range gives 1.25. Hits without a usable range keep minScale.
    model.numbers.push_back(
        {.id = id,
         .point = hit.point,
         .text = textOf(hit.damageValue, hit.type),
         .colour = style.colour,
         .scale = style.minScale + style.scaleByValue * placeInRange(hit.damageValue, hit.minDamage, hit.maxDamage),
         .type = hit.type,
         .value = hit.damageValue,
         .end = {clock(), shownSeconds}});
}

void DamageNumberUIController::onFrame(float) {
    std::erase_if(model.numbers, [&](const DamageNumber& number) { return number.end.isDue(clock()); });
    // A number is up for its first 0.8 seconds and fades in the last 0.2.
    for (DamageNumber& number : model.numbers) number.isUp = number.end.left(clock()) > fadeSeconds;
}
