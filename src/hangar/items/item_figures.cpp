/*
 * Works out the figures on an item's card and how they compare with another item. A table for each
 * type of item says how to read, format and judge each value; `figures` walks through it in order
 * and `figure` makes one entry. The bars are measured against the best value in the catalogue,
 * which `longest` finds among the items of `bestOf`. Capacity goes through `figure` as well, with
 * an entry of its own outside the tables.
 */
#include "hangar/items/item_figures.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "foundation/defaults_service.h"
#include "foundation/measures.h"
#include "foundation/records/ability.h"
#include "foundation/records/projectile.h"
#include "foundation/records/turret.h"
#include "hangar/items/figure_format.h"

void ItemFigure::fields(Fields& f) {
    f("name", name);
    f("value", value);
    f("difference", difference);
    f("change", change);
    f("part", part);
    f("partBefore", partBefore);
}

// The functions are plain pointers, to which lambdas without captures convert, so whole tables can
// be `constexpr`.
template <class Item> struct FigureKind {
    const char* name;
    float (*value)(const Item& item);
    FigureFormat format = {};
    // Turns the judgement round: a reload that falls from 10 to 8 seconds is better.
    bool isLessBetter = false;
    /// Whether an item has this figure at all.
    bool (*applies)(const Item& item) = [](const Item&) { return true; };
};

static constexpr FigureFormat percent{100, "%"}, seconds{1, "s"};

// The mean of the lowest and highest damage: 10 and 20 give 15. The choice of fields is made when
// compiling, so a weapon without `shipMinDamage` needs only the general pair.
template <class Weapon> static float hullDamage(const Weapon& w) {
    if constexpr (requires { w.shipMinDamage; }) return (w.shipMinDamage + w.shipMaxDamage) / 2;
    else return (w.minDamage + w.maxDamage) / 2;
}

// Accuracy is capped, so a value of 1 reads 99%. A reload time of 0 gives a fire rate of 0 instead
// of a division by zero; 0.5 gives 2, shown as 1200.
static constexpr FigureKind<Turret> turretFigures[] = {
    {"item_title_hull_dmg", hullDamage<Turret>},
    {"item_title_crit_dmg", [](auto& t) { return hullDamage(t) * t.critMultiplier; }},
    {"item_title_crit_chance", [](auto& t) { return t.critChance; }, percent},
    {"item_title_armor_dmg", [](auto& t) { return t.armorDamage; }},
    {"item_title_penetration", [](auto& t) { return t.armorPenetration; }, percent},
    {"item_title_projectile_dmg", [](auto& t) { return t.projectileDamage; }},
    {"item_title_range", [](auto& t) { return t.range; }, {Measures::metresPerUnit, "m", 0}},
    {"item_title_accuracy", [](auto& t) { return t.accuracy; }, {100, "%", 100, 99}},
    {"item_title_fire_rate", [](auto& t) { return t.reloadTime > 0 ? 1 / t.reloadTime : 0; }, {600, "RPM", 0}}};

/// A mine hurts the hull alone. What the missile does that becomes one hardly counts.
static bool strikes(const Projectile& missile) { return !missile.prefabName.ends_with("missile_mine"); }

// The order here is the order on the card. Where `strikes` is given, the empty format and `false`
// only hold the places of the defaults before it.
static constexpr FigureKind<Projectile> missileFigures[] = {
    {"item_title_hull_dmg", hullDamage<Projectile>},
    {"item_title_crit_dmg", [](auto& p) { return hullDamage(p) * p.critMultiplier; }},
    {"item_title_crit_chance", [](auto& p) { return p.critChance; }, percent},
    {"item_title_armor_dmg", [](auto& p) { return p.armorDamage; }, {}, false, strikes},
    {"item_title_subsystem_dmg",
     [](auto& p) { return (p.minSubsystemDamage + p.maxSubsystemDamage) / 2; },
     {},
     false,
     strikes},
    {"item_title_explosion_radius", [](auto& p) { return p.explosionRadius; }, {30, "m", 0}},
    {"item_title_magazine", [](auto& p) { return float(p.maxMagazineSize()); }},
    {"item_title_reload", [](auto& p) { return p.reloadTime; }, seconds, true},
    {"item_title_speed", [](auto& p) { return p.maxSpeed; }, {5, "m/s", 0}}};

static constexpr FigureKind<Ability> moduleFigures[] = {
    {"item_title_ap_cost", [](auto& a) { return a.apCost; }, {1, "item_figure_ap"}, true},
    {"item_title_duration", [](auto& a) { return a.duration; }, seconds},
    {"item_title_cooldown", [](auto& a) { return a.cdDuration; }, seconds, true}};

/// All turrets of the catalogue at their highest levels: they have the longest bars.
static std::vector<Turret> bestOf(const Turret*) {
    // The unnamed pointer is never read. It only picks the overload, which the return type alone
    // could not do.
    std::vector<Turret> all = DefaultsService::defaultTurrets();
    for (Turret& turret : all) turret = Turret::getAtLevel(turret.upgrade.maxLevel, turret);
    return all;
}
static std::vector<Projectile> bestOf(const Projectile*) {
    std::vector<Projectile> all = DefaultsService::defaultProjectiles();
    for (Projectile& missile : all) missile = Projectile::getAtLevel(missile.upgrade.maxLevel, missile);
    return all;
}
// Modules are taken from the catalogue as they are, without raising a level.
static std::vector<Ability> bestOf(const Ability*) { return DefaultsService::defaultAbilities(); }

template <class Item> static float longest(const FigureKind<Item>& kind) {
    // Built once for each type of item and kept, so that not every figure raises the whole
    // catalogue again. Changes to the defaults after the first call are not seen.
    static const std::vector<Item> best = bestOf(static_cast<const Item*>(nullptr));
    // Starts at 0, so a kind with only negative values yields 0. `figure` tests for that before it
    // divides.
    float most = 0;
    for (const Item& item : best) most = std::max(most, kind.value(item));
    return most;
}

template <class Item> static ItemFigure figure(const FigureKind<Item>& kind, const Item& item, const Item* before) {
    float value = kind.value(item), most = longest(kind);
    ItemFigure figure{
        .name = kind.name, .value = kind.format.text(value), .part = most > 0 ? value / most : 0, .partBefore = -1};
    // An earlier item that lacks this figure counts as none: the armour damage of a missile is not
    // compared with a mine's. `partBefore` stays at -1.
    if (!before || !kind.applies(*before)) return figure;
    // Subtracts the rounded numbers, so that the difference agrees with what is on the screen:
    // 8.46 and 8.32 read 8.5 and 8.3, and the difference is 0.2, not 0.1.
    float old = kind.value(*before), more = kind.format.shown(value) - kind.format.shown(old);
    figure.partBefore = most > 0 ? old / most : 0;
    // Values that read the same count as the same, even if they differ behind the rounding.
    if (figure.value == kind.format.text(old)) return figure;
    // Keeps only the limit for decimals. The difference is already scaled, and the factor would
    // count twice: 5 percent more would read 500.
    FigureFormat plain{.decimalsUpTo = kind.format.decimalsUpTo};
    figure.difference = (more > 0 ? "+" : "−") + plain.text(std::abs(more));
    const bool isLessBetter = kind.isLessBetter || (value < 0 && old < 0);  // what mends says so with a minus
    // Better when the value rises and more is good, or falls and less is good. Damage from 15 to
    // 20 is better, and so is -10 to -15, as both are negative.
    figure.change = (more > 0) != isLessBetter ? Change::Better : Change::Worse;
    return figure;
}

template <class Item>
static std::vector<ItemFigure> figures(std::span<const FigureKind<Item>> kinds, const Item& item, const Item* before) {
    std::vector<ItemFigure> all;
    for (const FigureKind<Item>& kind : kinds)
        if (kind.applies(item)) all.push_back(figure(kind, item, before));
    return all;
}

// The type is spelled out because a span cannot be deduced from an array.
std::vector<ItemFigure> figuresOf(const Turret& turret, const Turret* before) {
    return figures<Turret>(turretFigures, turret, before);
}
std::vector<ItemFigure> figuresOf(const Projectile& missile, const Projectile* before) {
    return figures<Projectile>(missileFigures, missile, before);
}
std::vector<ItemFigure> figuresOf(const Ability& module, const Ability* before) {
    return figures<Ability>(moduleFigures, module, before);
}

static constexpr const char* roomName = "item_title_load";

ItemFigure roomOf(const Turret& turret, const Turret* before) {
    // `true` makes a lower load the better one. The bar is measured against the highest load among
    // the catalogue's turrets at their top levels.
    return figure<Turret>({roomName, [](auto& t) { return float(t.display.powerCost); }, {}, true}, turret, before);
}
ItemFigure roomOf(const Projectile& missile, const Projectile* before) {
    return figure<Projectile>({roomName, [](auto& p) { return float(p.display.cost); }, {}, true}, missile, before);
}
