#pragma once

#include "engine/data/fields.h"
#include "foundation/records/target_variance.h"

/// The side that a ship turns to what it is after.
NAMED_ENUM(TargetFacingType, Front, Back, Side);

/// How a ship without a player fights.
struct NPCBehavior {
    /// Distance that it keeps from its target. With 0 it does not move.
    float minTargetRange = 0;
    /// Seconds that it waits after reloading; below 0 it reloads faster.
    float minFireDelay = 0;
    TargetFacingType targetFacing = TargetFacingType::Front;
    /// How far from its target it aims.
    TargetVariance targetVariance;
    /// The most missiles that it fires in one volley. How many it fires is drawn each time.
    int maxOrvikCount = 0;
    float rangeMultiplier = 1;
    /// It can aim at where its target will be, as long as the player shows it the way: see TargetPredictionController.
    bool canAimbot = false;
    /// How likely it attacks, and not defends.
    float aggression = 0;
    /// Seconds between two moves.
    float minMoveInterval = 0, maxMoveInterval = 0;
    /// Degrees; it does not turn on the spot for less.
    float minRotation = 0;
    /// How likely it turns on the spot instead of moving.
    float rotateMoveRatio = 0;

    /// Between its nose and the direction of its target, as a dot product: 1 ahead, -1 astern, 0 abeam.
    float targetFacingValue() const;
    void fields(Fields& f);
};

NAMED_ENUM(BehaviorType, None, Agile, Sniper, Fast_Sniper, Defensive, Turtle, Support, Balanced, Skirmisher, Brawler,
           Structure_Light, Rammer);

/// The characters that ships come with.
class NPCBehaviorProfile {
public:
    static const NPCBehavior& getBehavior(BehaviorType type);
    /// For menus, in the player's language; empty for those that players cannot choose.
    static std::string getDisplayName(BehaviorType type);
};
