#pragma once

#include "engine/data/value_type.h"

NAMED_ENUM(OutlawsGameMode, Unknown, Tutorial, Normal, Hard, OneShot);

namespace OutlawsGameModeExtensions {
bool isHardMode(OutlawsGameMode mode);
/// What the keys of its texts call it: "oneshot".
std::string keyOf(OutlawsGameMode mode);
/// Its name in the player's language.
std::string getLabel(OutlawsGameMode mode);
}  // namespace OutlawsGameModeExtensions

namespace Outlaws {

NAMED_ENUM(MissionType, None, Freeport, BossFight, Elimination, TimedElimination, ZoneAssault, BaseDefense,
           ConvoyAttack, Fetch, Assassination);
/// What else waits at a node of the map.
NAMED_ENUM(Modifier, Freeport, SOS, Intel, HighRisk, Hazard, Merchant, ArmedTransport, Mercenary);
NAMED_ENUM(HazardType, None, SolarFlare, ToxicSpill, FastAsteroids, EMStorm, Minefield, GasNebula);

}  // namespace Outlaws
