#pragma once

#include <string>
#include <vector>

#include "engine/data/fields.h"

struct Ship;

/// What the player reads about a ship: a name and a value, and perhaps a text that explains it.
struct ShipFigure {
    std::string name, value, icon, explanation = {};
    void fields(Fields& f) {
        f("name", name);
        f("value", value);
        f("icon", icon);
        f("explanation", explanation);
    }
};

/// What the plates of a ship hold on each side.
struct ShipDetailArmorViewHolder {
    std::string front, back, left, right;
    void fields(Fields& f) {
        f("front", front);
        f("back", back);
        f("left", left);
        f("right", right);
    }
};

/// The figures are those with the ship's upgrades.
namespace ShipDetails {

std::vector<ShipFigure> overview(const Ship& ship);
ShipDetailArmorViewHolder armorSides(const Ship& ship);
/// What else there is to say of the armour.
std::vector<ShipFigure> armor(const Ship& ship);
std::vector<ShipFigure> subsystems(const Ship& ship);

}  // namespace ShipDetails
