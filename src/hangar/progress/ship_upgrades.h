#pragma once

#include <functional>

#include "engine/data/ordered_map.h"
#include "foundation/records/ship.h"
#include "foundation/saves/purchase.h"

class ShipEditingSession;

/// Levels of a ship's statistics.
using StatLevels = OrderedMap<ShipStat, int>;

/// What upgrades cost the ship that has them already. All upgrades of a statistic that has come to level 7 or beyond
/// cost as much as an overclocked one, those before it, too.
Price calculateUpgradeCosts(const Ship& ship, const StatLevels& changes);
/// What the player has paid for all the levels that its statistics have.
Price spentOnUpgrades(const Ship& ship);

/// How the player makes his ship better. He chooses upgrades of its statistics, sees what they would bring, and pays
/// for all of them together. Each raises the ship's level by one. A ship at its top level needs a retrofit first, and a
/// statistic at its limit needs an overclock.
///
/// What is done answers with the key of the text that says why not, or with nothing.
class ShipUpgrades {
public:
    explicit ShipUpgrades(ShipEditingSession& session) : session(session) {}

    /// The saved ship, as if all chosen upgrades were paid.
    Ship planned() const;
    int chosen(ShipStat stat) const { return choices.contains(stat) ? choices.at(stat) : 0; }
    bool anyChosen() const;
    Price costs() const { return calculateUpgradeCosts(planned(), choices); }

    bool canIncrease(ShipStat stat) const;
    std::string increase(ShipStat stat);
    void decrease(ShipStat stat);
    void forget() { choices.clear(); }
    std::string apply();

    /// Whether the first level past the limit can be had. It does not count for the ship's own level.
    bool canOverclock(ShipStat stat) const;
    std::string overclock(ShipStat stat);
    /// Whether the ship is at its top level, and no upgrades are chosen.
    bool canRetrofit() const;
    std::string retrofit();

private:
    /// Makes the ship better. What her hull gains she has at once, also in the middle of a run.
    void improve(const std::function<void(Ship&)>& edit);

    ShipEditingSession& session;
    StatLevels choices;
};
