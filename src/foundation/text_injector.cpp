/*
 * Turns a raw text into one that can be shown, in a fixed order: colours, key names, the ship's
 * name, and links last. The links take two passes through `eachLink`, which rebuilds the text
 * around whatever its callback returns. Converting comes before styling, because styling accepts
 * no other form than `<link=...>`.
 */
#include "foundation/text_injector.h"

#include "engine/interface/texts.h"
#include "foundation/constants.h"
#include "foundation/helpers/string_extensions.h"
#include "foundation/interface_texts.h"
#include "foundation/records/ship.h"
#include "foundation/saves/prefs_service.h"

using Hex = Constants::Color::Hex;
static const std::vector<std::pair<std::string, std::string>> colours{
    {"StatBuff", Hex::StatBuff},     {"StatDebuff", Hex::StatDebuff},     {"OrangePrimary", Hex::OrangePrimary},
    {"HostileRed", Hex::HostileRed}, {"FriendlyBlue", Hex::FriendlyBlue}, {"AllyGreen", Hex::AllyGreen},
    {"Neutral", Hex::Neutral}};

/// {$key_support} becomes what is printed on that key.
static std::string fillInKeys(std::string text) {
    static const std::string mark = "{$key_";
    ui::Texts texts;
    texts.source = InterfaceTexts::find;
    // For "{$key_support}" the mark ends at 6 and the brace stands at 13, so "support" is cut out
    // and "key_name_support" looked up. Without another mark `at` is npos, the search for the
    // brace fails as well, and the loop ends. Going on at `at + 1` keeps a replacement that begins
    // with the mark from being replaced endlessly.
    for (size_t at = text.find(mark), end; (end = text.find('}', at)) != text.npos; at = text.find(mark, at + 1))
        text.replace(at, end + 1 - at, texts.of("key_name_" + text.substr(at + mark.size(), end - at - mark.size())));
    return text;
}

std::string TextInjector::getInjectedText(const std::string& text) {
    std::string injected = text;
    if (text.find("{$") != text.npos) {
        injected = fillInKeys(StringExtensions::fillIn(injected, colours));
        // The player's ship is fetched just for texts that name it.
        if (injected.find("{$playerShipName}") != injected.npos)
            injected = StringExtensions::fillIn(
                injected, {{"playerShipName", PrefsService::currentPlayerShip().display.nameOrUnknown()}});
    }
    // A text should pass here once: a link that is already styled would be wrapped again.
    return injected.find("<link") == injected.npos ? injected
                                                   : styleInteractiveLinks(convertInteractiveLinks(injected));
}

/// Calls `change` with the tag and the words of each link; what it gives takes the link's place.
static std::string eachLink(const std::string& text, const auto& change) {
    static const std::string begin = "<link", end = "</link>";
    std::string changed;
    size_t from = 0;
    for (size_t at = text.find(begin); at != text.npos; at = text.find(begin, at + 1)) {
        size_t close = text.find('>', at), finish = close == text.npos ? close : text.find(end, close);
        // A link that is never closed ends the search, and the rest of the text is copied as it
        // is.
        if (finish == text.npos) break;
        std::string link = change(text.substr(at, close + 1 - at), text.substr(close + 1, finish - close - 1));
        // An empty answer leaves the link untouched: `from` stays behind, so its text is copied
        // along with the next piece.
        if (link.empty()) continue;
        changed += text.substr(from, at - from) + link;
        from = finish + end.size();
        at = from - 1;
    }
    return changed + text.substr(from);
}

std::string TextInjector::convertInteractiveLinks(const std::string& text) {
    return eachLink(text, [](const std::string& tag, const std::string& words) -> std::string {
        size_t id = tag.find_first_not_of(" \t\r\n", 5);
        // 5 is the length of "<link". When no space follows, as in "<link=ice>", the tag is not of
        // the old form and stays.
        if (id == 5 || id == tag.npos || tag.compare(id, 3, "id=")) return "";
        // In "<link id='ice'>" `id` is 6, the quote stands at 9, and the name runs from 10 up to
        // 13.
        size_t from = id + 4, to = tag.find_first_of("'\"", from);
        bool isQuoted = tag[id + 3] == '\'' || tag[id + 3] == '"';
        if (!isQuoted || to == tag.npos || to == from || words.find('\n') != words.npos) return "";
        return "<link=" + tag.substr(from, to - from) + ">" + words + "</link>";
    });
}

std::string TextInjector::styleInteractiveLinks(const std::string& text) {
    return eachLink(text, [](const std::string& tag, const std::string& words) -> std::string {
        if (!tag.starts_with("<link=") || tag == "<link=>" || words.find('\n') != words.npos) return "";
        return "<color=#00FFFF><u>" + tag + words + "</link></u></color>";
    });
}
