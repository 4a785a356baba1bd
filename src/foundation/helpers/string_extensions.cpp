/*
 * Words amounts and edits texts, working on copies that go back to the caller. Filling in,
 * removing and turning XML names back all run replace() for one pair after the other, so their
 * order counts.
 */
#include "foundation/helpers/string_extensions.h"

#include <cstring>

#include "engine/interface/values.h"
#include "engine/math/vector.h"
#include "foundation/defaults_service.h"
#include "foundation/records/display_language.h"

static void replace(std::string& text, const std::string& part, const std::string& by) {
    // Goes on behind what it has put in, so a value that contains its own placeholder does not
    // loop.
    for (size_t at = 0; (at = text.find(part, at)) != text.npos; at += by.size()) text.replace(at, part.size(), by);
}

std::string StringExtensions::formatAsCurrency(double amount, const std::string& currencySymbol) {
    return currencySymbol + ui::formatted(double(rounded(amount)), "0,");
}

std::string StringExtensions::upgradeKitsFor(int64_t amount) {
    // 0 takes the plural too; other languages get the text as it is.
    const bool isPlural = amount != 1 && currentLanguage == DisplayLanguage::English;
    return DefaultsService::getDefaultString("title_currency_upgrade_kit") + (isPlural ? "s" : "");
}

std::string StringExtensions::fillIn(std::string text, const std::vector<std::pair<std::string, std::string>>& values) {
    // A later pair also fills what an earlier value brought in: {$A} becomes "{$B}", and then the
    // value of B.
    for (auto& [name, value] : values) replace(text, "{$" + name + "}", value);
    return text;
}

std::string StringExtensions::remove(std::string text, const std::vector<std::string>& parts) {
    for (const std::string& part : parts) replace(text, part, "");
    return text;
}

bool StringExtensions::isBefore(const std::string& a, const std::string& b) {
    return std::strcoll(a.c_str(), b.c_str()) < 0;
}

std::string StringExtensions::escapeXml(std::string text) {
    // The ampersand comes last, or "&amp;lt;" would end as "<".
    for (auto [name, character] :
         {std::pair("&lt;", "<"), {"&gt;", ">"}, {"&quot;", "\""}, {"&apos;", "'"}, {"&amp;", "&"}})
        replace(text, name, character);
    return text;
}

std::string FloatExtensions::prettyFormat(float value) {
    if (value == std::trunc(value)) return ui::formatted(value, "0");
    // 2.04 becomes "2.0" here, and the cut below makes it "2".
    std::string text = ui::formatted(value, "0.0,");
    return text.ends_with(".0") ? text.substr(0, text.size() - 2) : text;
}
