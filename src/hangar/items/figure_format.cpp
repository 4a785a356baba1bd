/*
 * Turns raw values into what players read: scaled by the factor, capped at `most`, rounded, and
 * joined with a unit. `shown` and `text` must round alike, because item cards work out a
 * difference from the one and print it beside the other.
 */
#include "hangar/items/figure_format.h"

#include <algorithm>

#include "engine/math/vector.h"
#include "foundation/defaults_service.h"
#include "foundation/helpers/string_extensions.h"

float FigureFormat::shown(float value) const {
    // The cap and the limit for decimals apply after scaling. With a limit of 10, 12.3 becomes 12,
    // while 8.46 goes through 84.6 and 85 to 8.5.
    float number = std::min(value * factor, most);
    return number > decimalsUpTo ? float(rounded(number)) : float(rounded(double(number) * 10)) / 10;
}

std::string FigureFormat::text(float value) const {
    float number = std::min(value * factor, most);
    const std::string digits =
        number > decimalsUpTo ? std::to_string(rounded(number)) : FloatExtensions::prettyFormat(number);
    return DefaultsService::isDefaultString(unit) ? DefaultsService::getDefaultString(unit, {digits}) : digits + unit;
}

const FigureFormat& formatOf(ShipStat stat) {
    // Static, as the function returns references to them. `share` has a limit of 0 and shows 0.256
    // as 26%; `collision` has none and keeps the decimal, 25.6%.
    static constexpr FigureFormat share{100, "%", 0}, plain{1, "", 10};
    static constexpr FigureFormat power{1, "hangar_info_figure_ap_regen"}, repair{100, "%/s"}, collision{100, "%"},
        turning{57.29578f, "hangar_info_figure_turn_rate"}, acceleration{50, "m/s²"}, speed{200, "m/s"};
    switch (stat) {
    case ShipStat::ApRegen: return power;
    case ShipStat::SubsystemsRepair: return repair;
    case ShipStat::SubsystemsBoost:
    case ShipStat::SubsystemsHp:
    case ShipStat::ArmorDmgResist: return share;
    case ShipStat::RotateSpeed: return turning;
    case ShipStat::CollisionDmgResist: return collision;
    case ShipStat::ForwardAccel: return acceleration;
    case ShipStat::MaxForwardSpeed: return speed;
    default: return plain;
    }
}
