#pragma once

#include <string>
#include <vector>

#include "engine/data/fields.h"

struct Ability;
struct Projectile;
struct Turret;

/// How a value compares with another one; the theme has a colour for each.
NAMED_ENUM(Change, Same, Better, Worse);

/// One value of an item, and how it differs from that of the item it is compared with.
struct ItemFigure {
    /// Its name and the value, ready to be shown.
    std::string name, value, difference;
    Change change = Change::Same;
    /// The value as a part of the best that there is.
    float part = 0;
    /// The value of the item it is compared with, as a part of the best that there is; -1 without one.
    float partBefore = 0;

    void fields(Fields& f);
};

/// All that players compare of an item, in the order in which they do. `before` may be null.
std::vector<ItemFigure> figuresOf(const Turret& turret, const Turret* before = nullptr);
std::vector<ItemFigure> figuresOf(const Projectile& missile, const Projectile* before = nullptr);
std::vector<ItemFigure> figuresOf(const Ability& module, const Ability* before = nullptr);
/// What it takes of the ship's capacity; a missile takes that for each round.
ItemFigure roomOf(const Turret& turret, const Turret* before = nullptr);
ItemFigure roomOf(const Projectile& missile, const Projectile* before = nullptr);
