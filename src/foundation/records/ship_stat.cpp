/*
 * Sets the growth per upgrade level: 0.01 to 0.025 for movement, 0.075 for the rest.
 */
#include "foundation/records/ship_stat.h"

float StatChange::SingleUpgrade::getChangePercent(ShipStat stat) {
    switch (stat) {
    case ShipStat::ForwardAccel: return 0.02f;
    case ShipStat::MaxForwardSpeed: return 0.025f;
    case ShipStat::RotateSpeed: return 0.01f;
    default: return 0.075f;
    }
}
