/*
 * Holds the table of fighting styles for ships without a player. profileOf() turns a BehaviorType
 * into an NPCBehavior built from a few shared ranges, mobilities and accuracies. getBehavior()
 * computes the whole table once and hands out references into it, while getDisplayName() goes from
 * type to text key to translated name.
 */
#include "foundation/records/npc_behavior.h"

#include <algorithm>

#include "engine/data/enum_values.h"
#include "foundation/defaults_service.h"

void NPCBehavior::fields(Fields& f) {
    f("minTargetRange", minTargetRange);
    f("minFireDelay", minFireDelay);
    f("targetFacing", targetFacing);
    f("targetVariance", targetVariance);
    f("maxOrvikCount", maxOrvikCount);
    f("rangeMultiplier", rangeMultiplier);
    f("canAimbot", canAimbot);
    f("aggression", aggression);
    f("minMoveInterval", minMoveInterval);
    f("maxMoveInterval", maxMoveInterval);
    f("minRotation", minRotation);
    f("rotateMoveRatio", rotateMoveRatio);
}

// Turns the chosen side into the dot product to steer for: Front gives 1, Back gives -1 and Side
// gives 0.
float NPCBehavior::targetFacingValue() const {
    return targetFacing == TargetFacingType::Front ? 1 : targetFacing == TargetFacingType::Back ? -1 : 0;
}

// These presets are shared, so changing one shifts several characters: mediumRange alone sets the
// distance of Agile, Defensive and Balanced.
static constexpr float shortRange = 55, mediumRange = 95, longRange = 165;
static constexpr TargetVariance highAccuracy{0, 10}, mediumAccuracy{-10, 45}, lowAccuracy{-30, 80};
/// Seconds between two moves.
struct Mobility {
    float min, max;
};
static constexpr Mobility lowMobility{2.5f, 5}, mediumMobility{0.5f, 2}, highMobility{0, 0.25f};

static NPCBehavior profile(float range, float minRotation, float rotateMoveRatio, TargetFacingType facing, int volley,
                           float fireDelay, Mobility mobility, TargetVariance accuracy, float rangeMultiplier,
                           bool canAimbot, float aggression) {
    // Designated initialisers must keep the order in which NPCBehavior declares its members, so a
    // member moved there has to move here, too.
    return {.minTargetRange = range,
            .minFireDelay = fireDelay,
            .targetFacing = facing,
            .targetVariance = accuracy,
            .maxOrvikCount = volley,
            .rangeMultiplier = rangeMultiplier,
            .canAimbot = canAimbot,
            .aggression = aggression,
            .minMoveInterval = mobility.min,
            .maxMoveInterval = mobility.max,
            .minRotation = minRotation,
            .rotateMoveRatio = rotateMoveRatio};
}

// The arguments follow the order of profile(), not that of the struct. Sniper, for example, keeps
// a distance of 165, turns on the spot from 7.5 degrees with a ratio of 0.6, shows its back, fires
// volleys of up to 2, waits 5 seconds more, and moves every 2.5 to 5 seconds.
static NPCBehavior profileOf(BehaviorType type) {
    using enum TargetFacingType;
    using enum BehaviorType;
    switch (type) {
    // Leaves the switch for the passive profile below it. There is no default label, so a compiler
    // can warn when a new type has no case.
    case None: break;
    case Agile: return profile(mediumRange, 15, 0.1f, Side, 4, 0, highMobility, lowAccuracy, 1, false, 0.8f);
    case Sniper: return profile(longRange, 7.5f, 0.6f, Back, 2, 5, lowMobility, highAccuracy, 2.5f, true, 1);
    case Fast_Sniper: return profile(longRange, 10, 0.2f, Back, 1, -2, highMobility, highAccuracy, 2, true, 1);
    case Defensive: return profile(mediumRange, 5, 0.8f, Front, 3, 0, mediumMobility, highAccuracy, 1, false, 0.4f);
    case Turtle: return profile(longRange, 5, 0.5f, Front, 1, 0, highMobility, highAccuracy, 1, true, 0.05f);
    case Support: return profile(shortRange, 5, 0.25f, Side, 2, -1, highMobility, lowAccuracy, 1.5f, false, 0.05f);
    case Balanced: return profile(mediumRange, 10, 0.4f, Side, 4, 0, mediumMobility, mediumAccuracy, 1.1f, false, 0.8f);
    case Skirmisher: return profile(shortRange, 15, 0.1f, Front, 3, -1, highMobility, mediumAccuracy, 0.8f, false, 1);
    case Brawler: return profile(shortRange, 10, 0.25f, Side, 7, 0, mediumMobility, lowAccuracy, 0.8f, false, 1);
    case Structure_Light: return profile(longRange, 1, 1, Front, 2, 2, highMobility, highAccuracy, 1.25f, false, 1);
    case Rammer: return profile(shortRange, 1, 0.35f, Front, 1, 9, highMobility, lowAccuracy, 0.8f, false, 1);
    }
    // A ship that stays put: range 0 stops it from moving, no angle reaches 999 degrees, and a
    // volley of 0 fires nothing.
    return profile(0, 999, 1, Side, 0, 0, {999, 999}, {}, 0, false, 1);
}

// The table is built on the first call and never changes afterwards, so the returned reference
// stays valid while the program runs.
const NPCBehavior& NPCBehaviorProfile::getBehavior(BehaviorType type) {
    static const std::vector<NPCBehavior> profiles = [] {
        std::vector<NPCBehavior> all;
        std::ranges::transform(valuesOf<BehaviorType>(), std::back_inserter(all), profileOf);
        return all;
    }();
    // The value of the type is the index. This holds only while BehaviorType counts up from 0
    // without gaps and valuesOf() lists it in that order.
    return profiles[size_t(type)];
}

/// The key of the text that names a behaviour. Players cannot choose those without a name.
static std::string keyOf(BehaviorType type) {
    using enum BehaviorType;
    // A type that breaks out here gets an empty key, which getDisplayName() passes on as an empty
    // name without looking up any text.
    switch (type) {
    case None:
    case Structure_Light: break;
    case Agile: return "behavior_agile";
    case Sniper: return "behavior_sniper";
    case Fast_Sniper: return "behavior_fast_sniper";
    case Defensive: return "behavior_defensive";
    case Turtle: return "behavior_turtle";
    case Support: return "behavior_support";
    case Balanced: return "behavior_balanced";
    case Skirmisher: return "behavior_skirmisher";
    case Brawler: return "behavior_brawler";
    case Rammer: return "behavior_rammer";
    }
    return "";
}

std::string NPCBehaviorProfile::getDisplayName(BehaviorType type) {
    std::string key = keyOf(type);
    return key.empty() ? "" : DefaultsService::getDefaultString(key);
}
