/*
 * Runs the checks of content::checks(), which must find nothing, and then tries the checks
 * themselves on content with mistakes put in. Content makes one test of each check. The
 * ContentChecks tests call single functions in this process, on small templates, text tables and a
 * copied script. ContentTool goes the whole way instead: it changes files in a ProgramCopy, runs
 * the tool there and compares what it prints. The wording of the faults is part of what is tested,
 * so whoever changes a message changes it here too.
 */
#include <gmock/gmock.h>

#include "devtools/content/content_checks.h"
#include "engine/engine.h"
#include "engine/timelines/timeline_director.h"
#include "foundation/records/campaign_script.h"
#include "tests/program_copy.h"

using testing::ElementsAre;
using testing::HasSubstr;

/// Names things of all kinds.
class Signpost : public Component {
public:
    std::string model;
    std::vector<std::string> debrisTemplates;
    // The names handed to f are the keys under which a template's JSON gives the values, and they
    // come back in the faults, as in "Signpost.model". Renaming one here breaks the template and
    // the expected texts below.
    void fields(Fields& f) override {
        f("model", model);
        f("debrisTemplates", debrisTemplates);
    }
};
// The template below names this component by a string, so it has to be registered before a test
// reads it; a static sees to that.
static const RegisterComponent<Signpost> registered;

struct Content : testing::TestWithParam<content::Check> {};

// IsEmpty() prints the list when it is not empty, so a failure shows the faults themselves.
TEST_P(Content, IsWhole) { EXPECT_THAT(GetParam().run(), testing::IsEmpty()); }

// The prefix is left empty and the check's name becomes the end of the test's name. GoogleTest
// takes just letters, digits and underscores there and wants no name twice, which binds the names
// in content::checks().
INSTANTIATE_TEST_SUITE_P(, Content, testing::ValuesIn(content::checks()),
                         [](auto& test) { return std::string(test.param.name); });

TEST(ContentChecks, SayWhichTemplateNamesWhatIsNotThere) {
    Templates templates;
    // Two of the three names lead nowhere. The "crate" in debrisTemplates is this template itself
    // and so exists; "crate_lit" and "shard" do not.
    templates.add(
        "crate",
        R"({ "children": { "lid": { "components": { "Signpost": { "model": "crate_lit", "debrisTemplates": ["crate", "shard"] } } } } })");
    EXPECT_THAT(content::checkTemplates(templates),
                ElementsAre("crate/lid/Signpost.model: there is no model 'crate_lit'",
                            "crate/lid/Signpost.debrisTemplates: there is no template 'shard'"));
}

/// Lets its timeline ring a bell.
class BellRinger : public Component {
public:
    // Ties the word "ring" to a method that takes an int. That is why "ring 3" passes below, while
    // "ring loudly" has a receiver but no number to give it.
    void onStart() override { require<TimelineDirector>().allow("ring", *this, &BellRinger::ring); }
    void ring(int) {}
};
static const RegisterComponent<BellRinger> registeredRinger;

TEST(ContentChecks, PlayEachTimelineToItsLastSignal) {
    Engine engine;
    // The bell hangs beneath an inactive object and its timeline repeats, so the check has to
    // reach it all the same and has to come to an end. The wrong signals stand at 8 and 9, behind
    // a good one at 1, so stopping early would miss them.
    engine.templates.add("tower", R"({ "children": { "stage": { "active": false, "children": { "bell": { "components": {
        "BellRinger": {}, "TimelineDirector": { "atEnd": "Repeat", "cues": [
            { "signal": "ring 3", "at": 1 }, { "signal": "rign 3", "at": 8 }, { "signal": "ring loudly", "at": 9 }] }
        } } } } } })");
    EXPECT_THAT(content::playTimelines(engine, "tower"),
                ElementsAre("tower, TimelineDirector of 'bell', rign 3: nobody allows rign",
                            "tower, TimelineDirector of 'bell', ring loudly: has other arguments"));
}

TEST(ContentChecks, KnowWhatIsWrongWithAText) {
    const content::TextTable english{{"btn_buy", "Buy"}, {"btn_sell", "Sell"}, {"msg_sold", "{0} sold"}};
    // Each table breaks one rule and keeps the others. The second drops the {0} that the English
    // text has; the third has a button text of seven characters, which is told as one too long.
    const std::pair<content::TextTable, const char*> cases[] = {
        {{{"btn_buy", "买"}, {"msg_sold", "卖出{0}"}}, "btn_sell: missing"},
        {{{"btn_buy", "买"}, {"btn_sell", "卖"}, {"msg_sold", "卖出"}}, "msg_sold: does not fill in the same"},
        {{{"btn_buy", "全部都买下来吧"}, {"btn_sell", "卖"}, {"msg_sold", "卖出{0}"}}, "too long for a button by 1"},
        {{{"btn_buy", "买<b>"}, {"btn_sell", "卖"}, {"msg_sold", "卖出{0}"}}, "tags do not fit"},
        {{{"btn_buy", "<color=icy>买</color>"}, {"btn_sell", "卖"}, {"msg_sold", "卖出{0}"}},
         "there is no colour 'icy'"},
        {{{"btn_buy", "买,"}, {"btn_sell", "卖"}, {"msg_sold", "卖出{0}"}}, "half-width punctuation"},
    };
    // ElementsAre() with a single matcher wants exactly one fault, so a table that breaks a second
    // rule by accident fails too.
    for (auto& [chinese, fault] : cases)
        EXPECT_THAT(content::checkTexts(english, chinese, DisplayLanguage::ChineseSimplified),
                    ElementsAre(HasSubstr(fault)));
}

TEST(ContentChecks, KnowWhatIsWrongWithAStory) {
    using Story = CampaignScript::Story;
    // Static, so that the lambdas in the table can use it without a capture; with one they would
    // not turn into the plain function pointers that the table holds. It gives a reference into
    // the story, so that changes last, and counts on a line "boss_1" being there.
    static auto boss = [](Story& story) -> auto& {
        return *std::ranges::find(story.lines, "boss_1", &CampaignScript::Line::text);
    };
    const std::pair<void (*)(Story&), const char*> cases[] = {
        {[](Story& story) { story.lines.pop_back(); }, "nobody shows"},
        {[](Story& story) { story.lines.push_back({.text = "postscript"}); }, "there is no text sk03_postscript"},
        {[](Story& story) { boss(story).seconds = 0.5f; }, "sk03_boss_1 cannot be read in its time"},
        {[](Story& story) { boss(story).speaker = "parrot"; }, "there is no speaker parrot"},
        {[](Story& story) { story.conversations[0].until = {}; }, "it can end before the mission takes over"},
        {[](Story& story) { story.conversations[0].passes = {"10"}; }, "#10 never comes"},
        {[](Story& story) { story.conversations.clear(); }, "which parts of its dialogue sk03 plays"},
    };
    for (auto& [spoil, fault] : cases) {
        // A script of its own for each case, since spoil() changes it in place and the next case
        // has to begin with an unspoiled one.
        CampaignScript script = CampaignScript::instance();
        spoil(script.missions.at("sk03"));
        // Unlike with the texts above, further faults may stand beside the expected one.
        EXPECT_THAT(content::checkScript(script), testing::Contains(HasSubstr(fault)));
    }
}

/// The tool itself, among resources in which somebody has made mistakes.
struct ContentTool : testing::Test {
    // Changes the first place where the text stands. When it stands nowhere, the ASSERT leaves
    // just this method: the failure is noted, the file stays as it was and the test goes on.
    void replace(const std::string& resource, const std::string& before, const std::string& after) {
        const ProgramCopy::Path file = tool.folder / "resources" / resource;
        std::string text = ProgramCopy::contentOf(file);
        const size_t at = text.find(before);
        ASSERT_NE(at, text.npos) << resource << " has no " << before;
        std::filesystem::remove(file);  // only the link to it
        // Had the link stayed, this would write into the file that it shares. The stream is a
        // temporary, so it is closed at the end of this statement and the text is there before the
        // tool runs.
        std::ofstream(file) << text.replace(at, before.size(), after);
    }
    // GoogleTest makes a new fixture for each test and with it a new ProgramCopy, so mistakes do
    // not pass from one test to the next.
    const ProgramCopy tool{"content"};
};

TEST_F(ContentTool, TellsEachMistakeInOneLine) {
    static constexpr const char *turrets = "Defaults/defaultTurrets.json", *modules = "Defaults/defaultAbilities.json",
                                *ships = "Defaults/npcShips.json", *texts = "Defaults/defaultStrings.json",
                                *mission = "Levels/Missions/test_mission.json",
                                *enemies = "Defaults/Outlaws/Enemy/Ship/enemy_raider.json",
                                *drift = "Defaults/Outlaws/Obstacle/ice.json", *map = "Maps/Campaign/e0m0.json",
                                *dialogue = "Levels/Scenarios/outlaws_fetch_scenario_1.xml";
    // The mistakes pile up in one copy, so each has to leave the later ones the text they look
    // for. The mission shows how: its second change keeps "enemies": [ and puts a raider behind
    // it, so the third finds the same text again and sets the friendlies before it. In the ships,
    // cutting "0." leaves the digits that followed, and 18 is what the tool complains of.
    static constexpr struct {
        const char *resource, *before, *after, *told;
    } mistakes[] = {
        {turrets, "\n  ]", R"(, {"extends": "player_turret_flak", "range": 80}])",
         "Defaults/defaultTurrets.json: player_turret_flak: another record has the same id"},
        {modules, R"("en": "Long Stride", )", "",
         "Defaults/defaultAbilities.json: ability_speed_active.display._name: missing in English"},
        {modules, R"("apCost": 40)", R"("apCost": 400)",
         "ability_turret_burst: not every ship can have the power that it costs"},
        {ships, R"("armorDmgResist": 0.)", R"("armorDmgResist": )",
         "Defaults/npcShips.json: enemy_raider: ship.armorDmgResist: 18 is no part of 1"},
        {texts, R"("btn_buy_item": )", R"("btn_buy_item": "Take", "btn_buy_item": )",
         R"(Defaults/defaultStrings.json: "btn_buy_item" stands there twice, and only the last one would count)"},
        {mission, R"("map": ["Components/OutlawsMissionController"])", R"("map": [])",
         "Levels/Missions/test_mission.json: has no map"},
        {mission, R"("enemies": [)", R"("enemies": [{"extends": "enemy_raider", "maxHp": 1}, )",
         "Levels/Missions/test_mission.json: enemies[0]: its maxHp is not above 1"},
        {mission, R"("enemies": [)",
         R"("friendlies": [{"extends": "friendly_talon", "turretLoadout": [{}, {"prefabName": "player_turret_flek"}]}], "enemies": [)",
         "Levels/Missions/test_mission.json: friendlies[0]: there is no player_turret_flek"},
        {enemies, R"("extends": "enemy_raider")", R"("extends": "enemy_rider")",
         "Defaults/Outlaws/Enemy/Ship/enemy_raider.json: enemies[0]: there is no 'enemy_rider' to extend; in the same "
         "list it has to stand above"},
        {drift, R"("minSpawnDelay": 5)", R"("minSpawnDelay": 50)",
         "Defaults/Outlaws/Obstacle/ice.json: drift.minSpawnDelay: 50 is above its maxSpawnDelay"},
        {"Defaults/Outlaws/Pickup/repairs.json", R"("pickup":)", R"("obstacle":)",
         "Defaults/Outlaws/Pickup/repairs.json: has nothing of what is drawn from Defaults/Outlaws/Pickup/"},
        {drift, R"("ice_1")", R"("iec_1")", "Defaults/Outlaws/Obstacle/ice.json: there is no iec_1 to drift in"},
        {"Levels/Runs/tutorial.json", R"("forwardNeighbors": { "3-0")", R"("forwardNeighbors": { "3-1")",
         "Levels/Runs/tutorial.json: 2-0 leads to 3-1, which is not there"},
        {map, R"("turretLoadout": [], )", "",
         "e0m0.json: E0M0Controller.designator[0]: there is no mount for its last gun"},
        {dialogue, R"(id="start")", R"(id="begin")",
         "Levels/Scenarios/outlaws_fetch_scenario_1.xml #start: there is no such block, so nothing is said"},
    };
    std::vector<std::string> told;
    for (auto& mistake : mistakes) {
        replace(mistake.resource, mistake.before, mistake.after);
        // The tool indents its faults by two spaces, which is also how they are picked out below.
        told.push_back(std::string("  ") + mistake.told);
    }
    std::istringstream said(tool.run("json catalogue missions dialogues").said);
    std::vector<std::string> faults;
    for (std::string line; std::getline(said, line);)
        if (line.starts_with("  ")) faults.push_back(line);  // the others name the checks
    // Lines and mistakes are paired one to one in any order. A mistake that is told twice or
    // brings a second fault along fails just like one that is missed.
    EXPECT_THAT(faults, testing::UnorderedElementsAreArray(told));
}

TEST_F(ContentTool, NamesTheListInWhichSomethingUnknownIsExtended) {
    // Earlier mistakes stay in the copy from round to round, and the output has to begin with the
    // newest. So the lists go against the order of reading; the other way round, an old mistake
    // would be met first.
    for (const char* list : {"Turrets", "Projectiles", "Ships"}) {  // the last one is read first
        const std::string file = std::string("Defaults/default") + list + ".json";
        // The first bracket opens the list, so the new record gets the index 0. The dots around
        // the 0 in the pattern stand for its brackets.
        replace(file, "[", R"([{"extends": "player_turret_flek"}, )");
        EXPECT_THAT(tool.run("catalogue").said,
                    testing::ContainsRegex("^content: " + file + ": [a-z]+.0.: there is no 'player_turret_flek'"));
    }
}
