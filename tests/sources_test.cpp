#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <ranges>
#include <regex>

#include "engine/sound/clips.h"

namespace fs = std::filesystem;

/// Calls `check` wherever the pattern is found below src/, with the file's path from there and the pattern's first
/// group.
static void eachFound(const std::regex& pattern,
                      const std::function<void(const std::string& file, const std::string& found)>& check) {
    for (auto& entry : fs::recursive_directory_iterator("src")) {
        if (!entry.is_regular_file()) continue;
        std::ifstream in(entry.path());
        for (std::string line; std::getline(in, line);)
            for (std::sregex_iterator found(line.begin(), line.end(), pattern), end; found != end; ++found)
                check(fs::relative(entry.path(), "src"), (*found)[1]);
    }
}

static void eachInclude(const std::function<void(const std::string& file, const std::string& included)>& check) {
    static const std::regex include(R"(#include ["<]([^">]+)[">])");
    eachFound(include, check);
}

static std::string folderOf(const std::string& path) { return path.substr(0, path.find('/')); }

/// Each folder uses those before it, and never one behind it.
TEST(Sources, NoIncludePointsToAHigherFloor) {
    const std::vector<std::string> floors{"engine",  "foundation", "combat",   "ships",     "weapons",
                                          "npc",     "abilities",  "battle",   "battle_ui", "hangar",
                                          "outlaws", "missions",   "campaign", "menus",     "devtools"};
    auto floorOf = [&](const std::string& path) { return std::ranges::find(floors, folderOf(path)) - floors.begin(); };
    eachInclude([&](const std::string& file, const std::string& included) {
        if (file.find('/') == std::string::npos) return;  // main.cpp knows all
        ASSERT_LT(floorOf(file), std::ssize(floors)) << file << " lies in a folder without a floor";
        if (floorOf(included) < std::ssize(floors))
            EXPECT_LE(floorOf(included), floorOf(file)) << file << " includes " << included;
    });
}

/// The parts of the engine work hand in hand. On all other floors, folders side by side have an order, too.
TEST(Sources, FoldersOfAFloorDoNotIncludeEachOther) {
    std::map<std::pair<fs::path, fs::path>, std::string> uses;  // and which file does
    eachInclude([&](const std::string& file, const std::string& included) {
        const fs::path user = fs::path(file).parent_path(), used = fs::path(included).parent_path();
        const fs::path floor = user.parent_path();
        if (!floor.empty() && folderOf(file) != "engine" && user != used && floor == used.parent_path())
            uses[{user, used}] = file;
    });
    ASSERT_FALSE(uses.empty());
    // Without those that use no other, and those that no other uses, only circles are left.
    auto users = uses | std::views::keys | std::views::keys;
    auto used = uses | std::views::keys | std::views::values;
    while (std::erase_if(uses, [&](auto& use) {
        return !std::ranges::count(users, use.first.second) || !std::ranges::count(used, use.first.first);
    })) {}
    for (auto& [folders, file] : uses) ADD_FAILURE() << file << " includes something of " << folders.second;
}

TEST(Sources, TheCoreOfTheEngineStandsAlone) {
    const std::regex core("engine/(base|math|time|data|files)/.*"), above("engine/(?!base|math|time|data|files).*");
    eachInclude([&](const std::string& file, const std::string& included) {
        if (std::regex_match(file, core))
            EXPECT_FALSE(std::regex_match(included, above)) << file << " includes " << included;
    });
}

TEST(Sources, LibrariesStayInsideTheEngine) {
    const std::regex libraries(
        "(glm|nlohmann|SDL|epoxy|curl|tweeny)/.*|(bt|SDL|pugi|png|hb|ft2).*|engine/data/json_values.h");
    eachInclude([&](const std::string& file, const std::string& included) {
        if (!file.starts_with("engine/"))
            EXPECT_FALSE(std::regex_match(included, libraries)) << file << " includes " << included;
    });
}

/// Folders begin with a capital, and what ends in a line is the beginning of several names.
TEST(Sources, EverySoundThatTheyNameIsThere) {
    static const std::regex sound(R"re("((?:Sound|Music|Voices)/(?:[A-Z]\w*/)*[a-z]\w*[a-z0-9])")re");
    Clips clips;
    int named = 0;
    eachFound(sound, [&](const std::string& file, const std::string& name) {
        ++named;
        EXPECT_FALSE(clips.versions(name).empty()) << file << " plays " << name;
    });
    EXPECT_GT(named, 50);
}
