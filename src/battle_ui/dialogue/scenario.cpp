/*
 * Turns the XML of a dialogue into a Scenario and finds blocks and characters in it. load fetches
 * the resource and hands its text to parse, which first collects the characters and then lets a
 * Reader append one block for each content element of a known type. That order is needed, because
 * a block looks up its speaker while it is read and keeps a copy. Missing links, unknown speakers
 * and unknown positions are logged and reading goes on; a block without a text throws, which load
 * turns into an empty Scenario.
 */
#include "battle_ui/dialogue/scenario.h"

#include <stdexcept>

#include "engine/base/log.h"
#include "engine/data/fields.h"
#include "engine/data/xml.h"
#include "engine/files/resources.h"
#include "engine/math/random.h"
#include "foundation/helpers/string_extensions.h"
#include "foundation/records/display_language.h"

static constexpr const char* folder = "Levels/Scenarios";

// The whole text has to match: three full stops or two ellipsis characters, with nothing around
// them. The same dots spoken in a Dialog block are ordinary speech.
bool Scenario::ContentBlock::isTrigger() const {
    return type == ContentBlockType::Plain && (text == "..." || text == "……");
}

// The pointer leads into contentBlocks, so it holds only until that vector changes.
const Scenario::ContentBlock* Scenario::getContentBlock(const std::string& id) const {
    auto found = std::ranges::find(contentBlocks, id, &ContentBlock::currentId);
    return found == contentBlocks.end() ? nullptr : &*found;
}

// An entry in the player's language wins wherever it stands; of those without a language the first
// is kept. If "lily" is listed for all and later for the player's language, the later one is
// returned. Somebody listed only for other languages is not found.
const Scenario::DialogCharacter* Scenario::getCharacter(const std::string& id) const {
    const std::string language = DisplayLanguageExtensions::getLanguageCode(currentLanguage);
    const DialogCharacter* forAll = nullptr;
    for (const DialogCharacter& character : characters) {
        if (character.id != id) continue;
        if (character.languageCode == language) return &character;
        if (!forAll && character.languageCode.empty()) forAll = &character;
    }
    return forAll;
}

namespace {

/// Reads the blocks of one file.
struct Reader {
    std::string place;
    Scenario& scenario;
    const std::string language = DisplayLanguageExtensions::getLanguageCode(currentLanguage);

    void warn(const std::string& id, const std::string& what) const {
        logWarning("Scenario WARNING - " + place + " #" + id + ": " + what);
    }
    // Enum() serves only to pick the right enumCodes. The spelling must match exactly: "dialog"
    // gives Dialog, while "Dialog" gives nothing.
    template <class Enum> static std::optional<Enum> valueOf(const std::string& code) {
        for (auto& [name, value] : enumValues(enumCodes(Enum())))
            if (name == code) return Enum(value);
        return {};
    }

    /// In the player's language, else the last that is for all. Tags that would be no XML are written with entities:
    /// &lt;color=#FEB800&gt;.
    std::string textOf(const XmlElement& element) const {
        // A text in the player's language ends the search, so the first of those counts, while
        // found is overwritten by each text without a language. When there are only texts in other
        // languages the result is empty, without a warning.
        const XmlElement* found = nullptr;
        for (const XmlElement& child : element.children) {
            if (child.name != "text") continue;
            if (child.attribute("language") == language) return StringExtensions::escapeXml(child.inside);
            if (child.attribute("language").empty()) found = &child;
        }
        return found ? StringExtensions::escapeXml(found->inside) : "";
    }

    // A missing attribute is only logged. The empty value is still returned and stays in the block
    // as its link.
    std::string link(const XmlElement& element, const std::string& attribute, const std::string& id) const {
        std::string value = element.attribute(attribute);
        if (value.empty()) warn(id, "it has no " + attribute);
        return value;
    }

    /// Nobody would come out of a block that leads to itself: it is the last one.
    std::string nextOf(const XmlElement& element, const std::string& id) const {
        const std::string next = link(element, "next", id);
        // The test for an empty link comes first: a block with neither id nor next would otherwise
        // seem to lead to itself, and be turned into an ending.
        if (next.empty() || next != id) return next;
        warn(id, "currentId matching nextId!");
        return Scenario::end;
    }

    /// A speaker in a mood has another picture: "Characters/avatar_lily_uniform_hurt".
    std::optional<Scenario::DialogCharacter> speaker(const XmlElement& who, const std::string& block) const {
        const Scenario::DialogCharacter* found = scenario.getCharacter(who.inside);
        if (!found) {
            warn(block, "nobody is called '" + who.inside + "'");
            return {};
        }
        // This is a copy, as the suffix of the mood must not reach the character in the scenario,
        // which other blocks use too.
        Scenario::DialogCharacter speaker = *found;
        if (const std::string mood = who.attribute("mood"); !mood.empty()) speaker.imageUrl += "_" + mood;
        return speaker;
    }

    void read(const XmlElement& element) {
        std::optional<ContentBlockType> type = valueOf<ContentBlockType>(element.attribute("type"));
        // An unknown type drops the element before its text is checked, so it neither warns nor
        // throws. A link to its id then finds no block.
        if (!type) return;
        Scenario::ContentBlock block{.currentId = element.attribute("id"), .type = *type};
        if (!element.child("text")) throw std::runtime_error(place + " #" + block.currentId + ": it has no text");
        // Called for its warning alone, since the block already has its id.
        link(element, "id", block.currentId);
        block.text = textOf(element);
        block.audioPath = element.attribute("audio");
        // A plain block keeps the default side, and its position element is ignored. An unknown
        // side is logged and becomes Left.
        if (const XmlElement* side = element.child("position"); side && *type != ContentBlockType::Plain) {
            std::optional<DialogPosition> known = valueOf<DialogPosition>(side->inside);
            if (!known) warn(block.currentId, "there is no position '" + side->inside + "'");
            block.position = known.value_or(DialogPosition::Left);
        }
        // A choice has no link of its own: nextId stays empty and each action carries one. These
        // go through link and not nextOf, so an answer may lead back to its own block. An action
        // without a text is left out, and the others keep their order, by which they are later
        // numbered and chosen.
        if (*type == ContentBlockType::Choice) {
            for (const XmlElement& action : element.children)
                if (action.name == "action" && action.child("text"))
                    block.actions.push_back({link(action, "next", block.currentId), textOf(action)});
        } else {
            block.nextId = nextOf(element, block.currentId);
        }
        if (const XmlElement* who = element.child("speaker"); who && *type == ContentBlockType::Dialog)
            block.speakerCharacter = speaker(*who, block.currentId);
        scenario.contentBlocks.push_back(std::move(block));
    }
};

}  // namespace

Scenario Scenario::parse(const std::string& text, const std::string& place) {
    Scenario scenario;
    XmlElement top = parseXml(text, place);
    // Nothing stands beside the scenario, neither a declaration nor a remark.
    const size_t from = text.find_first_not_of(" \t\r\n");
    // Cuts the white space from both ends. For a line break, "<scenario></scenario>" and another
    // line break, from is 1 and the last character is at 21, so 21 characters are taken.
    const std::string rest = text.substr(from, text.find_last_not_of(" \t\r\n") + 1 - from);
    // Text that fails here gives an empty Scenario and no exception. A top element that closes
    // itself, "<scenario/>", ends here too.
    if (top.name != "scenario" || !rest.starts_with("<scenario") || !rest.ends_with("</scenario>")) return scenario;
    for (const XmlElement& group : top.children)
        for (const XmlElement& one : group.children)
            if (group.name == "resource" && one.name == "character")
                scenario.characters.push_back({one.attribute("id"), one.attribute("name"), one.attribute("image"),
                                               one.attribute("color"), one.attribute("language")});
    Reader reader{.place = place, .scenario = scenario};
    for (const XmlElement& element : top.children)
        if (element.name == "content") reader.read(element);
    return scenario;
}

Scenario Scenario::load(const std::string& path) {
    const std::optional<std::string> text = path.empty() ? std::nullopt : resources::read(path + ".xml");
    // An empty path, an absent resource and an empty one all end here, and nothing is logged in
    // this method. Only what parse throws is logged below, and the blocks read before the fault
    // are lost with it.
    if (!text || text->empty()) return {};
    try {
        return parse(*text, path);
    } catch (const std::exception& broken) {
        logError("Scenario", broken.what());
        return {};
    }
}

std::string Scenario::anyOf(const std::string& name) {
    std::vector<std::string> all = resources::names(folder, ".xml");
    // Keeps the names that begin with the given one: "outlaws_fetch" leaves both "outlaws_fetch_1"
    // and "outlaws_fetch_2" to pick from. When none is left, the empty string returned can still
    // go to load, which makes an empty Scenario of it.
    std::erase_if(all, [&](const std::string& file) { return !file.starts_with(name); });
    if (all.empty()) logError("Scenario", "there is no dialogue " + name);
    return all.empty() ? "" : std::string(folder) + "/" + Random::pick(all);
}
