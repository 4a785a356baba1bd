#pragma once

#include <cstdint>
#include <functional>
#include <string>

/// What something costs the player. What he sells has a price below 0.
struct Price {
    int64_t credits = 0, upgradeKits = 0;
    Price& operator+=(const Price& other);

    bool isAffordable() const;
    /// What the player has too little of: "¥12,000 + 2x Upgrade kits".
    std::string missing() const;
};

/// Takes the price and makes the change that it is paid for, both in one write: whatever happens meanwhile, the player
/// never pays for nothing and never gets anything for nothing. False, and nothing changes, when he has too little.
bool spend(const Price& price, const std::function<void()>& change);
