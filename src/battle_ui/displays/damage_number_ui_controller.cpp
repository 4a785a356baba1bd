/*
 * Keeps the list of damage numbers that float over the battle. showDamageNumber() either adds a
 * small hit to a recent number nearby, found by runningSum(), or appends a new one styled by its
 * type. onFrame() removes those whose time is up and lets the others fade shortly before. Both go
 * by game time, so the numbers last longer when the game runs slowly.
 */
#include "battle_ui/displays/damage_number_ui_controller.h"

#include "battle_ui/displays/unit_looks.h"
#include "foundation/records/game_settings.h"
#include "foundation/saves/prefs_service.h"

static const RegisterComponent<DamageNumberUIController> registered;

static constexpr double shownSeconds = 1, fadeSeconds = 0.2;
/// Hits often land on the same spot: their numbers take these places in turn, in units of the interface.
static const Vector2 places[]{{0, -16}, {-26, 0}, {26, 0}, {0, 16}, {-30, -18}, {30, 18}, {30, -18}, {-30, 18}};
/// Small hits within so many seconds and units of the world are one number.
static constexpr float sumSeconds = 0.65f, sumReach = 22;

void DamageNumber::fields(Fields& f) {
    f("id", id);
    f("point", point);
    f("aside", aside);
    f("text", text);
    f("colour", colour);
    f("scale", scale);
    f("isUp", isUp);
}

void DamageNumberUIController::fields(Fields& f) {
    UIController::fields(f);
    f("styles", styles);
}

/// How good a roll was, from 0 to 1; 0 for what lies outside.
static float placeInRange(float damage, float least, float most) {
    // A roll of 15 between 10 and 20 gives 0.5, which adds half of scaleByValue to the size. When
    // least equals most the answer is 0, which also avoids a division by zero.
    return least < most && least <= damage && damage <= most ? (damage - least) / (most - least) : 0;
}

static std::string textOf(float damage, DamageTextType type) {
    bool isLoss = type == DamageTextType::PlayerReceived || type == DamageTextType::PlayerReceivedSecondary;
    // Rounded up, so that a hit of 0.2 reads 1 and not 0.
    return (isLoss ? "-" : "") + std::to_string(int(std::ceil(damage)));
}

DamageNumber* DamageNumberUIController::runningSum(Vector3 point, DamageTextType type) {
    if (type != DamageTextType::Secondary && type != DamageTextType::PlayerReceivedSecondary) return nullptr;
    auto found = std::ranges::find_if(model.numbers, [&](const DamageNumber& number) {
        // The age is worked out from the end: a number made at second 10 ends at 11, so at 10.5 it
        // is 1 - 0.5 = 0.5 seconds old and still takes hits. Adding to it does not move its end,
        // so a steady stream of hits starts a new number every 0.65 seconds.
        double age = shownSeconds - (number.until - clock().gameSeconds);
        return number.type == type && age < sumSeconds && distance(number.point, point) < sumReach;
    });
    return found == model.numbers.end() ? nullptr : &*found;
}

void DamageNumberUIController::showDamageNumber(Vector3 point, float damageValue, float minDamage, float maxDamage,
                                                DamageTextType type) {
    if (damageValue <= 0 || !PrefsService::gameSettings().gameplay.enableDmgNumbers || !styles.contains(type)) return;
    if (!isUIVisible() || UnitLooks::isFlagshipBlind()) return;
    if (DamageNumber* sum = runningSum(point, type)) {
        sum->value += damageValue;
        sum->text = textOf(sum->value, type);
        return;
    }
    if (model.numbers.size() >= mostNumbers) {
        // When the list is full the smallest number makes way, unless the new hit is smaller
        // still; then the new one is not shown. Of equals, the newer wins.
        auto smallest = std::ranges::min_element(model.numbers, {}, &DamageNumber::value);
        if (smallest->value > damageValue) return;
        model.numbers.erase(smallest);
    }
    const DamageText& style = styles[type];
    // The id also picks the place: number 1 stands at {-26, 0}, and number 9 is the next to stand
    // there.
    int id = ++lastId;
    model.numbers.push_back(
        {.id = id,
         .point = point,
         .aside = places[size_t(id) % std::size(places)],
         .text = textOf(damageValue, type),
         .colour = style.colour,
         .scale = style.minScale + style.scaleByValue * placeInRange(damageValue, minDamage, maxDamage),
         .type = type,
         .value = damageValue,
         .until = clock().gameSeconds + shownSeconds});
}

void DamageNumberUIController::onFrame(float) {
    double now = clock().gameSeconds;
    std::erase_if(model.numbers, [&](const DamageNumber& number) { return now >= number.until; });
    for (DamageNumber& number : model.numbers) number.isUp = now < number.until - fadeSeconds;
}
