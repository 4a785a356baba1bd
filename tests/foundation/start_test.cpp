/*
 * Runs the game as a separate process from a copied folder and judges it by exit code, output and
 * saves. The fixture fills a save folder inside that copy, a test spoils a resource or a save, and
 * the started game has to refuse with a reason or cope with it. This process and the game compete
 * for the same save folder, so a test that wants the game to get past that point first lets go of
 * it with useFolder({}). Afterwards the files are compared, or read again through the services.
 */
#include <gmock/gmock.h>

#include <fstream>

#include "engine/files/base64.h"
#include "engine/files/text_stream.h"
#include "foundation/defaults_service.h"
#include "foundation/records/data_dto.h"
#include "foundation/records/game_settings.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/records/player_profile.h"
#include "foundation/records/projectile.h"
#include "foundation/records/turret.h"
#include "saves_fixture.h"
#include "tests/program_copy.h"

namespace start_test {
namespace fs = std::filesystem;
using namespace testing;

static std::string contentOf(const fs::path& path) { return ProgramCopy::contentOf(path); }

/// The game itself, started as players start it, with resources that a test may spoil. Its saves lie where this process
/// can open them, too.
struct StartTest : SavesTest {
    // Prepares the saves that the started game will find. The small resolution and scale keep the
    // drawing cheap, since the game really goes as far as its first scene.
    StartTest() {
        useFolder(saves);
        restart();
        GameSettings quick = PrefsService::gameSettings();
        quick.graphics = {.resolution = {640, 360, 60}, .resolutionScale = 0.2f};
        PrefsService::setGameSettings(quick);
        PrefsService::updateCurrency(ResourceType::Money, 1);
    }
    // Runs before the members are destroyed, so the services no longer use the folder when `game`
    // goes.
    ~StartTest() override { useFolder({}); }

    /// Up to the first scene, on a screen that nobody sees.
    ProgramCopy::Outcome start() {
        // The -u options remove the variables that lead to a real display, and SDL is told to use
        // drivers without screen and sound. XDG_DATA_HOME is the parent of `saves`: the game adds
        // "Orvik" itself. The quotes keep a path with spaces in one piece.
        return game.run(
            "--check", "-u DISPLAY -u WAYLAND_DISPLAY SDL_VIDEODRIVER=offscreen SDL_AUDIODRIVER=dummy XDG_DATA_HOME='" +
                           (place / "data").string() + "'");
    }
    /// Everything in the folder of the saves, with its content.
    std::map<std::string, std::string> allSaves() const {
        // Keyed by path, so comparing two of these maps notices files that were added, removed or
        // changed.
        std::map<std::string, std::string> all;
        for (auto& entry : fs::recursive_directory_iterator(saves))
            if (entry.is_regular_file()) all[entry.path().string()] = contentOf(entry.path());
        return all;
    }
    // A refused start has three marks: exit code 1, the reason somewhere in the output, and saves
    // that are the same byte for byte as before. The maps are compared inside EXPECT_TRUE, so a
    // difference does not print whole saves.
    void expectFailure(const std::string& reason, const std::string& what) {
        auto before = allSaves();
        ProgramCopy::Outcome outcome = start();
        EXPECT_EQ(outcome.code, 1) << what;
        EXPECT_THAT(outcome.said, HasSubstr(reason)) << what;
        EXPECT_TRUE(allSaves() == before) << what;
    }
    /// While the test has put something else in the place of a resource, or nothing.
    void expectFailureWith(const std::optional<std::string>& content, const std::string& resource,
                           const std::string& reason) {
        // The original is moved aside and not overwritten, and moved back at the end, where it
        // replaces whatever was put in its place. An empty optional leaves the resource missing,
        // while an empty string would create an empty file.
        const fs::path file = place / "resources" / resource;
        fs::rename(file, place / "away");
        // The temporary stream is closed at the end of this statement, so the content is on disk
        // before the game starts.
        if (content) std::ofstream(file) << *content;
        expectFailure(reason, resource);
        fs::rename(place / "away", file);
    }

    // Initialised in this order, each from the one before, so the order of declaration matters.
    const ProgramCopy game{"orvik"};
    const fs::path place = game.folder;
    const fs::path saves = place / "data/Orvik";
};

// The folder is released first, or the game would stop because of the other process and not
// because of the resource. Each file is tried twice: absent, which has to be called missing, and
// cut to half its length, which has to be called damaged.
TEST_F(StartTest, WithoutAWholeResourceSaysWhichAndTouchesNoSave) {
    useFolder({});
    for (const char* file :
         {"Defaults/defaultShips.json", "Defaults/Outlaws/SectorNames.txt", "Components/SceneLoadingService.json",
          "Prefabs/Ships/Player/player_orca.json", "Music/results.ogg"}) {
        expectFailureWith({}, file, file + std::string(" is missing"));
        const std::string whole = contentOf(fs::path("resources") / file);
        expectFailureWith(whole.substr(0, whole.size() / 2), file, file + std::string(" is damaged"));
    }
}

// These resources are present but useless, and the reason has to name what could not be made of
// them. For instance, "{}" is valid JSON for the menu, yet holds no MainMenu.
TEST_F(StartTest, WithoutAMenuSaysWhyAndWritesNothing) {
    useFolder({});
    // Gives a start something to write, so one that repairs saves before it knows that it can go
    // on shows up as a change.
    std::ofstream(saves / "PlayerData/1.orvik") << R"({"ships":[]})";  // the next good start puts it right
    for (auto [content, file, reason] : {std::tuple{"", "Defaults/defaultTurrets.json", "defaultTurrets.json"},
                                         {"", "Interface/theme.json", "theme.json"},
                                         {"{}", "Interface/screens/menu.json", "MainMenu"},
                                         {"", "Scenes/MenuScene.json", "MenuScene"},
                                         {"", "Shaders/model.glsl", "shader model"}}) {
        // Padded with spaces to the size of the real file, so the size does not give the change
        // away and the content itself has to fail.
        std::string sameLength = content;
        sameLength.resize(fs::file_size(fs::path("resources") / file), ' ');
        expectFailureWith(sameLength, file, reason);
    }
}

// Here the folder is deliberately kept, so the game finds it in use and has to leave. This process
// can still save afterwards. Once it lets go, the same start succeeds and changes no file.
TEST_F(StartTest, BesideAnotherGameLeavesTheSavesToIt) {
    IOService::files().finish();
    expectFailure("already running", "a second game");
    PrefsService::updateCurrency(ResourceType::Money, 1'000'000);
    useFolder({});
    auto saved = allSaves();
    EXPECT_EQ(start().code, 0);
    EXPECT_TRUE(allSaves() == saved) << "a mere start uses up no backup";
}

/// Whatever is in a save, the game starts, and with numbers that it can reckon with.
TEST_F(StartTest, SurvivesSavesThatNoGameHasWritten) {
    // The largest int, so that adding anything to it without a limit would overflow.
    constexpr int most = std::numeric_limits<int>::max();
    Ship ship = PrefsService::currentPlayerShip();
    ship.display.level = ship.statUpgradeLevels[ShipStat::MaxHp] = most;
    for (auto& [name, item] : ship.ammoLoadout) item.ammoCount = most;
    Projectile missile = PrefsService::playableProjectiles()[0];
    missile.display.level = most;
    std::vector<OwnedTurret> turrets = DefaultsService::defaultTurretsOwned();
    turrets[0].level = most;
    // All share one prefab name but have different ids, so they cannot be taken for duplicates.
    // Together with the defaults they exceed 100'000, and at most 10'000 may be left.
    for (int i = 0; i < 100'000; ++i)
        turrets.push_back({.prefabName = turrets[0].prefabName, .itemId = std::to_string(i)});
    PlayerProfile profile = PrefsService::playerProfile();
    profile.stats.projectileHits = most;
    profile.fuel.balance = 1e30;
    Ship enemy{.escapePodCount = most, .lootLoadout = {{{Loot::moneyPickup, {.chance = 1, .count = most}}}}};
    Outlaws::Session run{.currentSector = Outlaws::Sector{.map = {{.mission = Mission{.enemies = {enemy}}}}}};
    GameSettings settings = PrefsService::gameSettings();
    settings.graphics.uiScale = 50;
    settings.graphics.resolution = {100'000, 100'000, 60};
    settings.audio.musicVolume = 1e30f;
    // Brackets that open 200'000 levels and never close, which a parser that calls itself for each
    // level could not survive on an ordinary stack.
    const std::string deep(200'000, '[');
    auto write = [&](const std::string& name, const std::string& content) {
        IOService::files().write("PlayerData/" + name, content);
    };
    // This save takes the encoded form, BSON in Base64 in a text stream, while the others are
    // plain JSON, so both ways of reading are covered.
    write("0.orvik", toTextStream(toBase64(toBson(profile))));
    write("1.orvik", toJson(DataDto<Ship>{{ship}}, JsonStyle::Compact));
    write("2.orvik", toJson(DataDto<Projectile>{{missile}}, JsonStyle::Compact));
    write("4.orvik", toJson(DataDto<OwnedTurret>{turrets}, JsonStyle::Compact));
    write("5.orvik", deep);
    write("6.orvik", R"({"of another version":)" + deep);
    write("8.orvik", toJson(run, JsonStyle::Compact));
    write("settings.json", toJson(settings, JsonStyle::Compact));
    // Released only after the last write, so the game can open the folder and finds everything in
    // it.
    useFolder({});
    EXPECT_EQ(start().code, 0);
    EXPECT_TRUE(fs::exists(saves / "PlayerData/5.orvik.damaged"));

    // Takes the folder back and reads the same saves through the services, where each excessive
    // number has to come out limited.
    useFolder(saves);
    ship = PrefsService::currentPlayerShip();
    EXPECT_LT(ship.getMaxHp(), 1e6f);
    EXPECT_LT(ship.ammoLoadout.begin()->second.ammoCount, 1000);
    EXPECT_LE(PrefsService::playableProjectiles()[0].display.level, missile.upgrade.maxLevel);
    EXPECT_LE(PrefsService::playableTurretsOwned().size(), 10'000u);
    const Turret* turret = PrefsService::getOwnedTurret(turrets[0].itemId);
    EXPECT_EQ(turret->display.level, turret->upgrade.maxLevel);
    // Being limited is not enough: half the range has to remain, so that the count can go on
    // growing.
    EXPECT_LT(PrefsService::playerProfile().stats.projectileHits, most / 2);
    EXPECT_EQ(PrefsService::playableFuel().balance, Fuel::MAX);
    // at() throws when an entry is absent, so the run has to keep its map, mission and enemy and
    // not just lose them along with the bad numbers.
    enemy = PrefsService::playableOutlawsSession().currentSector->map.at(0).mission->enemies.at(0);
    EXPECT_LT(std::max(enemy.escapePodCount, enemy.lootLoadout.items[Loot::moneyPickup].count), 1000);
    EXPECT_LT(PrefsService::gameSettings().graphics.uiScale, 2);
    EXPECT_EQ(PrefsService::gameSettings().audio.musicVolume, 1);
}

}  // namespace start_test
