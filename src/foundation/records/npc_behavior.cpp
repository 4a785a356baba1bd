#include "foundation/records/npc_behavior.h"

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

float NPCBehavior::targetFacingValue() const {
    return targetFacing == TargetFacingType::Front ? 1 : targetFacing == TargetFacingType::Back ? -1 : 0;
}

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

const NPCBehavior& NPCBehaviorProfile::getBehavior(BehaviorType type) {
    using enum TargetFacingType;
    // In the order of BehaviorType.
    static const NPCBehavior profiles[] = {
        profile(0, 999, 1, Side, 0, 0, {999, 999}, {}, 0, false, 1),
        profile(mediumRange, 15, 0.1f, Side, 4, 0, highMobility, lowAccuracy, 1, false, 0.8f),
        profile(longRange, 7.5f, 0.6f, Back, 2, 5, lowMobility, highAccuracy, 2.5f, true, 1),
        profile(longRange, 10, 0.2f, Back, 1, -2, highMobility, highAccuracy, 2, true, 1),
        profile(mediumRange, 5, 0.8f, Front, 3, 0, mediumMobility, highAccuracy, 1, false, 0.4f),
        profile(longRange, 5, 0.5f, Front, 1, 0, highMobility, highAccuracy, 1, true, 0.05f),
        profile(shortRange, 5, 0.25f, Side, 2, -1, highMobility, lowAccuracy, 1.5f, false, 0.05f),
        profile(mediumRange, 10, 0.4f, Side, 4, 0, mediumMobility, mediumAccuracy, 1.1f, false, 0.8f),
        profile(shortRange, 15, 0.1f, Front, 3, -1, highMobility, mediumAccuracy, 0.8f, false, 1),
        profile(shortRange, 10, 0.25f, Side, 7, 0, mediumMobility, lowAccuracy, 0.8f, false, 1),
        profile(longRange, 1, 1, Front, 2, 2, highMobility, highAccuracy, 1.25f, false, 1),
        profile(shortRange, 1, 0.35f, Front, 1, 9, highMobility, lowAccuracy, 0.8f, false, 1),
    };
    return profiles[size_t(type)];
}

std::string NPCBehaviorProfile::getDisplayName(BehaviorType type) {
    // In the order of BehaviorType; players cannot choose those without a name.
    static constexpr const char* keys[] = {"",
                                           "behavior_agile",
                                           "behavior_sniper",
                                           "behavior_fast_sniper",
                                           "behavior_defensive",
                                           "behavior_turtle",
                                           "behavior_support",
                                           "behavior_balanced",
                                           "behavior_skirmisher",
                                           "behavior_brawler",
                                           "",
                                           "behavior_rammer"};
    std::string key = keys[size_t(type)];
    return key.empty() ? "" : DefaultsService::getDefaultString(key);
}
