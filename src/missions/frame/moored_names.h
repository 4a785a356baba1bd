#pragma once

#include <string>
#include <vector>

/// The Moored call their ships after things in a house. When all names have had their turn, the next ships have
/// numbers, too: nobody who was sunk comes back.
class MooredNames {
public:
    /// `list` is the key of the names, with commas between them.
    explicit MooredNames(std::string list) : list(std::move(list)) {}
    std::string next();

private:
    std::string list;
    std::vector<std::string> left;
    /// How often all of them have been given.
    int rounds = 0;
};
