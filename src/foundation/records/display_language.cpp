/*
 * Turns languages into codes and labels and back, and picks the wording of a text for the player.
 * The way back has no table of its own: it compares the input with what the forward functions give
 * for each language.
 */
#include "foundation/records/display_language.h"

#include <algorithm>
#include <cctype>

#include "engine/data/enum_values.h"

static bool equalIgnoringCase(const std::string& a, const std::string& b) {
    // The parameters are unsigned because tolower is undefined for negative values, which the
    // bytes of a Chinese label can be where char is signed.
    return std::ranges::equal(a, b,
                              [](unsigned char x, unsigned char y) { return std::tolower(x) == std::tolower(y); });
}

std::string DisplayLanguageExtensions::getLanguageCode(DisplayLanguage language) {
    return enumName(enumCodes(language), int64_t(language));
}

std::string DisplayLanguageExtensions::getLabel(DisplayLanguage language) {
    switch (language) {
    case DisplayLanguage::English: return "English";
    case DisplayLanguage::ChineseSimplified: return "简体中文";
    }
    return "";
}

std::optional<DisplayLanguage> DisplayLanguageExtensions::fromLanguageCode(const std::string& code) {
    for (DisplayLanguage language : valuesOf<DisplayLanguage>())
        if (equalIgnoringCase(getLanguageCode(language), code)) return language;
    return {};
}

std::optional<DisplayLanguage> DisplayLanguageExtensions::fromLabel(const std::string& label) {
    for (DisplayLanguage language : valuesOf<DisplayLanguage>())
        if (equalIgnoringCase(getLabel(language), label)) return language;
    return {};
}

std::string LocalizedText::current() const {
    // An entry that is present but empty counts as missing, so a blank Chinese text falls back to
    // the English one.
    for (DisplayLanguage language : {currentLanguage, DisplayLanguage::English})
        if (auto text = find(language); text != end() && !text->second.empty()) return text->second;
    return "";
}
