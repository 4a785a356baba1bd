/*
 * Turns a ship's values into the names, texts and icons that the hangar screens show. The
 * functions keep no state and read only the ship they are given, so a planned ship works as well
 * as the real one. Most stats go through figure(), which takes the name from the enum and the
 * number format from formatOf().
 */
#include "hangar/screens/ship_details.h"

#include "engine/math/vector.h"
#include "foundation/records/ship.h"
#include "foundation/records/subsystem_names.h"
#include "hangar/items/figure_format.h"
#include "ships/hull/ship_subsystems_controller.h"

static ShipFigure figure(const Ship& ship, ShipStat stat, const char* icon) {
    return {enumName(enumCodes(stat), int64_t(stat)), formatOf(stat).text(ship.getStat(stat)), icon};
}

/// Slots, and how much they take together.
static std::string slots(int count, int capacity) {
    // Three slots with a capacity of 12 read "3 (12)".
    return std::to_string(count) + " (" + std::to_string(capacity) + ")";
}

std::vector<ShipFigure> ShipDetails::overview(const Ship& ship) {
    return {{"hangar_info_title_hp", std::to_string(rounded(ship.getMaxHp())), "hull"},
            {"hangar_info_title_ap", std::to_string(rounded(ship.getMaxAp())), "energy"},
            figure(ship, ShipStat::ApRegen, "reload"),
            figure(ship, ShipStat::MaxForwardSpeed, "speed"),
            figure(ship, ShipStat::RotateSpeed, "restart"),
            {"hangar_tab_ammo", slots(ship.ammoSlots, ship.getMaxAmmoCapacity()), "ammunition"},
            {"hangar_tab_turrets", slots(ship.turretSlots, ship.getMaxTurretCapacity()), "turret"}};
}

ShipDetailArmorViewHolder ShipDetails::armorSides(const Ship& ship) {
    // All four sides share this path, and the results must follow the member order front, back,
    // left, right.
    auto textOf = [&](ShipStat side) { return formatOf(side).text(ship.getStat(side)); };
    return {textOf(ShipStat::ArmorHpForward), textOf(ShipStat::ArmorHpBack), textOf(ShipStat::ArmorHpLeft),
            textOf(ShipStat::ArmorHpRight)};
}

std::vector<ShipFigure> ShipDetails::armor(const Ship& ship) {
    return {figure(ship, ShipStat::ArmorDmgResist, "armour")};
}

std::vector<ShipFigure> ShipDetails::subsystems(const Ship& ship) {
    std::vector<ShipFigure> figures;
    OrderedMap<SubsystemType, int> strengths = ship.subsystemsMaxHp();
    // The order of the rows comes from allSubsystems, not from the map of strengths.
    for (SubsystemType type : allSubsystems) {
        const std::string title = SubsystemNames::title(type);
        // The title serves both as name and as icon key. These rows also carry an explanation,
        // unlike the ones added below.
        figures.push_back({title, std::to_string(strengths[type]), title, SubsystemNames::description(type)});
    }
    ShipFigure boost = figure(ship, ShipStat::SubsystemsBoost, "boost"),
               repair = figure(ship, ShipStat::SubsystemsRepair, "repair");
    // The plus marks the value as an addition, so 10 would read "+10".
    boost.value = "+" + boost.value;
    figures.push_back(boost);
    figures.push_back(repair);
    // Not a stat of its own but the repair value times the focus multiplier, hence shown in the
    // format of the repair stat.
    float focused = ship.getSubsystemsRepair() * ShipSubsystemsController::repairFocusMultiplier;
    figures.push_back({"hangar_title_repair_focus", formatOf(ShipStat::SubsystemsRepair).text(focused), "crew"});
    return figures;
}
