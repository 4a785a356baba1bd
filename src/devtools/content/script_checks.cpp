/*
 * Compares the campaign script with the texts, the portraits and the scenario files. For each
 * mission a StoryCheck looks up the texts of its lines, then follows the dialogue from block to
 * block to see that the mission gets control back where the script expects it. The comparison goes
 * both ways: a line needs its text and a text needs its line, and a scenario file needs a mission
 * that says which parts it plays.
 */
#include <set>

#include "devtools/content/content_checks.h"
#include "engine/data/xml.h"
#include "engine/files/resources.h"
#include "foundation/defaults_service.h"
#include "foundation/records/campaign_script.h"

namespace {

/// What one mission of the script says, against the texts and against its dialogue.
struct StoryCheck {
    // These are references, so a check must not outlive the script, the mission's name or the list
    // of faults.
    const CampaignScript& script;
    const std::string& mission;
    content::Faults& faults;

    void wrong(const std::string& what) const { faults.push_back("campaign_script.json, " + mission + ": " + what); }

    void checkLines(const std::vector<CampaignScript::Line>& lines) const {
        std::set<std::string> shown;
        for (const CampaignScript::Line& line : lines)
            for (const std::string& key : textsOf(mission + "_" + line.text)) {
                shown.insert(key);
                checkLine(line, key);
            }
        // Looks the other way round, so the set must be complete by now: an English text that
        // begins with the mission's name but belongs to no line is left over.
        for (auto& [key, text] : DefaultsService::getLocalizedDefaultStrings(DisplayLanguage::English))
            if (key.starts_with(mission + "_") && !shown.contains(key)) wrong("nobody shows " + key);
    }

    /// A line may have several texts, of which one is said: "fetch_ambush_1" and so on.
    static std::vector<std::string> textsOf(const std::string& key) {
        std::vector<std::string> keys;
        if (DefaultsService::isDefaultString(key)) return {key};
        // Counting stops at the first gap: with "_1", "_2" and "_4" there, only the first two are
        // found, and "_4" is then reported as shown by nobody.
        for (int number = 1; DefaultsService::isDefaultString(key + "_" + std::to_string(number)); ++number)
            keys.push_back(key + "_" + std::to_string(number));
        // With no text at all the plain key goes back, so that checkLine has something to report
        // as missing.
        return keys.empty() ? std::vector{key} : keys;
    }

    void checkLine(const CampaignScript::Line& line, const std::string& key) const {
        if (!line.speaker.empty() && !script.speakers.contains(line.speaker))
            wrong(key + ": there is no speaker " + line.speaker);
        for (DisplayLanguage language : content::wholeLanguages) {
            auto& texts = DefaultsService::getLocalizedDefaultStrings(language);
            if (!texts.contains(key)) wrong("there is no text " + key);
            else if (line.shown == LineShown::Timed && content::secondsToRead(texts.at(key), language) > line.seconds)
                wrong(key + " cannot be read in its time");
        }
    }

    void checkConversations(const std::vector<CampaignScript::Conversation>& conversations) const {
        // Leaving here means that a mission without conversations needs no scenario file.
        if (conversations.empty()) return;
        std::string file = "Levels/Scenarios/" + mission + ".xml";
        std::map<std::string, std::vector<std::string>> next;
        for (const XmlElement& block : parseXml(resources::require(file), file).children) {
            if (block.name != "content") continue;
            std::vector<std::string>& ways = next[block.attribute("id")];
            for (const XmlElement& action : block.children)
                if (action.name == "action") ways.push_back(action.attribute("next"));
            // A block with answers goes on where they lead; its own "next" counts only when it has
            // none.
            if (ways.empty()) ways.push_back(block.attribute("next"));
        }
        for (auto& conversation : conversations) checkConversation(conversation, next);
    }

    /// Whatever the player answers, the mission gets its turn again where it waits for it.
    void checkConversation(const CampaignScript::Conversation& talk,
                           std::map<std::string, std::vector<std::string>>& next) const {
        std::string place = "from #" + talk.from;
        if (!next.contains(talk.from)) return wrong(place + ": there is no such block");
        // `met` holds each block that the talk can reach, `open` those whose ways are still to be
        // followed. A block enters `open` only when it is new, so dialogues that go in circles
        // come to an end.
        std::set<std::string> met{talk.from};
        for (std::vector<std::string> open{talk.from}; !open.empty();) {
            std::string block = open.back();
            open.pop_back();
            for (const std::string& after : next[block])
                if (met.insert(after).second && after != "end" && !std::ranges::count(talk.until, after))
                    open.push_back(after);
        }
        // Reaching "end" is a fault only if the script does not wait for just that.
        if (met.contains("end") && !std::ranges::count(talk.until, "end"))
            wrong(place + ": it can end before the mission takes over");
        for (auto* awaited : {&talk.until, &talk.passes})
            for (const std::string& block : *awaited)
                if (!met.contains(block)) wrong(place + ": #" + block + " never comes");
        for (auto& [block, sources] : talk.jumps)
            if (!next.contains(block)) wrong(place + ": skipping leads to #" + block + ", which is not there");
    }
};

}  // namespace

content::Faults content::checkScript(const CampaignScript& script) {
    Faults faults;
    for (auto& [id, speaker] : script.speakers) {
        if (speaker.names.size() < wholeLanguages.size())
            faults.push_back("campaign_script.json: " + id + " has no name in each language");
        if (resources::find("Images/" + speaker.portrait + ".png").empty())
            faults.push_back("there is no portrait " + speaker.portrait);
    }
    // Of generated missions and of whoever comes by, the game draws one of several dialogues.
    for (const std::string& name : resources::names("Levels/Scenarios", ".xml"))
        if (!name.starts_with("outlaws_") &&
            (!script.missions.contains(name) || script.missions.at(name).conversations.empty()))
            faults.push_back("campaign_script.json does not say which parts of its dialogue " + name + " plays");
    for (auto& [mission, story] : script.missions) {
        StoryCheck check{script, mission, faults};
        check.checkLines(story.lines);
        collect(faults, [&] { check.checkConversations(story.conversations); });
    }
    return faults;
}
