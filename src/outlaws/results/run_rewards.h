#pragma once

#include <vector>

#include "foundation/records/outlaws_session.h"
#include "foundation/records/reward.h"
#include "foundation/saves/purchase.h"

/// What a finished run brings home. A one-shot run was played with things of its own; all that they are worth is paid
/// out, but for what the player wants to keep.
namespace RunRewards {

/// What the upgrades of a one-shot run have cost, those of its ship and of its missiles.
Price worthOfUpgrades(const Outlaws::Session& run);

/// Pays into the lasting saves and ends the saved run, with all that belonged to it, in one write: however the game
/// ends, nothing is lost and nothing is paid twice. Without a run it does nothing.
void bringHome(const std::vector<Reward>& rewards);

}  // namespace RunRewards
