/*
 * Ties the records of the campaign script to the keys of their JSON file and looks things up in
 * them. The file is parsed on the first call of instance(), and later calls share that one object.
 * Both lookups return pointers into the object they are called on, so what instance() finds stays
 * valid while the program runs.
 */
#include "foundation/records/campaign_script.h"

#include "engine/data/json.h"
#include "engine/files/resources.h"
#include "foundation/find_by.h"

void CampaignScript::Speaker::fields(Fields& f) {
    f("_name", names);
    f("portrait", portrait);
}

void CampaignScript::Line::fields(Fields& f) {
    f("text", text);
    f("shown", shown);
    f("seconds", seconds);
    f("speaker", speaker);
    f("colour", colour);
    f("portrait", portrait);
}

void CampaignScript::Conversation::fields(Fields& f) {
    f("from", from);
    f("when", when);
    f("until", until);
    f("passes", passes);
    f("skip", skip);
    f("jumps", jumps);
}

void CampaignScript::Story::fields(Fields& f) {
    f("lines", lines);
    f("conversations", conversations);
}

void CampaignScript::fields(Fields& f) {
    f("speakers", speakers);
    f("missions", missions);
}

const CampaignScript& CampaignScript::instance() {
    static const std::string file = "Levels/campaign_script.json";
    static const CampaignScript script = fromJson<CampaignScript>(resources::require(file), file);
    return script;
}

const CampaignScript::Line* CampaignScript::find(const std::string& key) const {
    for (auto& [mission, story] : missions)
        for (const Line& line : story.lines)
            if (mission + "_" + line.text == key) return &line;
    // A key that matches no line loses its last underscore and number and is tried again:
    // "e1m3_2_1" becomes "e1m3_2", but "e1m3" ends the search, as an m stands before its digit. An
    // empty key or one of digits alone gives npos, which fails the comparison below.
    const size_t last = key.find_last_not_of("0123456789");
    return last < key.size() - 1 && key[last] == '_' ? find(key.substr(0, last)) : nullptr;
}

const CampaignScript::Conversation* CampaignScript::findPart(const std::string& mission,
                                                             const std::string& from) const {
    auto story = missions.find(mission);
    return story == missions.end() ? nullptr : findBy(story->second.conversations, from, &Conversation::from);
}
