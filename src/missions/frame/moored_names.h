#pragma once

#include <string>
#include <vector>

/// The Moored call their ships after things in a house. No name comes twice before all have had their turn.
class MooredNames {
public:
    /// `list` is the key of the names, with commas between them.
    explicit MooredNames(std::string list) : list(std::move(list)) {}
    std::string next();

private:
    std::string list;
    std::vector<std::string> left;
};
