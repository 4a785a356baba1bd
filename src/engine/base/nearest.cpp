/*
 * Finds the most similar name by edit distance, ignoring case, and words it as the end of a
 * message.
 */
#include "engine/base/nearest.h"

#include <algorithm>
#include <cctype>
#include <numeric>

/// How many letters have to be changed, added or left out to get from one name to the other.
static size_t difference(const std::string& a, const std::string& b) {
    std::vector<size_t> row(b.size() + 1);
    std::iota(row.begin(), row.end(), 0);
    for (char letter : a) {
        // row[i] holds the distance from the letters read so far to the first i of b; diagonal
        // keeps the value of the previous row that was overwritten.
        size_t diagonal = row[0]++;
        for (size_t i = 0; i < b.size(); ++i) {
            size_t changed = diagonal + (std::tolower(letter) != std::tolower(b[i]));
            diagonal = row[i + 1];
            row[i + 1] = std::min({changed, row[i] + 1, row[i + 1] + 1});
        }
    }
    return row.back();
}

std::string nearest(const std::string& wrong, const std::vector<std::string>& names) {
    auto beginning = [&](const std::string& name) { return std::ranges::mismatch(wrong, name).in1 - wrong.begin(); };
    // Among equal distances the longer common beginning wins, hence the minus.
    auto rank = [&](const std::string& name) { return std::pair(difference(wrong, name), -beginning(name)); };
    auto best = std::ranges::min_element(names, {}, rank);
    // 'color' may differ by min(3, 5 / 2) = 2, so 'colour' at distance 1 is near.
    bool isNear = best != names.end() && difference(wrong, *best) <= std::min<size_t>(3, wrong.size() / 2);
    return isNear ? ", but there is '" + *best + "'" : "";
}
