/*
 * Checks whether texts fit where they are shown, and whether their markup, tokens and punctuation
 * are in order. checkTexts takes a table of one language next to the English one, gives each text
 * to a TextCheck and then compares keys and placeholders. The room comes from the table of places,
 * chosen by the campaign script if it has a line for the key, otherwise by patterns. Length is
 * measured on what the player reads, with markup gone and long names filled in. Texts inside
 * records pass through the same checks as tables of a single key.
 */
#include <fnmatch.h>

#include <algorithm>
#include <map>
#include <regex>
#include <set>

#include "devtools/content/content_checks.h"
#include "engine/data/enum_values.h"
#include "engine/data/fields.h"
#include "engine/input/keys.h"
#include "engine/interface/look/theme.h"
#include "foundation/defaults_service.h"
#include "foundation/records/campaign_script.h"

namespace {

/// What fits where a text is shown, in English and in Chinese characters, and which keys go there, unless the script of
/// a mission says how it shows them. The first line that fits a key counts; what fits none is a label.
struct Place {
    const char* name;
    // The most room a text may take, in the measure of roomFor, so Chinese limits may be passed by
    // halves.
    float english, chinese;
    // Patterns with spaces between them, as `fits` reads them.
    const char* keys;
};

// How fast a player reads. These set the limits of timed places and the result of secondsToRead,
// so a change moves both.
constexpr float lettersASecond = 18, charactersASecond = 6;
/// What can be read in so many seconds.
constexpr Place timed(float seconds, const char* keys) {
    // timed(2, ...) leaves room for 36 letters or 12 Chinese characters.
    return {"timed", lettersASecond * seconds, charactersASecond * seconds, keys};
}

// Narrow patterns must stand above wide ones: "msg_quit_game" is a small pop-up with 59 letters
// only because that line comes before "msg_*" among the alerts, with 32. The "*" at the end must
// stay, as placeOf relies on finding a line.
const Place places[] = {
    {"anything", 999, 999,
     "*_img *_url *_thumbnail_* setting_credits_text main_menu_subtitle hangar_upgrades_*_confirm "
     "outlaws_menu_rules_* reward_select_confirm_description *_enemy_ship_names *_ship_names"},
    {"story", 600, 160, "lore_*_description"},
    {"page", 170, 60, "hazard_description_* *_tutorial_description*"},
    {"pop-up", 179, 70,
     "hangar_info_subsystems_description_* outlaws_map_legend_*_description outlaws_menu_*_description "
     "msg_save_* msg_load_failed msg_start_failed msg_delete_data_* description_feature_* "
     "difficulty_oneshot_* "
     "setting_save_data_description "
     "Uncommon_description Rare_description Elite_description item_rarity_*_description"},
    {"small pop-up", 59, 30,
     "msg_quit_* msg_escape_confirmation msg_finish_battle* version_check_no_connection version_check_outdated "
     "photo_mode_permission"},
    {"choice", 36, 14, "choice:*"},
    {"speech", 140, 48, "dialogue:* outlaws_map_tutorial_msg_* outlaws_merchant_sold_out_* e?m?_* sk??_*"},
    {"module", 80, 32, "*._descriptionActive *._descriptionPassive"},
    {"item", 60, 24,
     "btn_*_description main_menu_description_* skirmish_enemies_description* description_* fleet_rank_description "
     "item_*_description "
     "support_power_*_description "
     "squadron_*_description *._description"},
    {"text on the hull", 18, 7, "ability_torpedo_text_*"},
    timed(1, "friendly_fire_msg_*"),
    timed(2, "ability_dock_fighters_alert"),
    {"alert", 32, 12,
     "warning_* not_enough_* *_error hangar_msg_* msg_* "
     "hangar_upgrades_insufficient_resources level_select_skirmish_* outlaws_map_intel_* "
     "title_mission_objectives_* title_deploy_mode title_guard_mode title_bow_mode *_placeholder"},
    {"objective", 40, 16, "*_objective_*"},
    {"button", 18, 6,
     "btn_* *_btn_* title_victory title_defeat title_retreat title_mission_over title_alert_* ship_type_* difficulty_* "
     "hangar_tab_* setting_tab_* pause_tab_* game_mode_* behavior_* item_rarity_* hangar_module_tab_* sort_*"},
    {"label", 28, 10, "*"},
};

/// A pop-up picks its size by the length of its text; at these it finds none.
constexpr size_t lengthsWithoutASize[] = {60, 180};

/// How long the longest thing is that takes the place of a name.
const std::map<std::string, std::string> longest{
    {"{$TurretName}", "U-12345"}, {"{$StructureName}", "Old Lamphouse K-12"}, {"{$playerShipName}", "Frostfall"}};
/// Colours of the theme: {$OrangePrimary} and its like stand for no names.
const std::set<std::string> colours{"{$StatBuff}",     "{$StatDebuff}", "{$OrangePrimary}", "{$HostileRed}",
                                    "{$FriendlyBlue}", "{$AllyGreen}",  "{$Neutral}"};
// Tags that a text may use; another one is reported even if it is closed properly.
const std::set<std::string> tags{"b", "color", "size", "icon", "link", "u"};

// A pattern must cover the whole key. Without flags, "*" also runs across slashes, so
// "*._description" fits the path of a field deep inside a template.
bool fits(const std::string& key, const char* patterns) {
    std::istringstream words(patterns);
    for (std::string pattern; words >> pattern;)
        if (fnmatch(pattern.c_str(), key.c_str(), 0) == 0) return true;
    return false;
}

// Turns UTF-8 into whole characters, so that lengths count what is seen instead of bytes. The
// first byte gives its low bits and each following byte adds six: E4 B8 AD becomes 4, then 0x138,
// then 0x4E2D. The text must be valid UTF-8, because a following byte is added to the character
// before it.
std::u32string characters(const std::string& utf8) {
    std::u32string result;
    for (unsigned char c : utf8)
        if ((c & 0xC0) != 0x80) result += c < 0x80 ? c : c & (0xFF >> (c < 0xE0 ? 3 : c < 0xF0 ? 4 : 5));
        else result.back() = result.back() << 6 | (c & 0x3F);
    return result;
}

// Takes in Chinese punctuation and the full-width forms from 0xFF00 on, but not the wide space
// 0x3000 itself.
bool isChinese(char32_t c) { return (c > 0x3000 && c < 0xA000) || c >= 0xFF00; }

std::vector<std::string> matches(const std::string& text, const char* pattern, int group = 0) {
    const std::regex regex(pattern);
    std::vector<std::string> found;
    for (std::sregex_iterator it(text.begin(), text.end(), regex), end; it != end; ++it)
        found.push_back((*it)[size_t(group)]);
    // Sorted, with repeats kept, so that two results are equal when they hold the same things
    // equally often, in whatever order.
    std::ranges::sort(found);
    return found;
}

std::vector<std::string> placeholders(const std::string& text) {
    auto found = matches(text, R"(\{[^}]*\})");
    // Colours are left out of the comparison, so a translation may colour its words differently. A
    // name must appear as often as in English.
    std::erase_if(found, [](auto& token) { return colours.contains(token); });
    return found;
}

/// What the player reads: without markup, with names in place of their tokens.
std::u32string shown(std::string text) {
    // Names go in before the rest is stripped, or they would vanish with the other tokens:
    // "<b>{$TurretName}</b> lost" becomes "U-12345 lost", 12 letters. A name must not contain its
    // own token, or this loop would not end.
    for (auto& [token, name] : longest)
        for (size_t at; (at = text.find(token)) != text.npos;) text.replace(at, token.size(), name);
    return characters(std::regex_replace(text, std::regex(R"(<[^>]*>|\{[^}]*\})"), ""));
}

/// A letter or digit among Chinese characters takes half the room.
float roomFor(const std::u32string& read, bool inChinese) {
    float length = 0;
    // In Chinese, "3 艘" takes 0.5 + 0.5 + 1 = 2, as a space counts like a letter. In other
    // languages each character takes 1.
    for (char32_t c : read) length += !inChinese || c >= 0x2000 ? 1 : 0.5f;
    return length;
}

// The words returned must be names in the table of places, letter for letter. An empty one leaves
// the choice to the patterns of the key.
const char* placeOf(LineShown shown) {
    switch (shown) {
    case LineShown::Timed:  // checkScript knows how long it is there
    case LineShown::Read: return "speech";
    case LineShown::Quick: return "alert";
    case LineShown::Objective: return "objective";
    case LineShown::TutorialPage: return "page";
    default: return "";
    }
}

const Place& placeOf(const std::string& key) {
    const CampaignScript::Line* line = CampaignScript::instance().find(key);
    const std::string_view name = line ? placeOf(line->shown) : "";
    // The result is used without asking whether something was found: the last pattern fits any
    // key, and the names from the script all stand in the table.
    return *std::ranges::find_if(places,
                                 [&](const Place& p) { return name.empty() ? fits(key, p.keys) : name == p.name; });
}

struct TextCheck {
    // The English table, whatever the language of the text; targets of links are looked up in it.
    const content::TextTable& all;
    DisplayLanguage language;
    content::Faults& faults;

    void check(const std::string& key, const std::string& text) const {
        auto wrong = [&](const std::string& what) {
            faults.push_back(DisplayLanguageExtensions::getLanguageCode(language) + ", " + key + ": " + what + ": \"" +
                             text + "\"");
        };
        if (text.empty()) {
            // Only addresses and pictures of the lore may be left empty. Nothing below has to deal
            // with an empty text.
            if (!fits(key, "*_url lore_*_img")) wrong("empty");
            return;
        }
        bool inChinese = language == DisplayLanguage::ChineseSimplified;
        std::u32string read = shown(text);
        float length = roomFor(read, inChinese);
        const Place& place = placeOf(key);
        float most = inChinese ? place.chinese : place.english;
        // The excess is rounded up, so a Chinese button of 6.5 is too long by 1, not by 0.
        if (length > most)
            wrong("is too long for a " + std::string(place.name) + " by " +
                  std::to_string(int(std::ceil(length - most))));
        // This counts the raw text with its markup and tokens, unlike the length above. The ending
        // covers the small pop-up as well.
        if (std::string(place.name).ends_with("pop-up") &&
            std::ranges::count(lengthsWithoutASize, characters(text).size()))
            wrong("a pop-up has no size for exactly this length");
        // Takes out white space at either end, tabs, carriage returns and double spaces; a text
        // that changes by this had some.
        if (text != std::regex_replace(text, std::regex(R"(^\s+|\s+$|\t|\r|  )"), "")) wrong("stray white space");

        auto opened = matches(text, R"(<(\w+)[^>]*>)", 1), closed = matches(text, R"(</(\w+)>)", 1);
        bool known = std::ranges::all_of(opened, [](auto& tag) { return tags.contains(tag); });
        // An icon stands alone and has no closing tag, so it leaves the list once it is known to
        // be allowed. "<b><icon=x></b>" then has one "b" on each side. Both lists are sorted, so
        // the counts are compared and not the nesting.
        std::erase(opened, "icon");
        if (!known || opened != closed) wrong("its tags do not fit");
        checkColoursAndKeys(text, wrong);
        // "<link=shield>" needs an English text "shield_description".
        for (auto& target : matches(text, R"(<link=([^>]+)>)", 1))
            if (!all.contains(target + "_description")) wrong("a link to nowhere");
        if (inChinese && std::string(place.name) != "anything") checkLetters(read, wrong);
    }

    /// What is not there leaves a gap in the screen, or a word that no key has.
    static void checkColoursAndKeys(const std::string& text, const auto& wrong) {
        // Made once and kept, as this runs for each text that is not empty.
        static const ui::Theme theme(false);
        for (auto& colour : matches(text, "<color=([^>]+)>", 1)) try {
                // A token such as {$HostileRed} stands for a colour already; anything else is
                // asked of the theme, and what it throws becomes the fault.
                if (!colours.contains(colour)) theme.colour(colour);
            } catch (const std::exception& e) {
                wrong(e.what());
            }
        for (auto& deed : matches(text, R"(\{\$key_(\w+)\})", 1))
            if (!isKey(keyFor(deed))) wrong("no key does '" + deed + "'");
    }

    static void checkLetters(const std::u32string& read, const auto& wrong) {
        // Starts at the second character because each one is judged by those before it. "中," is
        // reported at the comma and "中 文" at the last character, while "中 3" passes.
        for (size_t i = 1; i < read.size(); ++i) {
            if (isChinese(read[i - 1]) && std::u32string_view(U",.!?:;()").find(read[i]) != std::u32string_view::npos)
                wrong("half-width punctuation");
            if (i > 1 && read[i - 1] == ' ' && isChinese(read[i - 2]) && isChinese(read[i]))
                wrong("a space between Chinese characters");
        }
    }
};

}  // namespace

content::Faults content::checkTexts(const TextTable& english, const TextTable& translated, DisplayLanguage language) {
    Faults faults;
    for (auto& [key, text] : translated) {
        // English goes through this as well, compared with itself, so its texts are measured too.
        TextCheck{english, language, faults}.check(key, text);
        auto original = english.find(key);
        if (original == english.end()) faults.push_back(key + ": missing in English");
        else if (placeholders(text) != placeholders(original->second))
            faults.push_back(key + ": does not fill in the same as in English");
    }
    // A language that is not whole may lack keys, but the texts it has were checked above like the
    // others.
    if (!std::ranges::count(wholeLanguages, language)) return faults;
    for (auto& [key, text] : english)
        if (!translated.contains(key)) faults.push_back(key + ": missing in " + nameOf(language));
    return faults;
}

void content::checkText(Faults& faults, const std::string& place, const LocalizedText& text) {
    if (text.empty()) return;
    std::map<DisplayLanguage, TextTable> tables;
    // The place serves as the key, so the patterns choose the room by the path of the field.
    for (auto& [language, words] : text) tables[language][place] = words;
    for (DisplayLanguage language : wholeLanguages)
        std::ranges::move(checkTexts(tables[DisplayLanguage::English], tables[language], language),
                          std::back_inserter(faults));
}

float content::secondsToRead(const std::string& text, DisplayLanguage language) {
    bool inChinese = language == DisplayLanguage::ChineseSimplified;
    // An English text of 90 letters takes 5 seconds. Names count at their longest, as in the check
    // of length.
    return roomFor(shown(text), inChinese) / (inChinese ? charactersASecond : lettersASecond);
}

content::Faults content::checkAllTexts() {
    Faults faults;
    auto texts = [](DisplayLanguage language) { return DefaultsService::getLocalizedDefaultStrings(language); };
    // Goes through all languages, whole or not; checkTexts decides which of them may have gaps.
    for (DisplayLanguage language : valuesOf<DisplayLanguage>())
        std::ranges::move(checkTexts(texts(DisplayLanguage::English), texts(language), language),
                          std::back_inserter(faults));
    return faults;
}
