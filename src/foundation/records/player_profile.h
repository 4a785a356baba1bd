#pragma once

#include "engine/data/date_time.h"
#include "foundation/records/player_stats.h"
#include "foundation/records/reward.h"

/// Fuel for the Outlaws mode. It comes back with time, also while the game is not running.
struct Fuel {
    static constexpr double MAX = 100;
    static constexpr double REGEN_PER_SECOND = 0.1;

    double balance = MAX;
    /// When the balance was last set.
    Timestamp timestamp{DateTime::now()};
    /// By how many seconds the device's clock was ahead of the right time then. The timestamp is in right time.
    double clockAhead = 0;
    void fields(Fields& f) {
        f("balance", balance);
        f("timestamp", timestamp);
        f("clockAhead", clockAhead);
    }
};

struct OutlawsStats {
    /// What the best run has brought.
    struct Best {
        int sectors = 0, missions = 0, completeMissions = 0, shipKills = 0;
        double earnings = 0;
        void fields(Fields& f);
    };
    /// What all runs have brought together.
    struct Lifetime {
        int sectors = 0;
        double repairCosts = 0;
        int missions = 0, completeMissions = 0, shipKills = 0;
        double earnings = 0;
        void fields(Fields& f);
    };
    Best best;
    Lifetime lifetime;
    void fields(Fields& f) {
        f("best", best);
        f("lifetime", lifetime);
    }
};

struct PlayerProfile {
    std::string name;
    /// The ship that the player flies outside of Outlaws runs.
    std::string currentShip;
    OrderedMap<ResourceType, double> currencies;
    /// The currencies of the one-shot run that is under way.
    OrderedMap<ResourceType, double> oneShotCurrencies;
    /// Money for what there is only in the battle under way. No file has it: with the battle, the price is gone, too.
    double spentInBattle = 0;
    Fuel fuel;
    PlayerStats stats;
    OutlawsStats outlaws;

    bool isOneShot() const { return name == "OneShot"; }
    void fields(Fields& f);
};
