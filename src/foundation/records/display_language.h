#pragma once

#include <optional>
#include <string>

#include "engine/data/value_type.h"

/// The languages of the game. Data and file names call them by their codes.
NAMED_ENUM(DisplayLanguage, English, ChineseSimplified);
inline const char* enumCodes(DisplayLanguage) { return "en, zh_cn"; }

/// The one that the player reads. The saved settings keep it up to date.
inline DisplayLanguage currentLanguage = DisplayLanguage::English;

namespace DisplayLanguageExtensions {
std::string getLanguageCode(DisplayLanguage language);
/// As its speakers call it.
std::string getLabel(DisplayLanguage language);
/// Both ignore the case of English letters.
std::optional<DisplayLanguage> fromLanguageCode(const std::string& code);
std::optional<DisplayLanguage> fromLabel(const std::string& label);
}  // namespace DisplayLanguageExtensions

/// A text in each language, as items, ships and missions carry it.
struct LocalizedText : OrderedMap<DisplayLanguage, std::string> {
    using OrderedMap::OrderedMap;
    /// In the player's language, else in English; empty when it has neither.
    std::string current() const;
    void setCurrent(const std::string& text) { (*this)[currentLanguage] = text; }
};
