#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

/// What the whole game does with texts.
namespace StringExtensions {

/// An amount to the whole unit, with its thousands apart: "¥1,234".
std::string formatAsCurrency(double amount, const std::string& currencySymbol = "¥");
/// What so many upgrade kits are called: "Upgrade kit", "Upgrade kits".
std::string upgradeKitsFor(int64_t amount);
/// Fills in what stands for something else: {"Name", "Orca"} takes the place of every {$Name}.
std::string fillIn(std::string text, const std::vector<std::pair<std::string, std::string>>& values);
/// The text without any of these parts, wherever they stand.
std::string remove(std::string text, const std::vector<std::string>& parts);
/// The order of names in a list, as the player's system has it.
bool isBefore(const std::string& a, const std::string& b);
/// Turns "&lt;" and the other four names of XML back into characters.
std::string escapeXml(std::string text);

}  // namespace StringExtensions

namespace FloatExtensions {

/// A number as short as a statistic can be: "5", "2.3", "1,250.5".
std::string prettyFormat(float value);

}  // namespace FloatExtensions
