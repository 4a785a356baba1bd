/*
 * Names the stages of a battle, and how it can end.
 */
#pragma once

#include "engine/data/value_type.h"

/* The order counts: BattleTrackingService compares with >=, so time also runs in WillEnd and
   DidEnd. */
NAMED_ENUM(BattleState, Unknown, Idle, WillPrepare, DidPrepare, WillStart, DidStart, WillEnd, DidEnd);
NAMED_ENUM(BattleEndReason, PlayerDestroyed, AllEnemiesDestroyed, PlayerEscaped, PlayerEscapedVictory,
           PlayerEscapedDefeat, PlayerObjectiveSuccess, PlayerObjectiveFail, Unknown);
NAMED_ENUM(BattleEndResult, Unknown, Victory, Defeat, Retreat);
