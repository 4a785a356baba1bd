/*
 * Picks the colours for a side or a unit. Lights know only two cases, Enemy and everybody else,
 * while signs differ by faction and, among friends, by whether the player owns the unit. Disguise
 * changes signs and highlights, but not lights.
 */
#include "ships/side_colours.h"

#include "engine/drawing/model_renderer.h"
#include "foundation/constants.h"
#include "ships/ship_controller.h"

Vector3 SideColours::light(Faction side) {
    return side == Faction::Enemy ? Vector3{1.6f, 0.42f, 0.22f} : Vector3{0.42f, 0.85f, 1.5f};
}
Vector3 SideColours::light(const ShipController& unit) { return light(unit.faction()); }

Colour SideColours::sign(Faction side, bool isNPC) {
    using Hex = Constants::Color::Hex;
    switch (side) {
    case Faction::Enemy: return Colour(Hex::HostileRed);
    case Faction::Friendly: return Colour(isNPC ? Hex::AllyGreen : Hex::FriendlyBlue);
    case Faction::Neutral: return Colour(Hex::Neutral);
    case Faction::Unknown: break;
    }
    return Colour(Hex::UnknownPurple);
}
Colour SideColours::sign(const ShipController& unit) {
    // A disguised unit bears a friend's sign whatever its faction: AllyGreen, unless the player
    // owns it.
    return sign(unit.isDisguised() ? Faction::Friendly : unit.faction(), !unit.isPlayerOwned());
}

void SideColours::highlight(const ShipController& unit) {
    // A disguised enemy fails the first test and, unless it is Neutral, gets the last colour, as
    // friends do.
    if (auto* hull = unit.get<ModelRenderer>())
        hull->highlight = Colour(unit.isEnemyNPC() && !unit.isDisguised() ? "FF5A30"
                                 : unit.faction() == Faction::Neutral     ? "909090 0.6"
                                                                          : "74C4FF 0.5");
}
