/*
 * Checks the limits on a ship's upgrades and on what it carries. The validators put the ship right
 * in place and return true if they had to change something, so a second call on the same ship
 * returns false. They work on the copies that they are given, whereas `validateLoadouts` also
 * saves the ship and pays back upgrades. The `Loadouts` fixture starts from the player's current
 * ship with the items owned, and each test spoils one part of it.
 */
#include "ships/ship_extensions.h"

#include <gmock/gmock.h>

#include "engine/data/enum_values.h"
#include "foundation/defaults_service.h"
#include "foundation/records/projectile.h"
#include "foundation/records/reward.h"
#include "foundation/records/turret.h"
#include "tests/foundation/saves_fixture.h"

using namespace ShipExtensions;

TEST(ShipExtensions, UpgradesEndSoonForTheStrongAndLateForTheWeak) {
    // With false, the hit points come without upgrades, so ships are compared by their base.
    auto hp = [](const Ship& ship) { return ship.getMaxHp(false); };
    Ship strong = std::ranges::max(DefaultsService::defaultShips(), {}, hp),
         weak = std::ranges::min(DefaultsService::defaultShips(), {}, hp);
    strong.statUpgradeLevels = weak.statUpgradeLevels = {{ShipStat::MaxHp, 99}, {ShipStat::MaxAp, 1}};
    // The wish for level 99 is cut to the last level that the limit allows: 11 for the strongest
    // hull, more for the weakest.
    EXPECT_EQ(clampMaxStatUpgradeLvl(strong, ShipStat::MaxHp), 11);
    EXPECT_TRUE(validateShipStatUpgradeLvls(weak));
    EXPECT_GT(weak.statUpgradeLevels.at(ShipStat::MaxHp), 11);
    // Levels are whole steps, so the weak ship ends near the limit, not on it: a base of 1000 may
    // miss it by 75.
    EXPECT_NEAR(weak.getMaxHp(), getStatMax(ShipStat::MaxHp), weak.getMaxHp(false) * 0.075);
    EXPECT_FALSE(validateShipStatUpgradeLvls(weak)) << "now they fit";
}

TEST(ShipExtensions, NoShipIsSoldAnUpgradeAtItsLimit) {
    for (Ship ship : DefaultsService::defaultShips())
        for (ShipStat stat : valuesOf<ShipStat>()) {
            // A stat that the ship lacks has no base to upgrade, so it says nothing about the
            // limit.
            if (ship.getStat(stat, false) <= 0) continue;
            // The clamp starts from the level that the ship has, hence the 999: far above any
            // limit, it yields the limit itself. One below that is the last level at which an
            // upgrade can still be bought, and there the stat must have room left. With a maximum
            // of 1000 it has to be under 999.9, so that a float just short of the maximum counts
            // as full.
            ship.statUpgradeLevels = {{stat, 999}};
            ship.statUpgradeLevels[stat] = clampMaxStatUpgradeLvl(ship, stat) - 1;
            EXPECT_LT(ship.getStat(stat), getStatMax(stat) * 0.9999f) << ship.prefabName << " " << int(stat);
        }
}

TEST(ShipExtensions, UpgradesOfAnotherVersionAreDropped) {
    // A name that is no stat is passed over without an error, and the known one beside it is kept.
    Ship ship =
        fromJson<Ship>(R"({"statUpgrades": {"of_old": 3, "hangar_info_title_hp": 2}})", "a save", JsonSource::Game);
    EXPECT_EQ(ship.statUpgradeLevels.size(), 1u);
    EXPECT_EQ(ship.statUpgradeLevels.at(ShipStat::MaxHp), 2);
}

// The base class is constructed before these members, so its setup is done when they read from the
// service.
struct Loadouts : SavesTest {
    Ship ship = PrefsService::currentPlayerShip();
    std::vector<Turret> turrets = PrefsService::playableTurretsOwned();
    std::vector<Ability> modules = PrefsService::playableAbilitiesOwned();
};

TEST_F(Loadouts, FitAsTheyCome) {
    EXPECT_FALSE(validateShipAbilityLoadout(ship, modules));
    EXPECT_FALSE(validateShipTurretLoadout(ship, turrets));
    EXPECT_FALSE(validateShipAmmoLoadout(ship, PrefsService::playableProjectiles()));
    EXPECT_EQ(currentAmmoCapacity(ship), 80) << "24 and 16 rounds for 2 each";
    EXPECT_EQ(currentTurretCapacity(ship), 14);
    // An empty place comes back as null and is not left out, so callers must check each entry.
    auto fitted = getTurretLoadout(ship);
    ASSERT_EQ(fitted.size(), 5);
    EXPECT_EQ(fitted[0]->prefabName, "player_turret_gatling");
    EXPECT_EQ(fitted[4], nullptr);
    EXPECT_EQ(getAbilityLoadoutForDisplay(ship)[3].type, AbilityModuleType::Passive) << "an empty slot tells what fits";
    // The second number is the slot: `player_missile_fast` lands at index 1 and index 0 stays
    // null. Slot 99 does not make the list longer than `ammoSlots`.
    ship.ammoLoadout = {{"player_missile_fast", {7, 1}}, {"player_missile_heavy", {7, 99}}};
    auto missiles = getOrderedAmmoInventory(ship);
    ASSERT_EQ(missiles.size(), size_t(ship.ammoSlots));
    EXPECT_EQ(missiles[0].first, nullptr);
    EXPECT_EQ(missiles[1].first->prefabName, "player_missile_fast");
    EXPECT_EQ(missiles[1].second, 7);
}

TEST_F(Loadouts, LoseWhatIsSoldAboardAnotherShipOrOfAnotherVersion) {
    turrets[0].shipPrefabName = "player_talon";
    ship.ammoLoadout = {{"player_missile_of_old", {5, 0}}};
    ship.abilityLoadout.pop_back();
    // This item is missing from the empty list of owned modules passed below, so its slot is
    // cleared. The slot popped above comes back.
    ship.abilityLoadout[2] = {.type = AbilityModuleType::Active, .itemId = "sold", .prefabName = "ability_power"};
    EXPECT_TRUE(validateShipTurretLoadout(ship, turrets));
    EXPECT_EQ(ship.turretLoadout[0].prefabName, "");
    EXPECT_NE(ship.turretLoadout[1].prefabName, "");
    EXPECT_TRUE(validateShipAmmoLoadout(ship, PrefsService::playableProjectiles()));
    EXPECT_TRUE(ship.hasAmmo("player_missile_standard")) << "no ship is without";
    EXPECT_TRUE(validateShipAbilityLoadout(ship, {}));
    EXPECT_EQ(ship.abilityLoadout.size(), 5);
    EXPECT_EQ(ship.abilityLoadout[2].prefabName, "");
    EXPECT_EQ(ship.abilityLoadout[0].prefabName, "ability_shrapnel_volley") << "built in, whoever owns it";

    ship.ammoLoadout.clear();
    validateLoadouts(ship);
    EXPECT_EQ(PrefsService::currentPlayerShip().ammoLoadout.size(), 1) << "the ship that was put right is saved";
}

TEST_F(Loadouts, PayBackUpgradesAboveALoweredLimit) {
    // An impossible level first, to learn the limit from the clamp.
    ship.statUpgradeLevels[ShipStat::MaxHp] = 99;
    const int limit = clampMaxStatUpgradeLvl(ship, ShipStat::MaxHp);
    // The refund below is reckoned for two levels that lie beyond the overclock level.
    ASSERT_GT(limit, StatChange::Overclock::level);
    ship.statUpgradeLevels[ShipStat::MaxHp] = limit + 2;
    ship.display.level = 20;
    // Read before the validation, which changes the balance: two levels too many bring 2 x 45,000
    // money and 2 x 2 kits, and the ship's level falls from 20 to 18.
    auto before = PrefsService::playerCurrencies();
    validateLoadouts(ship);
    EXPECT_EQ(PrefsService::currentPlayerShip().statUpgradeLevels.at(ShipStat::MaxHp), limit);
    EXPECT_EQ(PrefsService::currentPlayerShip().display.level, 18) << "there is room for others";
    EXPECT_EQ(PrefsService::playerCurrencies()[ResourceType::Money], before[ResourceType::Money] + 2 * 45'000);
    EXPECT_EQ(PrefsService::playerCurrencies()[ResourceType::UpgradeKit], before[ResourceType::UpgradeKit] + 4);
}

TEST_F(Loadouts, KeepAModuleOfThePlayersOwnInEverySlotThatIsNotBuiltIn) {
    for (Ship kind : DefaultsService::defaultShips()) {
        std::vector<Ability> owned;
        for (auto& slot : kind.abilityLoadout) {
            if (slot.isUnique) continue;
            Ability& module = owned.emplace_back();
            // The module is in the list already when its number is taken, so the first is "own 1".
            // Slot and module share the id, and the module names the ship: both links must agree
            // for the slot to be kept.
            module.itemId = slot.itemId = "own " + std::to_string(owned.size());
            module.shipPrefabName = kind.prefabName;
        }
        EXPECT_FALSE(validateShipAbilityLoadout(kind, owned)) << kind.prefabName;
        kind.abilityLoadout.emplace_back();
        EXPECT_TRUE(validateShipAbilityLoadout(kind, owned)) << "a slot too many";
    }
}

TEST_F(Loadouts, ReleaseTheirItems) {
    ship.turretLoadout.pop_back();
    // A turret that still names this ship but sits in none of its slots is a stray, and is
    // returned with that name cleared. The other three are released by the next call.
    auto strays = validateOwnedTurretsFromLoadout(ship, turrets);
    ASSERT_EQ(strays.size(), 1);
    EXPECT_EQ(strays[0].shipPrefabName, "");
    EXPECT_EQ(unequipAllTurrets(ship, turrets).size(), 3);
    // The call with false comes first and releases none, so both modules are still there for the
    // call with true.
    EXPECT_TRUE(unequipAllAbilities(ship, modules, false).empty());
    EXPECT_EQ(unequipAllAbilities(ship, modules, true).size(), 2);
    ship.ammoLoadout.clear();
    // This does not leave the ship empty: even from no ammunition at all, it ends with two
    // entries.
    unequipAllAmmo(ship);
    EXPECT_EQ(ship.ammoLoadout.size(), 2);
}
