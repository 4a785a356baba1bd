#pragma once

/// What upgrades of a ship's statistic cost.
struct StatUpgradeCost {
    /// The first level past a statistic's limit: the overclock itself.
    static constexpr int overclockedFrom = 7;

    int credits = 0, upgradeKits = 0;

    /// Of all levels above the first, up to the second. Each cost what it did when it was the next one.
    static StatUpgradeCost ofLevels(int from, int to);
};
