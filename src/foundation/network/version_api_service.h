#pragma once

#include <compare>
#include <optional>

#include "foundation/network/networking_service.h"

/// Two to four whole numbers, "1.2.0". 1.2 is lower than 1.2.0.
class Version {
public:
    /// None for any other text, "v1.2" for example.
    static std::optional<Version> read(const std::string& text);
    auto operator<=>(const Version&) const = default;

private:
    std::vector<int> parts;
};

/// Asks where the game's source is kept which versions there are. The address stands in the service keys; without one
/// nobody is asked.
class VersionApiService {
public:
    static bool isOn();
    /// The newest one. None, and no error, when there is no version among the tags.
    using OnComplete = std::function<void(std::optional<Version> newest, const std::string& error)>;
    static Routine getLatestVersion(Owner& owner, OnComplete onComplete);
};
