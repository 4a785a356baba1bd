/*
 * Reads the game's real data files and checks that they fit together: catalogues, texts, episodes
 * and missions. The first test calls DefaultsService::init, and the others go straight to the
 * lookups. Language and log sink are shared by the process, so the test that changes them puts
 * them back. Since the data itself is under test, renaming a file, a key or a ship can make these
 * tests fail without any change to code.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <regex>

#include "engine/base/log.h"
#include "engine/files/resources.h"
#include "foundation/defaults_service.h"
#include "foundation/records/episode.h"
#include "foundation/records/fighter.h"
#include "foundation/records/fleet_rank.h"
#include "foundation/records/game_settings.h"
#include "foundation/records/mission.h"
#include "foundation/records/player_profile.h"
#include "foundation/records/support_power.h"

namespace defaults_test {
using namespace testing;

TEST(Defaults, AllFilesAreRead) {
    DefaultsService::init();
    EXPECT_EQ(DefaultsService::defaultShips().front().getMaxHp(), 1000);
    EXPECT_EQ(DefaultsService::defaultPlayerProfile().currentShip, "player_orca");
    EXPECT_FALSE(DefaultsService::defaultFighters().empty());
    EXPECT_FALSE(DefaultsService::defaultSupportPowers().empty());
    EXPECT_FALSE(DefaultsService::defaultFleetRanks().empty());
}
TEST(Defaults, TextsComeInThePlayersLanguage) {
    std::vector<std::string> warnings;
    auto before = std::exchange(logSink, [&](LogLevel, const std::string& line) { warnings.push_back(line); });
    // The arguments fill the places of the text in their order.
    EXPECT_EQ(DefaultsService::getDefaultString("title_item_level_long", {"3", "10"}), "Level 3 of 10");
    currentLanguage = DisplayLanguage::ChineseSimplified;
    EXPECT_EQ(DefaultsService::getDefaultString("title_unknown"), "未知");
    // Texts that were found leave no warning, so the single one expected below comes from the
    // missing key. It names the key and the file of the language in use.
    EXPECT_EQ(warnings.size(), 0);
    EXPECT_EQ(DefaultsService::getDefaultString("title_nowhere"), "");
    EXPECT_THAT(warnings, ElementsAre(HasSubstr("'title_nowhere' in Defaults/defaultStrings_zh_cn")));
    EXPECT_FALSE(DefaultsService::isDefaultString("title_nowhere"));
    // Back to English, and to the old sink, since the one above writes into a local list.
    currentLanguage = DisplayLanguage::English;
    logSink = before;
}

TEST(Defaults, HaveEveryTextThatCodeAsksFor) {
    // By its key, in what the player is asked, and on buttons. Where something is added, it is the beginning of
    // several.
    const std::regex asks(R"rx((?:getDefaultString\(|\.(?:title|text) = |(?="btn_))"([a-z]+_\w*[a-z0-9])"[,;)}])rx");
    // The path is relative, so the tests must be started in the folder that holds src; otherwise
    // the iterator throws.
    for (auto& entry : std::filesystem::recursive_directory_iterator("src")) {
        if (!entry.is_regular_file()) continue;
        std::ifstream in(entry.path());
        // The matches point into this string, so it has to outlive the loop over them.
        std::string text{std::istreambuf_iterator(in), {}};
        for (std::sregex_iterator found(text.begin(), text.end(), asks), end; found != end; ++found)
            EXPECT_TRUE(DefaultsService::isDefaultString((*found)[1])) << entry.path() << " asks for " << (*found)[1];
    }
}

TEST(Resources, AreNamedFolderByFolder) {
    // The names come without their ending and in alphabetical order. A folder without such files
    // gives an empty list, while one that does not exist throws.
    EXPECT_THAT(resources::names("Defaults/Outlaws/Pickup", ".json"), ElementsAre("ammunition", "repairs", "supplies"));
    EXPECT_THAT(resources::names("Defaults/Outlaws", ".json"), IsEmpty()) << "what lies deeper is not in it";
    EXPECT_THROW(resources::names("Defaults/Nowhere", ".json"), std::runtime_error);
}

TEST(Defaults, EpisodesOpenTheirMissions) {
    for (const Episode& episode : DefaultsService::defaultEpisodes()) {
        std::vector<Mission> missions = episode.missions();
        // If an item of the episode could not be loaded as a mission, the two counts would differ.
        EXPECT_EQ(missions.size(), episode.missionItems.size()) << episode.id;
        for (auto& mission : missions) EXPECT_NE(mission.display.names.current(), "");
    }
    const Episode& first = DefaultsService::defaultEpisodes().front();
    EXPECT_TRUE(first.missions()[0].isUnlocked);
    EXPECT_EQ(first.missions()[0].nextMission()->assetPath, "Levels/Missions/e0m1/e0m1");
    // The last mission has no next one, and a path without a file gives an empty result too, so
    // callers must check before they use either.
    EXPECT_FALSE(first.missions().back().nextMission());
    EXPECT_FALSE(Mission::fromJson("Levels/Missions/none"));
}

TEST(Defaults, MissionsOfOutlawsTakeTheirShipsFromTheCatalogue) {
    // The path is that of a single ship and not of a mission; what comes back is a mission with
    // that ship as its first enemy, its turrets filled in.
    auto hawks = *Mission::fromJson("Defaults/Outlaws/Enemy/Ship/enemy_hawk");
    EXPECT_EQ(hawks.enemies.front().prefabName, "enemy_hawk");
    EXPECT_GT(hawks.enemies.front().turretLoadout.size(), 3);
    // fromJson takes a path without its ending, so the five characters of ".json" are cut off.
    for (auto& file : resources::list("Defaults/Outlaws", ".json"))
        EXPECT_TRUE(Mission::fromJson(file.substr(0, file.size() - 5)));
}
}  // namespace defaults_test
