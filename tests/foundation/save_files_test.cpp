/*
 * Holds the save files to their stored form and lets the save services work on a real folder. The
 * golden tests write a sample record, compare the bytes with a stored twin, then put the twin in
 * its place and read that back. The disk tests begin with a player whose files are already
 * written, change or remove those files by hand, and start again to see what the services make of
 * them. What is on the disk can be relied on only after the file queue has finished, and memory
 * has to be forgotten before a changed file counts.
 */
#include <fstream>

#include "engine/files/base64.h"
#include "engine/files/resources.h"
#include "engine/files/text_stream.h"
#include "engine/interface/texts.h"
#include "foundation/defaults_service.h"
#include "foundation/records/ability.h"
#include "foundation/records/data_dto.h"
#include "foundation/records/fleet_rank.h"
#include "foundation/records/game_settings.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/records/player_profile.h"
#include "foundation/records/projectile.h"
#include "foundation/records/support_power.h"
#include "foundation/records/turret.h"
#include "saves_fixture.h"
#include "tests/other_threads.h"

namespace save_files_test {
namespace fs = std::filesystem;
using DataFile = PrefsData::DataFile;

// Binary mode keeps line ends as they are, so the comparison is byte for byte. A file that cannot
// be opened gives an empty string, so a golden file that is missing shows up as a failed
// comparison and not as an exception.
static std::string contentOf(const fs::path& path) {
    std::ifstream in(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
}

/// Players' files of today have to be readable for ever.
struct GoldenTest : SavesTest {
    // The flag decides which of the two paths PrefsData uses, so one call covers both forms. The
    // round with false comes last, and the flag stays false afterwards: tests that go on with
    // file.compact after this call depend on that order.
    template <class T> void check(const DataFile& file, const T& sample) {
        for (bool isReadable : {true, false}) {
            Constants::isEditorOrDebug = isReadable;
            std::string path = isReadable ? file.readable : file.compact;
            // Only the file name leads to the twin, so two saved files of the same name in
            // different folders would share one.
            std::string golden = contentOf("tests/foundation/golden" / fs::path(path).filename());
            PrefsData::write(file, sample);
            EXPECT_EQ(*IOService::files().read(path), golden)
                << path << " is written otherwise. Its twin in tests/foundation/golden gets what is new; what is there "
                << "keeps its name, or players lose it";
            // From here on the stored bytes are what is read, not those just written. The reading
            // half is therefore a check of its own, even when the comparison above has failed.
            IOService::files().write(path, golden);
            auto read = PrefsData::read<T>(file);
            EXPECT_TRUE(read && equal(*read, sample)) << path;
        }
    }
    // The default record beside the sample puts the untouched value of each field into the golden
    // file too, so a changed default is noticed as well as a changed name.
    template <class T> void checkList(const std::string& name, const std::string& number, const T& sample) {
        check(DataFile::progress(name, number), DataDto<T>{{sample, T()}});
    }
};

TEST_F(GoldenTest, TheProfile) {
    PlayerProfile profile{.name = "Captain", .currentShip = "player_orca"};
    // The kits have a balance of 0 so that an entry without any amount also has to survive writing
    // and reading.
    profile.currencies = {{ResourceType::Money, 4000.5}, {ResourceType::UpgradeKit, 0}};
    // The half second at the end shows whether fractions of a second are kept.
    profile.fuel = {50, {*DateTime::fromText("2026-12-26T06:48:29.500Z")}};
    profile.stats.damageDealt = 1e6;
    profile.stats.shipsUsed = {{"player_sparrow", 3}};
    profile.outlaws.best.sectors = 2;
    DataFile file{"PlayerData/PlayerProfileData.json", "PlayerData/0.orvik", true};
    check(file, profile);
    // The compact form has three layers, taken off from the outside in: text stream, base64, BSON.
    // What is read here is the golden content that check() left in the file.
    std::string bson = fromBase64(fromTextStream(*IOService::files().read(file.compact)));
    EXPECT_TRUE(equal(fromBson<PlayerProfile>(bson), profile));
    // Cuts the record at each length from 0 to one byte short of the whole. All of these must
    // throw, since a save that was cut off would otherwise pass for a profile with less in it.
    for (size_t length = 0; length < bson.size(); ++length)
        EXPECT_ANY_THROW(fromBson<PlayerProfile>(bson.substr(0, length))) << length;
    IOService::files().write(file.compact, contentOf("tests/foundation/golden/0_with_time_as_text.orvik"));
    EXPECT_TRUE(equal(*PrefsData::read<PlayerProfile>(file), profile)) << "the first saves told the time as a text";
}

TEST_F(GoldenTest, TheCatalogue) {
    Ship ship{.prefabName = "player_orca"};
    ship.isUnlocked = true;
    ship.statUpgradeLevels = {{ShipStat::MaxHp, 2}};
    ship.display = {
        .shipClass = {{DisplayLanguage::English, "Frigate"}, {DisplayLanguage::ChineseSimplified, "护卫舰"}},
        .type = ShipType::Frigate};
    ship.display.name = "Gull";
    ship.display.level = 4;
    ship.display.veterancy = Veterancy::Ace;
    ship.subsystemsBaseMaxHp = {{SubsystemType::Engines, 100}};
    ship.lootLoadout.items = {{"pickup_money", {.chance = 0.5f, .count = 1, .minRarity = ItemRarity::Rare}}};
    ship.ammoLoadout = {{"player_missile_standard", {.ammoCount = 12, .index = 1}}};
    // The empty second entry is a slot without a gun. It has to stay in the list, or the slots
    // after it would move up.
    ship.turretLoadout = {{.itemId = "a gun", .prefabName = "player_turret_flak"}, {}};
    ship.abilityLoadout = {
        {.isUnique = true, .type = AbilityModuleType::Passive, .itemId = "a module", .prefabName = "ability_perk"}, {}};
    checkList("ShipData", "1", ship);

    Projectile missile{.isPurchased = true,
                       .prefabName = "player_missile_ion",
                       .display{.level = 2},
                       .maxDamage = 0.1f,
                       .countAsCombo = false};
    missile.subsystemDmgBiases = {SubsystemType::Reactor};
    checkList("ProjectileData", "2", missile);

    Turret turret{.isUnlocked = true,
                  .prefabName = "player_turret_flak",
                  .display{.rarity = ItemRarity::Rare},
                  .range = 0,
                  .upgrade{.baseCost = 100}};
    checkList("TurretsData", "3", turret);
    checkList("AbilitiesData", "6",
              Ability{.prefabName = "ability_perk", .isUnique = true, .type = AbilityModuleType::Hybrid, .apCost = 20});
    checkList("SupportPowersData", "9",
              SupportPower{.prefabName = "repair", .spCost = 3, .type = SupportPowerType::Reinforcement});
}

TEST_F(GoldenTest, WhatThePlayerHasAndDid) {
    // The values go by position, so a new member in the middle of the record shifts them.
    checkList("TurretsData2", "4",
              OwnedTurret{"player_turret_flak", "player_orca", "a gun", 3, ItemRarity::Elite, true});
    checkList("AbilitiesData2", "7", OwnedAbility{"ability_perk", "", "a module", false});
    Episode episode{.id = "episode_1", .names = {{DisplayLanguage::English, "Lamps"}}, .isAvailable = true};
    episode.missionItems = {{"Levels/Missions/e1m1/e1m1", 1200, true, true},
                            {"Levels/Missions/e1m2/e1m2", 0, true, false}};
    checkList("EpisodesData", "5", episode);
    FleetRank rank{
        .rank = 3, .unlockables = {{"player_talon", UnlockableType::Ship}}, .rewards = {{ResourceType::Money, 4000}}};
    rank.claimedRewards = rank.rewards;
    checkList("FleetRanksData", "10", rank);
}

TEST_F(GoldenTest, TheRunAndTheSettings) {
    Outlaws::Session run{
        .gameMode = OutlawsGameMode::OneShot, .totalMoney = 1e5, .currentShip = "player_orca", .currentShipHp = 512.5f};
    run.currentSector = {.name = "Ash", .threatLevel = 4, .currentLocation = "node_0"};
    // A broken and a negative coordinate, so that neither digits nor sign can get lost unnoticed.
    Outlaws::MapNode node{.nodeName = "node_0", .nodePos = Vector3(1.5f, 0, -2), .modifiers = {Outlaws::Modifier::SOS}};
    node.forwardNeighbors = {{"node_1", Vector3(3, 0, 4)}};
    run.currentSector->map = {node};
    // The session is a single record and not a list, so it goes to check() without the DataDto
    // around it.
    check(DataFile::progress("OutlawsSessionData", "8"), run);

    GameSettings settings{.language{DisplayLanguage::ChineseSimplified}};
    settings.audio.musicVolume = 0.7f;
    // Both forms have the same path, so they share one golden file: settings have to be written
    // alike for players and developers.
    const DataFile file{"PlayerData/settings.json", "PlayerData/settings.json"};
    check(file, settings);
    IOService::files().write(file.compact, contentOf("tests/foundation/golden/settings_compact.json"));
    EXPECT_TRUE(equal(*PrefsData::read<GameSettings>(file), settings)) << "the first versions left out what is 0";
}

// Walks from a type through its elements and fields and collects the text of each enum without
// enumCodes on the way. The types already met are told apart by their address; without them a type
// that contains itself would never come to an end.
static void gatherEnums(const ValueType& type, std::set<const ValueType*>& known, std::set<std::string>& enums) {
    if (!known.insert(&type).second) return;
    if (type.kind == ValueType::Kind::Enum && !type.enumCodes) enums.insert(type.enumText());
    if (type.element) gatherEnums(*type.element, known, enums);
    if (type.kind == ValueType::Kind::Record)
        for (auto& field : type.fields().list()) gatherEnums(*field.type, known, enums);
}

// The list names the record types that the golden tests above write. A new kind of saved record
// has to be added by hand, or its enums are left out of the comparison. One set of known types
// serves all of them, so shared types are walked once.
TEST_F(GoldenTest, TheNumbersOfEnums) {
    std::set<const ValueType*> known;
    std::set<std::string> enums;
    for (const ValueType* type :
         {&ValueTypeOf<PlayerProfile>::value, &ValueTypeOf<Ship>::value, &ValueTypeOf<Projectile>::value,
          &ValueTypeOf<Turret>::value, &ValueTypeOf<Ability>::value, &ValueTypeOf<SupportPower>::value,
          &ValueTypeOf<OwnedTurret>::value, &ValueTypeOf<OwnedAbility>::value, &ValueTypeOf<Episode>::value,
          &ValueTypeOf<FleetRank>::value, &ValueTypeOf<Outlaws::Session>::value, &ValueTypeOf<GameSettings>::value})
        gatherEnums(*type, known, enums);
    std::string all;
    // The set is sorted, so the text does not depend on the order in which the types were visited.
    for (const std::string& values : enums) all += values + "\n";
    EXPECT_EQ(all, contentOf("tests/foundation/golden/enums.txt"))
        << "players' files have the number of a value: a new one goes to the end, here and there, and none is removed";
}

/// A player with an upgrade and some money, whose files lie on the disk.
struct DiskTest : SavesTest {
    // The base class has just chosen files in memory; startAgain() moves on to the folder before
    // anything is changed. The money is then 7 above the default and the ship has level 3, two
    // values in two files that tests can tell from those of a new player. finish() brings the
    // files to the disk before the test looks at them.
    DiskTest() {
        startAgain();
        PrefsService::updateCurrency(ResourceType::Money, 7);
        Ship ship = PrefsService::currentPlayerShip();
        ship.statUpgradeLevels[ShipStat::MaxHp] = 3;
        PrefsService::updateInPlayableShips({ship});
        IOService::files().finish();
    }
    // The service leaves the folder first, so that nothing is written into it while it is being
    // removed.
    ~DiskTest() override {
        useFolder({});
        fs::remove_all(folder);
    }
    // Acts out a new start of the game. The folder has to be set first, because restart() reads
    // from it.
    void startAgain() {
        useFolder(folder);
        restart();
    }
    // The process number keeps test processes that run at the same time out of each other's
    // folder.
    fs::path folder = fs::temp_directory_path() / ("disk_test_" + std::to_string(getpid()));
};

TEST_F(DiskTest, OfADamagedSaveTheRestOfTheProgressStays) {
    fs::path profile = folder / "PlayerData/0.orvik";
    // The backup is spoilt as well, or the profile would come back from it. Each stream closes at
    // the end of its statement, so the text is on the disk before the game starts again.
    for (const char* ending : {"", ".backup"}) std::ofstream(profile.string() + ending) << "nonsense";
    startAgain();
    // The extra 7 are gone with the profile, while the ship's level lives in another file and
    // stays.
    EXPECT_TRUE(equal(PrefsService::playerProfile(), DefaultsService::defaultPlayerProfile()));
    EXPECT_EQ(PrefsService::currentPlayerShip().statUpgradeLevels.at(ShipStat::MaxHp), 3);
    IOService::files().finish();
    EXPECT_EQ(contentOf(profile.string() + ".damaged"), "nonsense");
    EXPECT_EQ(PrefsData::takeNotice().text, "msg_save_damaged");
}

TEST_F(DiskTest, WhatCannotBeReadIsNotReplaced) {
    fs::path ships = folder / "PlayerData/1.orvik";
    fs::rename(ships, ships.string() + ".away");
    fs::create_directory(ships);  // a file that is there and gives an error
    startAgain();
    EXPECT_EQ(takeLog().size(), 1u);
    PrefsData::Notice notice = PrefsData::takeNotice();
    EXPECT_EQ(notice.text, "msg_load_failed");
    EXPECT_EQ(notice.values.at(1), ui::plainText(ships));
    // The balance on the disk is still the default plus 7. If the payment of 7 below were written,
    // these bytes would change.
    const std::string purse = contentOf(folder / "PlayerData/0.orvik");
    PrefsService::updateInPlayableShips(PrefsService::playableShips());
    PrefsService::updateCurrency(ResourceType::Money, -7);
    IOService::files().finish();
    EXPECT_TRUE(fs::is_directory(ships));
    EXPECT_EQ(contentOf(folder / "PlayerData/0.orvik"), purse) << "nobody pays for what cannot be kept";
}

TEST_F(DiskTest, AMissingOrEmptyFileComesBackFromItsBackup) {
    const double before = PrefsService::playerCurrencies()[ResourceType::Money];
    const fs::path profile = folder / "PlayerData/0.orvik";
    // A file that is well formed in each layer but has no value in it, so decoding alone cannot
    // tell that it is of no use.
    const std::string nobody = toTextStream(toBase64(toBson(std::map<std::string, int>())));
    for (const std::string& left : {std::string(), nobody}) {
        // Adding 1 writes before + 1, and taking it away again makes that file the backup. The
        // start below must therefore find before + 1.
        for (double change : {1, -1}) {  // the backup is from between the two
            PrefsService::updateCurrency(ResourceType::Money, change);
            IOService::files().finish();
        }
        useFolder({});
        fs::remove(profile);
        if (!left.empty()) std::ofstream(profile) << left;
        startAgain();
        EXPECT_EQ(PrefsService::playerCurrencies()[ResourceType::Money], before + 1);
        EXPECT_EQ(PrefsData::takeNotice().text, "msg_save_damaged");
        // Brings the balance back to before, so that the second round begins like the first.
        PrefsService::updateCurrency(ResourceType::Money, -1);
        IOService::files().finish();
    }
}

TEST_F(DiskTest, SettingsMayBeDeletedAndHaveComments) {
    const fs::path file = folder / "PlayerData/settings.json";
    // Two writes with different volumes, so that an earlier content of 0.2 exists. Were it brought
    // back after the deletion, the settings would not equal the defaults.
    for (float volume : {0.2f, 0.3f}) {
        GameSettings settings = PrefsService::gameSettings();
        settings.audio.musicVolume = volume;
        PrefsService::setGameSettings(settings);
        IOService::files().finish();
    }
    useFolder({});
    const std::string text = contentOf(file);
    // The apostrophe and the single quotation mark would open a string if the comment were not
    // skipped first. The old text has to be read before this line, since opening the stream
    // empties the file.
    std::ofstream(file) << "// I'd \"like it quiet\n" << text;
    startAgain();
    EXPECT_EQ(PrefsService::gameSettings().audio.musicVolume, 0.3f);
    useFolder({});
    fs::remove(file);
    startAgain();
    EXPECT_TRUE(equal(PrefsService::gameSettings(), DefaultsService::defaultGameSettings()));
    EXPECT_EQ(PrefsData::takeNotice().text, "");
}

TEST_F(DiskTest, AChangeIsWrittenWhileTheGameRuns) {
    PrefsService::updateCurrency(ResourceType::Money, 1);
    // The queue already answers with the new content, whether or not the disk has it. No finish()
    // follows: the write has to get there by itself while the game runs.
    const std::string now = *file("0.orvik");
    EXPECT_TRUE(awaitOthers(game, [&] { return contentOf(folder / "PlayerData/0.orvik") == now; }));
}

TEST_F(DiskTest, DeletedProgressNeverComesBack) {
    PrefsService::updateCurrency(ResourceType::Money, 7);  // so that there is a backup
    IOService::files().finish();
    const double atFirst = DefaultsService::defaultPlayerProfile().currencies.at(ResourceType::Money);
    PrefsService::deleteAllPlayerData();
    EXPECT_EQ(PrefsService::playerCurrencies()[ResourceType::Money], atFirst) << "in the same frame";
    startAgain();
    EXPECT_EQ(PrefsService::playerCurrencies()[ResourceType::Money], atFirst);
    // Without this the new player's file could still be waiting and replace the nonsense written
    // next.
    IOService::files().finish();
    std::ofstream(folder / "PlayerData/0.orvik") << "nonsense";
    startAgain();
    EXPECT_EQ(PrefsService::playerCurrencies()[ResourceType::Money], atFirst) << "nor out of a backup";
}

TEST_F(DiskTest, PlayersAndDevelopersHaveTheirOwnProgress) {
    const double compact = PrefsService::playerCurrencies()[ResourceType::Money];
    useFolder({});
    // With the compact files gone, the player's start at the end can find only what the developer
    // left. Taking over those files would show as a balance with the 500 in it.
    for (auto& file : fs::directory_iterator(folder / "PlayerData")) fs::remove(file);
    Constants::isEditorOrDebug = true;
    startAgain();
    PrefsService::updateCurrency(ResourceType::Money, 500);
    IOService::files().finish();
    Constants::isEditorOrDebug = false;
    startAgain();
    EXPECT_EQ(PrefsService::playerCurrencies()[ResourceType::Money], compact - 7) << "a new player";
}
}  // namespace save_files_test
