#include "foundation/records/display_language.h"

#include <algorithm>
#include <cctype>

#include "engine/data/fields.h"

static constexpr DisplayLanguage all[] = {DisplayLanguage::English, DisplayLanguage::ChineseSimplified};

static bool equalIgnoringCase(const std::string& a, const std::string& b) {
    return std::ranges::equal(a, b,
                              [](unsigned char x, unsigned char y) { return std::tolower(x) == std::tolower(y); });
}

std::string DisplayLanguageExtensions::getLanguageCode(DisplayLanguage language) {
    return enumName(enumCodes(language), int64_t(language));
}

std::string DisplayLanguageExtensions::getLabel(DisplayLanguage language) {
    return language == DisplayLanguage::ChineseSimplified ? "简体中文" : "English";
}

std::optional<DisplayLanguage> DisplayLanguageExtensions::fromLanguageCode(const std::string& code) {
    for (DisplayLanguage language : all)
        if (equalIgnoringCase(getLanguageCode(language), code)) return language;
    return {};
}

std::optional<DisplayLanguage> DisplayLanguageExtensions::fromLabel(const std::string& label) {
    for (DisplayLanguage language : all)
        if (equalIgnoringCase(getLabel(language), label)) return language;
    return {};
}

std::string LocalizedText::current() const {
    for (DisplayLanguage language : {currentLanguage, DisplayLanguage::English})
        if (auto text = find(language); text != end() && !text->second.empty()) return text->second;
    return "";
}
