/*
 * Reads the dialogue files under Levels/Scenarios and checks that their blocks link up, their
 * speakers and portraits are there, and their texts fit and explain what they link to. A Dialogue
 * serves one file: it first gathers speakers and blocks, then judges each block, since a link may
 * point further down. What is said goes into one table per language, shared by all files, and the
 * checks of texts and links run on it after the last file.
 */
#include <algorithm>
#include <map>
#include <regex>
#include <set>

#include "devtools/content/content_checks.h"
#include "engine/data/xml.h"
#include "engine/files/resources.h"
#include "foundation/defaults_service.h"

namespace {

constexpr const char *english = "en", *chinese = "zh_cn";

/// One dialogue: who speaks, and how each block leads to the next.
struct Dialogue {
    std::string file;
    content::Faults& faults;
    // Points into the parsed scenario, which must outlive this object. When an id comes twice, the
    // first block stays and the second is reported.
    std::map<std::string, const XmlElement*> blocks;
    /// The speakers by their ids, with the number of languages in which they have names.
    std::map<std::string, int> speakers;
    std::map<std::string, std::string> portraits;
    /// All that is said, in both languages, under names that tell the text checks how much fits.
    std::map<std::string, content::TextTable>& said;

    void wrong(const std::string& id, const std::string& what) const {
        faults.push_back(file + " #" + id + ": " + what);
    }

    void check(const XmlElement& scenario) {
        for (auto& element : scenario.children) {
            for (auto& speaker : element.children)
                if (element.name == "resource") check(speaker, speaker.attribute("id"));
            if (element.name == "content" && !blocks.emplace(element.attribute("id"), &element).second)
                wrong(element.attribute("id"), "there is another block with this id");
        }
        if (!blocks.contains("start")) wrong("start", "there is no such block, so nothing is said");
        for (auto& [id, block] : blocks) checkBlock(id, *block);
    }

    void check(const XmlElement& speaker, const std::string& id) {
        // Each resource that lists a speaker adds one, so a speaker listed for English and for
        // Chinese reaches 2, the size of wholeLanguages that checkBlock asks for.
        ++speakers[id];
        portraits[id] = speaker.attribute("image");
        checkPortrait(id, portraits[id]);
    }

    void checkPortrait(const std::string& id, const std::string& image) const {
        if (resources::find("Images/" + image + ".png").empty()) wrong(id, "there is no such portrait");
    }

    void checkBlock(const std::string& id, const XmlElement& block) {
        std::string type = block.attribute("type");
        collect(block, "dialogue:" + file + " #" + id);
        int choices = 0;
        for (auto& action : block.children)
            if (action.name == "action") {
                collect(action, "choice:" + file + " #" + id + ", " + std::to_string(++choices));
                checkLink(id, action.attribute("next"));
            }
        // This works both ways: a choice without an action is a fault, and so is a dialog with
        // one.
        if ((type == "choice") != (choices > 0)) wrong(id, "a choice has answers, and nothing else has");
        if (type != "choice") checkLink(id, block.attribute("next"));
        const XmlElement* speaker = block.child("speaker");
        if (type == "dialog" && (!speaker || speakers[speaker->inside] < int(content::wholeLanguages.size())))
            wrong(id, "its speaker is not there in both languages");
        // A mood needs a picture of its own beside the plain one: image "a/b" with the mood "sad"
        // asks for Images/a/b_sad.png.
        if (speaker && speaker->attributes.contains("mood"))
            checkPortrait(id, portraits[speaker->inside] + "_" + speaker->attribute("mood"));
        if (type != "dialog" && type != "choice" && type != "plain") wrong(id, "there is no type '" + type + "'");
    }

    void checkLink(const std::string& id, const std::string& next) const {
        // The word "end" closes the dialogue and needs no block.
        if (next != "end" && !blocks.contains(next)) wrong(id, "leads to '" + next + "', which is not there");
    }

    void collect(const XmlElement& element, const std::string& name) {
        // A text without a language attribute counts as English.
        for (auto& text : element.children)
            if (text.name == "text")
                said[text.attributes.contains("language") ? text.attribute("language") : english][name] = text.inside;
    }
};

/// Each link of a dialogue explains something, and all that can be explained is mentioned somewhere.
void checkExplanations(const content::TextTable& said, content::Faults& faults) {
    const content::TextTable texts = DefaultsService::getLocalizedDefaultStrings(DisplayLanguage::English);
    // Takes the id from a link written with id="lore_x" as well as from one written link=lore_x.
    // Both give lore_x, for which the text lore_x_description must exist.
    const std::regex link(R"(<link(?: id="|=)(\w+))");
    std::set<std::string> mentioned;
    for (const content::TextTable* table : {&said, &texts})
        for (auto& [place, text] : *table)
            for (std::sregex_iterator it(text.begin(), text.end(), link), end; it != end; ++it)
                mentioned.insert((*it)[1]);
    for (const std::string& id : mentioned)
        if (!texts.contains(id + "_description")) faults.push_back(id + ": a link to nowhere");
    for (auto& [key, text] : texts)
        if (key.starts_with("lore_") && texts.contains(key + "_description") && !mentioned.contains(key))
            faults.push_back(key + ": nobody mentions it");
}

}  // namespace

content::Faults content::checkDialogues() {
    Faults faults;
    std::map<std::string, TextTable> said;
    for (auto& file : resources::list("Levels/Scenarios", ".xml"))
        collect(faults, [&] {
            // If parsing throws, collect notes the message and the next file is still read.
            XmlElement scenario = parseXml(resources::require(file), file);
            Dialogue{.file = file, .faults = faults, .said = said}.check(scenario);
        });
    auto texts = checkTexts(said[english], said[chinese], DisplayLanguage::ChineseSimplified);
    std::ranges::move(texts, std::back_inserter(faults));
    // English is also handed over as its own translation, so that its texts go through checkTexts
    // under their own language.
    texts = checkTexts(said[english], said[english], DisplayLanguage::English);
    std::ranges::move(texts, std::back_inserter(faults));
    checkExplanations(said[english], faults);
    return faults;
}
