/*
 * Plays through a player's progress with files in memory: bought items, money, missions, ranks,
 * settings and runs with a set of their own. The usual path is to change something through the
 * service or directly in the saved text, to restart, and to compare the result with the catalogue
 * that DefaultsService supplies. A saved file has to exist before it can be edited, which is why
 * some tests first restart or ask for a list whose result they don't use. After an edit the stores
 * have to forget, so that the file is read anew.
 */
#include <gmock/gmock.h>

#include "foundation/defaults_service.h"
#include "foundation/records/data_dto.h"
#include "foundation/records/fleet_rank.h"
#include "foundation/records/game_settings.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/records/player_profile.h"
#include "foundation/records/projectile.h"
#include "foundation/records/support_power.h"
#include "foundation/records/turret.h"
#include "saves_fixture.h"

namespace saves_test {
using namespace testing;
using Prefs = PrefsService;

// Returns a copy, so later changes to the list don't reach it. The name has to be in the list.
template <class T> static T named(const std::vector<T>& list, const std::string& name) {
    return *std::ranges::find(list, name, &T::prefabName);
}
// Keeps the order and any duplicates, so comparing two results also compares the length and order
// of the lists.
template <class T> static std::vector<std::string> names(const std::vector<T>& list) {
    std::vector<std::string> names;
    for (auto& entry : list) names.push_back(entry.prefabName);
    return names;
}

// The run's set is made first, then the context switches the service over to it, and only then
// does the session begin. Whoever calls this ends the context with an empty function.
static void beginOneShotRun() {
    Prefs::initOneShotData();
    Prefs::setOutlawsContext([] { return true; });
    Prefs::updatePlayableOutlawsSession({.gameMode = OutlawsGameMode::OneShot});
}

/// Changes a saved list as another version of the game might have left it.
template <class T> static void edit(const std::string& file, const std::function<void(std::vector<T>&)>& change) {
    // The file must have been written already, since its content is used at once. Callers then
    // forget or restart, because a store that is loaded still holds the old list.
    std::string path = "PlayerData/" + file;
    auto saved = fromJson<DataDto<T>>(*IOService::files().read(path), file, JsonSource::Game);
    change(saved.list);
    IOService::files().write(path, toJson(saved, JsonStyle::Compact));
}

TEST_F(SavesTest, ANewPlayerHasWhatTheGameBringsAlong) {
    restart();
    EXPECT_EQ(money(), DefaultsService::defaultPlayerProfile().currencies.at(ResourceType::Money));
    EXPECT_EQ(Prefs::currentPlayerShip().prefabName, "player_orca");
    EXPECT_EQ(names(Prefs::playableTurretsOwned()), names(DefaultsService::defaultTurretsOwned()));
    EXPECT_EQ(names(Prefs::playableAbilitiesOwned()), names(DefaultsService::defaultAbilitiesOwned()));
    // Number 9 is the list of support powers, which gets no file for a new player.
    for (int number = 0; number <= 10; ++number)
        EXPECT_EQ(file(std::to_string(number) + ".orvik").has_value(), number != 9) << number;
    EXPECT_FALSE(file("osh_1.orvik")) << "the set of a one-shot run";
}

TEST_F(SavesTest, AnOlderSaveMeetsTheCatalogueOfToday) {
    // This copy is both what is saved and what is expected later, so its hit points remain those
    // of the catalogue.
    Ship orca = Prefs::currentPlayerShip();
    orca.display.name = "Gull";
    orca.statUpgradeLevels[ShipStat::MaxHp] = 3;
    // Only the level is raised; the damage stays that of the first level. After the restart it has
    // to be worked out anew from level 1 up to 3.
    Projectile heavy = named(DefaultsService::defaultProjectiles(), "player_missile_heavy");
    heavy.isPurchased = true;
    heavy.display.level = 3;
    Prefs::updateInPlayableProjectiles({heavy});
    Prefs::updateInPlayableShips({orca});
    // The saved list now lacks a ship that the catalogue has, and its first ship has a value that
    // the catalogue contradicts. The restart has to add the one and correct the other.
    edit<Ship>("1.orvik", [](auto& ships) {
        std::erase_if(ships, [](auto& ship) { return ship.prefabName == "player_talon"; });
        ships[0].maxHitPoints = 1;
    });
    restart();
    EXPECT_EQ(names(Prefs::playableShips()), names(DefaultsService::defaultShips()));
    EXPECT_TRUE(equal(Prefs::playableShips()[0], orca)) << "its values come from the catalogue";
    EXPECT_EQ(named(Prefs::playableProjectiles(), "player_missile_heavy").display.level, 3);
    EXPECT_EQ(named(Prefs::playableProjectiles(), "player_missile_heavy").maxDamage,
              Projectile::getAtLevel(3, *heavy.level1()).maxDamage);
    EXPECT_TRUE(named(Prefs::playableProjectiles(), "player_missile_heavy").isPurchased);
}

TEST_F(SavesTest, ModulesOfSlotsThatAreGoneAreFreeAgain) {
    // The same has to hold for the lasting set and for the one of a one-shot run, which differ in
    // their files.
    for (bool isOneShot : {false, true}) {
        std::string shipFile = isOneShot ? "osh_1.orvik" : "1.orvik";
        std::vector<Ability> modules = Prefs::loadAbilitiesOwned(isOneShot);
        modules.push_back(DefaultsService::defaultAbilities()[0]);
        modules.back().itemId = "fitted";
        modules.back().shipPrefabName = "player_orca";
        Prefs::overwriteAbilitiesOwned(isOneShot, modules);
        // Called for its side effect: edit() needs the file that this leaves behind.
        Prefs::loadPlayerShips(isOneShot);
        // The saved ship has a slot with the module in it that the ship of the catalogue doesn't
        // have. Loading has to drop the slot and also clear the ship's name in the module, or the
        // player could not fit it anywhere again.
        edit<Ship>(shipFile, [](auto& ships) { ships[0].abilityLoadout = {{.itemId = "fitted"}}; });
        forget();
        EXPECT_TRUE(equal(Prefs::loadPlayerShips(isOneShot)[0], DefaultsService::defaultShips()[0]));
        EXPECT_EQ(Prefs::loadAbilitiesOwned(isOneShot).back().shipPrefabName, "");
    }
}

TEST_F(SavesTest, ScreensHearWhatChangesAboutShips) {
    Scope screen;
    std::string heard;
    Prefs::onPlayableShipsStatsUpdated.subscribe(screen, [&] { heard += "stats "; });
    Prefs::onPlayableShipsUnlocked.subscribe(screen, [&] { heard += "unlocked "; });
    Ship talon = named(Prefs::playableShips(), "player_talon");
    // A new name is neither a stat nor an unlock, so no event may follow. The ship that the
    // catalogue doesn't know is passed over and doesn't lengthen the list.
    talon.display.name = "Gull";
    Prefs::updateInPlayableShips({talon, {.prefabName = "player_gone"}});
    EXPECT_EQ(heard, "");
    EXPECT_EQ(Prefs::playableShips().size(), DefaultsService::defaultShips().size());
    // Two changes in one update raise each event once, the stats first.
    talon.isUnlocked = true;
    talon.statUpgradeLevels[ShipStat::MaxHp] = 1;
    Prefs::updateInPlayableShips({talon});
    EXPECT_EQ(heard, "stats unlocked ");
}

TEST_F(SavesTest, TheCurrentShipIsOneThatExists) {
    PlayerProfile profile = Prefs::playerProfile();
    // An empty name and one that no ship has take the same way out.
    for (const char* name : {"", "player_gone"}) {
        profile.currentShip = name;
        Prefs::setPlayerProfile(profile);
        EXPECT_EQ(Prefs::currentPlayerShip().prefabName, "player_orca") << "the first that is unlocked";
    }
    // A ship chosen while the context is on counts only there. Once the context is cleared, the
    // profile's own ship is the current one again.
    Prefs::setOutlawsContext([] { return true; });
    Prefs::setCurrentPlayerShip(named(Prefs::playableShips(), "player_tiamat"));
    EXPECT_EQ(Prefs::currentPlayerShip().prefabName, "player_tiamat");
    Prefs::setOutlawsContext({});
    EXPECT_EQ(Prefs::currentPlayerShip().prefabName, "player_orca");
}

TEST_F(SavesTest, OwnedItemsKeepTheirIdentity) {
    Turret bought = *DefaultsService::defaultTurrets()[2].level1();
    EXPECT_TRUE(Prefs::addToOwnedTurrets(bought));
    bought = Prefs::playableTurretsOwned().back();
    // 36 is the length of a UUID written with its hyphens: the item got its identity when it was
    // added.
    EXPECT_EQ(bought.itemId.size(), 36u);

    bought.shipPrefabName = "player_orca";
    bought.display.rarity = ItemRarity::Rare;
    // The id is owned already, so nothing is added, and without the second argument the owned gun
    // doesn't take over the changes either. With true it does, although the answer is again false
    // as no gun is new.
    EXPECT_FALSE(Prefs::addToOwnedTurrets(bought));
    EXPECT_EQ(Prefs::getOwnedTurret(bought.itemId)->shipPrefabName, "");
    EXPECT_FALSE(Prefs::addToOwnedTurrets(bought, true));
    Turret stranger = bought;
    // An update for an id that nobody owns must not create an item. The count below, one more than
    // at the beginning, would show it.
    stranger.itemId = "not owned";
    Prefs::updateInOwnedTurrets({stranger});
    restart();
    const Turret* kept = Prefs::getOwnedTurret(bought.itemId);
    ASSERT_TRUE(kept);
    EXPECT_EQ(kept->shipPrefabName, "player_orca");
    // The damage is worked out from the saved rarity, so it has to match what the catalogue's
    // rules give for Rare.
    EXPECT_EQ(kept->armorDamage, bought.getAtRarity(ItemRarity::Rare).armorDamage);
    EXPECT_EQ(Prefs::playableTurretsOwned().size(), DefaultsService::defaultTurretsOwned().size() + 1);
    EXPECT_EQ(Prefs::getOwnedTurret(""), nullptr);
}

/// As when an older version of the game is started once, or half an update.
TEST_F(SavesTest, WhatTheCatalogueLacksComesBackWithIt) {
    const std::string mission = "Levels/Missions/e0m1/e0m1";
    restart();
    // Turns each saved list into one with a row under the given name. The row is found by
    // something that the catalogue has no say in: the item id, the ship's own name, the claimed
    // rewards. If there is none, it is added.
    auto call = [&](const std::string& gun, const std::string& ship, int rank, const std::string& episode,
                    const std::string& path) {
        edit<OwnedTurret>("4.orvik", [&](auto& guns) {
            std::erase_if(guns, [](auto& gun) { return gun.itemId != "a gun"; });
            if (guns.empty()) guns.push_back({.shipPrefabName = "player_talon", .itemId = "a gun", .level = 3});
            guns[0].prefabName = gun;
        });
        edit<Ship>("1.orvik", [&](auto& ships) {
            std::erase_if(ships, [](auto& ship) { return ship.display.name != "Gull"; });
            if (ships.empty()) ships.emplace_back().display.name = "Gull";
            ships[0].prefabName = ship;
        });
        edit<FleetRank>("10.orvik", [&](auto& ranks) {
            std::erase_if(ranks, [](auto& rank) { return rank.claimedRewards.empty(); });
            if (ranks.empty()) ranks.push_back({.claimedRewards = {{ResourceType::Money, 1'000'000}}});
            ranks[0].rank = rank;
        });
        edit<Episode>("5.orvik", [&](auto& episodes) {
            // The second call only renames the path, and looks for it in all episodes, because the
            // row need not still be in the episode where it was put.
            if (path == mission)
                for (Episode& old : episodes)
                    for (auto& row : old.missionItems)
                        if (row.missionPath == "gone") row.missionPath = path;
            if (path != mission) episodes = {{.id = episode, .missionItems = {{path, 700, true, true}}}};
        });
        restart();
    };
    // None of these names is in the catalogue. The rows must neither show up in the lists nor keep
    // the game from starting.
    call("player_turret_gone", "player_gone", 99, "episode_gone", "gone");
    EXPECT_EQ(names(Prefs::playableShips()), names(DefaultsService::defaultShips()));
    EXPECT_EQ(Prefs::getOwnedTurret("a gun"), nullptr);
    EXPECT_EQ(Prefs::playableFleetRanks().size(), DefaultsService::defaultFleetRanks().size());
    // The lists of guns and ships are saved again while the catalogue lacks those rows.
    Prefs::addToOwnedTurrets(DefaultsService::defaultTurrets()[0]);  // life goes on
    Prefs::updateInPlayableShips({Prefs::currentPlayerShip()});
    restart();

    call("player_turret_gatling", "player_talon", 2, "episode_0", mission);
    EXPECT_EQ(Prefs::getOwnedTurret("a gun")->display.level, 3);
    EXPECT_EQ(named(Prefs::playableShips(), "player_talon").display.name, "Gull");
    EXPECT_FALSE(Prefs::playableFleetRanks()[1].hasUnclaimedRewards());
    // The score of 700 was written in the first call only, so it can be here only if the row
    // outlasted the saves and restarts in between.
    EXPECT_EQ(Prefs::findMissionProgress({.assetPath = mission})->highScore, 700);
}

TEST_F(SavesTest, LevelsAboveALoweredCapArePaidBack) {
    restart();
    const double before = money();
    Turret gun = *DefaultsService::defaultTurrets()[0].level1();
    Projectile missile = DefaultsService::defaultProjectiles()[0];
    // Brings both items to their highest level, with the values of that level, so that the prices
    // of the levels above can be asked for below.
    gun = Turret::getAtLevel(gun.upgrade.maxLevel, gun);
    missile = Projectile::getAtLevel(missile.upgrade.maxLevel, missile);
    edit<OwnedTurret>("4.orvik", [&](auto& guns) {
        // Two levels above the cap for the gun and one for the missile, as if the cap had been
        // higher when they were bought.
        guns.push_back({.prefabName = gun.prefabName, .itemId = "a gun", .level = gun.display.level + 2});
    });
    edit<Projectile>("2.orvik", [&](auto& missiles) { missiles[0].display.level = missile.display.level + 1; });
    // The second start must find the levels already lowered and pay nothing more.
    for (int start = 0; start < 2; ++start) {
        restart();
        EXPECT_EQ(Prefs::getOwnedTurret("a gun")->display.level, gun.display.level);
        // With a cap of M, the gun gives back the price from M to M + 1 and the one from M + 1 to
        // M + 2; the missile gives back one step.
        EXPECT_EQ(money(),
                  before + gun.nextUpgradeCost() + gun.nextLevel().nextUpgradeCost() + missile.nextUpgradeCost());
    }
}

TEST_F(SavesTest, AnItemIsAtOnceWhatItIsAfterARestart) {
    Turret rare = Prefs::playableTurretsOwned()[0];
    // Without an id it counts as a new gun; with the old one it would be taken for the gun already
    // owned.
    rare.itemId.clear();
    rare.display.rarity = ItemRarity::Rare;  // as if its values had been forgotten
    Prefs::addToOwnedTurrets(rare);
    rare = Prefs::playableTurretsOwned().back();
    // The level is raised on the gun as it came back from the list, so an upgrade also has to give
    // the same values now and after loading.
    Prefs::updateInOwnedTurrets({rare.nextLevel()});
    Prefs::saveItemRewards({DefaultsService::defaultAbilities()[0].asReward()});
    // These are copies, so the restart that loads the lists anew doesn't change them.
    const auto turrets = Prefs::playableTurretsOwned();
    const auto modules = Prefs::playableAbilitiesOwned();
    restart();
    EXPECT_TRUE(std::ranges::equal(turrets, Prefs::playableTurretsOwned(), equal<Turret>));
    EXPECT_TRUE(std::ranges::equal(modules, Prefs::playableAbilitiesOwned(), equal<Ability>));
}

TEST_F(SavesTest, WhatWasSoldStaysSold) {
    Turret turret = Prefs::playableTurretsOwned()[0];
    // Both are of the same kind and differ only in their id. The copies have to be made before the
    // originals are sold.
    Ability module = Prefs::playableAbilitiesOwned()[0], second = module;
    second.itemId = "bought";
    Prefs::removeFromOwnedTurrets(turret);
    Prefs::removeFromOwnedAbilities(module);
    // A start fills up what a save lacks, but it must not hand out the first equipment again.
    // Several starts show that this lasts and isn't just put off by one.
    for (int start = 0; start < 3; ++start) {
        restart();
        EXPECT_EQ(Prefs::getOwnedTurret(turret.itemId), nullptr);
        EXPECT_EQ(Prefs::playableAbilitiesOwned().size(), DefaultsService::defaultAbilitiesOwned().size() - 1);
    }
    Prefs::addToOwnedAbilities(second);
    // If owned modules were matched by their kind, one of the two would take the other's place.
    Prefs::addToOwnedAbilities(module);
    restart();
    EXPECT_TRUE(Prefs::getOwnedAbility("bought") && Prefs::getOwnedAbility(module.itemId)) << "two of a kind";
}

TEST_F(SavesTest, BalancesChangeAndScreensHearOfIt) {
    Scope screen;
    std::vector<std::string> heard;
    Prefs::onMoneyUpdated.subscribe(screen,
                                    [&](double balance) { heard.push_back("money " + std::to_string(int(balance))); });
    Prefs::onUpgradeKitUpdated.subscribe(
        screen, [&](double balance) { heard.push_back("kits " + std::to_string(int(balance))); });
    Prefs::onFuelUpdated.subscribe(
        screen, [&](const Fuel& fuel) { heard.push_back("fuel " + std::to_string(int(fuel.balance))); });
    // Sets the balance to exactly 300, whatever a new player has. Taking 500 then leads to -200:
    // in memory a debt is kept and announced.
    Prefs::updateCurrency(ResourceType::Money, 300 - money());
    Prefs::updateCurrency(ResourceType::Money, -500);
    // Changes the balance of the bonus itself, for which none of these events is raised.
    Prefs::updateCurrency(ResourceType::MoneyBonus, 10);
    // As a reward the bonus goes to the money: -200 + 50 = -150. The bonus balance stays at 10, as
    // the end of the test shows, and the generic 7 are not heard of.
    Prefs::saveCurrencyRewards(
        {{ResourceType::MoneyBonus, 50}, {ResourceType::Generic, 7}, {ResourceType::UpgradeKit, 2}});
    // From 100 down to 90, then 120 is cut to the full 100, then down to -50: there is a limit at
    // the top but none at the bottom.
    for (double change : {-10, 30, -150}) Prefs::updateFuel(change);
    // Setting the fuel to what it already is must stay silent, so no further entry follows.
    Prefs::setPlayableFuel(Prefs::playableFuel());
    EXPECT_THAT(heard,
                ElementsAre("money 300", "money -200", "money -150", "kits 2", "fuel 90", "fuel 100", "fuel -50"));
    restart();
    EXPECT_EQ(money(), 0) << "a debt that only a fault can make does not last";
    EXPECT_EQ(Prefs::playerCurrencies()[ResourceType::MoneyBonus], 10);
}

TEST_F(SavesTest, WhatIsSavedForNowIsOnTheDiskAloneAndUntilTheNextFrame) {
    const double before = money();
    for (bool isKilled : {false, true}) {
        forget();  // nobody has read anything yet
        Prefs::saveForNow([] { Prefs::updateCurrency(ResourceType::Money, 100); });
        EXPECT_EQ(money(), before);
        // The second round acts out that the game is killed before the next frame. Only then may
        // the restart find what was saved for now.
        if (isKilled) IOService::files().rollBack();
        restart();
        // The flag counts as 0 or 1: the first round expects the old balance, the second one 100
        // more.
        EXPECT_EQ(money(), before + 100 * isKilled);
    }
}

TEST_F(SavesTest, AOneShotRunHasItsOwnSet) {
    // Unlocked before the listener below subscribes. The run's set has to take these unlocks over,
    // while switching between the sets must not be announced as an unlock.
    Prefs::saveUnlocks({{"player_talon", UnlockableType::Ship}, {"player_missile_heavy", UnlockableType::Ammo}});
    Prefs::updateCurrency(ResourceType::Money, 7);
    double before = money();
    Scope listener;
    Prefs::onPlayableShipsUnlocked.subscribe(listener, [] { ADD_FAILURE() << "nothing was unlocked"; });
    // The second run begins after the first has earned money and sold a gun, and has to start from
    // a full, fresh set all the same.
    for (int run = 0; run < 2; ++run) {
        beginOneShotRun();
        EXPECT_EQ(money(), DefaultsService::defaultPlayerProfile().oneShotCurrencies.at(ResourceType::Money));
        EXPECT_TRUE(named(Prefs::playableShips(), "player_talon").isUnlocked);
        EXPECT_TRUE(named(Prefs::playableProjectiles(), "player_missile_heavy").isUnlocked);
        EXPECT_EQ(names(Prefs::playableTurretsOwned()), names(DefaultsService::defaultTurretsOwned()));
        // The 100 belong to the run and vanish with it. The 10 on the next line are given with
        // false and go to the lasting balance, so only they count in before.
        Prefs::updateCurrency(ResourceType::Money, 100);
        Prefs::saveCurrencyRewards({{ResourceType::Money, 10}}, false);
        before += 10;
        Prefs::removeFromOwnedTurrets(Prefs::playableTurretsOwned()[0]);
        Prefs::setOutlawsContext({});
        EXPECT_EQ(money(), before);
        // The gun was sold from the run's set; the lasting list must still have it.
        EXPECT_EQ(names(Prefs::playableTurretsOwned()), names(DefaultsService::defaultTurretsOwned()));
    }
    Prefs::clearOneShotData();
    for (const char* name : {"osh_1.orvik", "osh_2.orvik", "osh_4.orvik", "osh_7.orvik"})
        EXPECT_FALSE(file(name)) << name;
    EXPECT_TRUE(Prefs::playerProfile().oneShotCurrencies.empty());
}

TEST_F(SavesTest, ProgressInMissionsOnlyGrows) {
    Mission mission{.assetPath = "Levels/Missions/e0m0/e0m0"};
    mission.episode = Prefs::playableEpisodes()[0];
    mission.isCompleted = true;
    mission.display.highScore = 500;
    Prefs::saveMissionProgress(mission);
    // A worse second attempt: 300 points and no victory. The better value of each must stay, so
    // 500 and completed are expected.
    mission.isCompleted = false;
    mission.display.highScore = 300;
    Prefs::saveMissionProgress(mission);
    EXPECT_EQ(*Prefs::findMissionProgress(mission), (MissionProgressItem{mission.assetPath, 500, true, true}));

    // Has no episode, so its progress goes to the hidden one.
    Mission skirmish{.isCompleted = true, .assetPath = "Levels/Missions/skirmish"};
    Prefs::saveMissionProgress(skirmish);
    // A mission without a path leaves no row behind; looking for an empty mission below has to
    // find nothing.
    Prefs::saveMissionProgress({.isCompleted = true});
    restart();
    EXPECT_TRUE(Prefs::findMissionProgress(skirmish)->isCompleted) << "the hidden episode keeps what no other lists";
    EXPECT_TRUE(Prefs::findMissionProgress(Prefs::findEpisode("/e0m"), "/e0m1")->isUnlocked)
        << "what follows a victory";
    EXPECT_EQ(Prefs::findMissionProgress(Mission()), nullptr);
    EXPECT_EQ(Prefs::findMissionProgress(nullptr, "/e0m1"), nullptr);
    EXPECT_EQ(Prefs::nonHiddenPlayableEpisodes().size(), Prefs::playableEpisodes().size() - 1);
}

TEST_F(SavesTest, NoVictoryIsLostBetweenTwoEpisodes) {
    const std::string prologue = "Levels/Missions/e0m0/e0m0";
    // Called so that the episodes are saved and edit() finds their file.
    Prefs::playableEpisodes();
    edit<Episode>("5.orvik", [&](auto& episodes) {  // as saves were that kept it in the hidden one
        // The same mission has two rows, each with a part of the truth: 900 points without the
        // last flag here, 0 points with it in the hidden episode. The joined row has to take the
        // better of each, and the victory must also unlock the second mission.
        episodes[0].missionItems[0] = {prologue, 900, true, false};
        episodes.back().missionItems = {{prologue, 0, true, true}};
    });
    restart();
    EXPECT_EQ(Prefs::playableEpisodes()[0].missionItems[0], (MissionProgressItem{prologue, 900, true, true}));
    EXPECT_TRUE(Prefs::playableEpisodes()[0].missionItems[1].isUnlocked);
}

TEST_F(SavesTest, AGrownCampaignUnlocksWhatFollows) {
    // One saved state and what the start has to make of it: completed counts missions from 1, and
    // unlocked has a digit for each mission.
    struct Case {
        std::vector<int> completed;
        std::string unlocked;  // of the six missions of episode 1
        bool isNextAvailable = false;
    };
    // The start opens the first mission that isn't completed. After 1 and 2 that is the third, and
    // after 1 and 3 it is the second. In the last case none is left to open in this episode. A
    // completed mission may show 0, since the edit sets no more than the completed flag.
    for (auto& [completed, unlocked, isNextAvailable] :
         {Case{{}, "100000"}, {{1, 2}, "101000"}, {{1, 3}, "110000"}, {{1, 2, 3, 4, 5, 6}, "100000", true}}) {
        // Each case begins without what the one before has left; the call after it writes the
        // episodes for edit().
        Prefs::deleteAllPlayerData();
        Prefs::playableEpisodes();
        edit<Episode>("5.orvik", [&](auto& episodes) {
            for (int mission : completed) episodes[1].missionItems[size_t(mission - 1)].isCompleted = true;
            // The second episode opens when all missions of the first are completed, so one value
            // drives both the edit and the expectation.
            for (auto& row : episodes[0].missionItems) row.isCompleted = isNextAvailable;
        });
        restart();
        std::string now;
        for (auto& row : Prefs::playableEpisodes()[1].missionItems) now += row.isUnlocked ? '1' : '0';
        EXPECT_EQ(now, unlocked);
        EXPECT_EQ(Prefs::playableEpisodes()[1].isAvailable, isNextAvailable);
    }
}

TEST_F(SavesTest, AnEpisodeThatWasOpenStaysOpen) {
    Episode second = Prefs::playableEpisodes()[1];
    // If the episode were open from the beginning, the rest would show nothing.
    ASSERT_FALSE(second.isAvailable);
    // Opened although the first episode isn't completed. The start may open episodes by that rule,
    // but must not close one by it.
    second.isAvailable = true;
    Prefs::saveEpisodeProgress(second);
    restart();
    EXPECT_FALSE(Prefs::playableEpisodes()[0].isCompleted()) << "as if it had got another mission";
    EXPECT_TRUE(Prefs::playableEpisodes()[1].isAvailable);
}

TEST_F(SavesTest, AClaimIsCompletedAfterACrash) {
    std::vector<FleetRank> ranks = Prefs::getAllRanksLowerThan(3);
    ASSERT_EQ(ranks.size(), 3u);
    EXPECT_TRUE(Prefs::hasUnclaimedRewards(ranks));
    EXPECT_EQ(Prefs::getUnclaimedRewards(ranks).size(), 3u);
    // Changes only the copies; the saved ranks know of the claim when they are handed over.
    for (FleetRank& rank : ranks) rank.claimRewards();
    // This list runs backwards and lacks the first rank, and its claims are not taken over.
    Prefs::updateFleetRanks({ranks[2], ranks[1]});
    EXPECT_TRUE(Prefs::playableFleetRanks()[1].hasUnclaimedRewards()) << "out of order";
    Prefs::updateFleetRanks(ranks);
    // The claims are saved now but the unlocks haven't happened, which is the state a crash
    // between the two would leave. The restart has to catch up on them.
    EXPECT_FALSE(named(Prefs::playableTurrets(), "player_turret_gatling_2").isUnlocked);
    restart();
    EXPECT_FALSE(Prefs::hasUnclaimedRewards(Prefs::getAllRanksLowerThan(3)));
    EXPECT_TRUE(named(Prefs::playableTurrets(), "player_turret_gatling_2").isUnlocked);
    EXPECT_TRUE(named(Prefs::playableProjectiles(), "player_missile_armor").isUnlocked);
    Prefs::deleteAllPlayerData();
    // Deleting the progress takes the claims with it, so the rewards can be claimed once more.
    EXPECT_EQ(Prefs::getUnclaimedRewards(Prefs::getAllRanksLowerThan(3)).size(), 3u);
}

TEST_F(SavesTest, ASettingThatTheFileDoesNotMentionIsAsTheGameBringsIt) {
    GameSettings quiet = Prefs::gameSettings();
    // The zeros are chosen by the player here and must not be taken for values that are missing.
    quiet.audio = {.musicVolume = 0, .effectsVolume = 0.3f, .voiceVolume = 0};
    Prefs::setGameSettings(quiet);
    forget();
    EXPECT_TRUE(equal(Prefs::gameSettings(), quiet));
    std::string text = *file("settings.json");
    // Cuts from the comma after the effects volume up to the closing brace. This takes out the
    // member for the voices and leaves JSON that can still be read.
    const size_t voice = text.find(",", text.find("effectsVolume"));
    text.erase(voice, text.find("}", voice) - voice);
    IOService::files().write("PlayerData/settings.json", text);
    forget();
    EXPECT_EQ(Prefs::gameSettings().audio.musicVolume, 0);
    EXPECT_EQ(Prefs::gameSettings().audio.voiceVolume, DefaultsService::defaultGameSettings().audio.voiceVolume);

    // The other settings are left out here too, and now a missing volume means 0. In the text
    // above, which still had the rest of a file of today, it meant the default.
    IOService::files().write("PlayerData/settings.json", R"({"audio":{"effectsVolume":0.3}})");
    forget();
    EXPECT_EQ(Prefs::gameSettings().audio.voiceVolume, 0) << "the first versions left out what is 0";
}

TEST_F(SavesTest, SettingsAndFlagsOutliveTheProgress) {
    GameSettings settings = Prefs::gameSettings();
    settings.language.displayLanguage = DisplayLanguage::ChineseSimplified;
    Prefs::setGameSettings(settings);
    EXPECT_EQ(currentLanguage, DisplayLanguage::ChineseSimplified);
    Prefs::setDidStartE0M0(true);
    Prefs::updateCurrency(ResourceType::Money, 7);
    Prefs::deleteAllPlayerData();
    // The file is gone, but the settings in memory stay as they are for the running game. Only
    // after forget() are they the defaults again, and the language with them.
    EXPECT_FALSE(file("settings.json"));
    EXPECT_EQ(money(), DefaultsService::defaultPlayerProfile().currencies.at(ResourceType::Money));
    EXPECT_TRUE(equal(Prefs::gameSettings(), settings));
    forget();
    // The flag is still set after the memory was emptied, so it isn't lost with the progress.
    EXPECT_TRUE(Prefs::didStartE0M0());
    EXPECT_FALSE(Prefs::didCompleteOutlawsTutorial());
    EXPECT_EQ(Prefs::gameSettings().language.displayLanguage, DisplayLanguage::English);
    EXPECT_EQ(currentLanguage, DisplayLanguage::English);
}
}  // namespace saves_test

TEST_F(SavesTest, EachBestRisesByItselfWhenARunIsOver) {
    // Two runs that are each better in something: the first in kills and money, the second in
    // sectors.
    PrefsService::updateProfileBestData({.totalSectors = 1, .shipKills = 60, .totalMoney = 50'000});
    Outlaws::Session farther{.totalSectors = 2, .shipKills = 20, .totalMoney = 9'000};
    PrefsService::updatePlayableOutlawsSession(farther);
    EXPECT_EQ(PrefsService::playerProfile().outlaws.best.sectors, 1) << "it goes on";
    PrefsService::updateProfileBestData(farther);
    restart();
    const OutlawsStats::Best& best = PrefsService::playerProfile().outlaws.best;
    // Each value is the larger of the two runs: 2 of 1 and 2, 60 of 60 and 20, 50,000 of 50,000
    // and 9,000. Taking over the farther run as a whole would give 2, 20 and 9,000.
    EXPECT_EQ(std::tuple(best.sectors, best.shipKills, best.earnings), std::tuple(2, 60, 50'000));
}

TEST_F(SavesTest, TheTutorialIsFinishedWithItsSector) {
    Outlaws::Session run{.gameMode = OutlawsGameMode::Tutorial, .completeMissions = 2, .currentShipHp = 100};
    PrefsService::updatePlayableOutlawsSession(run);
    // The sector counts as done but the ship has no hit points left, which is not enough. With 100
    // hit points the same state finishes the tutorial.
    run.totalSectors = 1;
    run.currentShipHp = 0;
    PrefsService::updatePlayableOutlawsSession(run);
    EXPECT_FALSE(PrefsService::didCompleteOutlawsTutorial()) << "its boss has sunk the ship";
    run.currentShipHp = 100;
    PrefsService::updatePlayableOutlawsSession(run);
    // Another run takes the place of the tutorial's session, so after the restart the answer can't
    // come from that session and has to have been saved by itself.
    PrefsService::updatePlayableOutlawsSession({.gameMode = OutlawsGameMode::Hard});
    restart();
    EXPECT_TRUE(PrefsService::didCompleteOutlawsTutorial());
}
