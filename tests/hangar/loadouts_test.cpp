/*
 * Fits turrets, missiles and modules to a ship and checks what is accepted, what is refused and
 * where the replaced item goes. Equip, buy and upgrade answer with an empty string on success and
 * otherwise with a reason, so a refusal is compared with a text key or simply with not being
 * empty. Turrets and modules are addressed by the id of one owned item, missiles by their kind,
 * and slots count from 0. Each test changes a loadout and then reads it back through slots,
 * storage or load; several call restart in between, to read what was kept rather than what is in
 * memory.
 */
#include "hangar/loadout_reset.h"
#include "tests/hangar/hangar_fixture.h"

using testing::Contains, testing::ElementsAre;

// The Orca comes with guns that take 3, 3, 5 and 3 of her 15, and has a fifth mount.
struct TurretLoadoutTest : HangarTest {
    int taken() { return turrets.load().taken; }
    std::string inSlot(int slot) { return turrets.slots()[size_t(slot)].key; }
};

TEST_F(TurretLoadoutTest, TakeNoMoreThanTheShipCanCarry) {
    unlockAll();
    std::string three = own("player_turret_flak"), six = own("player_turret_laser_2");
    EXPECT_EQ(taken(), 14);
    // The flak needs 3, and 14 + 3 = 17 is more than 15.
    EXPECT_EQ(turrets.equip({three, 4}), "hangar_msg_max_turret_capacity");
    // Asking for the load with a candidate only previews it: the laser's 6 replaces the 5 in slot
    // 2, so 14 - 5 + 6 = 15, and nothing is fitted yet.
    EXPECT_EQ(turrets.load({six, 2}).taken, 15) << "what it replaces does not count";
    EXPECT_EQ(turrets.equip({six, 2}), "") << "exactly full";
    EXPECT_EQ(inSlot(2), six);
    // Removing the first gun frees 3, which the flak takes up again: 15 - 3 + 3 = 15. Slot 0 stays
    // empty and the later guns do not move up.
    turrets.unequip(0);
    EXPECT_EQ(turrets.equip({three, 4}), "") << "the mounts before it may be empty";
    restart();
    EXPECT_EQ(kindsOf(turrets.slots()), (Texts{"title_empty_slot", "player_turret_gatling", "player_turret_laser_2",
                                               "player_turret_flak", "player_turret_flak"}));
    EXPECT_EQ(taken(), 15);
}

TEST_F(TurretLoadoutTest, WhatIsReplacedLiesInStorage) {
    // The rail is owned without its kind being unlocked, so storage leaves it out and locked
    // counts it instead.
    std::string cannon = inSlot(2), gatling = own("player_turret_gatling"), locked = own("player_turret_rail");
    EXPECT_THAT(kindsOf(turrets.storage(2)), ElementsAre("player_turret_cannon", "player_turret_gatling"));
    // The two swap places: the gatling becomes the fitted item that leads the list, and the cannon
    // lies loose behind it with no ship's name left on it.
    EXPECT_EQ(turrets.equip({gatling, 2}), "");
    std::vector<HangarItem> storage = turrets.storage(2);
    ASSERT_EQ(storage.size(), 2u) << "neither what other ships carry, nor what cannot be had yet";
    EXPECT_TRUE(storage[0].key == gatling && storage[0].isEquipped);
    EXPECT_TRUE(storage[1].key == cannon && !storage[1].isEquipped);
    EXPECT_EQ(turrets.locked(2), 1) << "but the player is told of it";
    EXPECT_EQ(PrefsService::getOwnedTurret(cannon)->shipPrefabName, "");

    std::string talons = PrefsService::playableShips()[1].turretLoadout[0].itemId;
    EXPECT_NE(turrets.equip({talons, 0}), "") << "it is aboard another ship";
    // Five mounts are numbered 0 to 4, so 5 is the first number past the end.
    EXPECT_NE(turrets.equip({cannon, 5}), "") << "there is no such mount";
}

TEST_F(TurretLoadoutTest, TheFittedOneStaysFirstInAnyOrder) {
    own("player_turret_laser", 4);
    own("player_turret_flak", 1, ItemRarity::Elite);
    own("player_turret_flak", 2);
    // Ascending by level gives flak 1, flak 2, laser 4, but the gatling in slot 0 leads whatever
    // its own place would be.
    turrets.sortType = SortType::Level;
    EXPECT_THAT(kindsOf(turrets.storage(0)), ElementsAre("player_turret_gatling", "player_turret_flak",
                                                         "player_turret_flak", "player_turret_laser"));
    // The filter leaves two flaks, yet the list has three entries because the fitted gatling
    // escapes the filter as well as the order. Descending then puts level 2 before the Elite of
    // level 1.
    turrets.isSortDescending = true;
    turrets.wantedKind = "player_turret_flak";
    std::vector<HangarItem> storage = turrets.storage(0);
    ASSERT_EQ(storage.size(), 3u);
    EXPECT_TRUE(storage[0].isEquipped && storage[1].level == 2 && storage[2].colour == "Elite");
}

TEST_F(TurretLoadoutTest, AnUpgradeTakesTheRoomThatItNeeds) {
    // Going from one level to the next costs 900 times the present level, so these four sums lead
    // exactly from level 1 to 5 and leave the purse at 0.
    setPurse(900 + 1800 + 2700 + 3600);
    std::string gun = inSlot(0);
    for (int level = 2; level <= 5; ++level) {
        EXPECT_EQ(turrets.upgradePrice(gun)->credits, (level - 1) * 900);
        EXPECT_EQ(turrets.upgrade(gun), "");
        EXPECT_EQ(turrets.slots()[0].level, level);
    }
    EXPECT_EQ(money(), 0);
    EXPECT_EQ(turrets.upgrade(gun), "item_upgrade_max_level");
    // The second gun could still rise, so here it is the empty purse that refuses.
    EXPECT_EQ(turrets.upgrade(inSlot(1)), "item_upgrade_cost_error");

    setPurse(1e6);
    // With the capacity one below what is already taken, no upgrade can fit. The refusal must
    // leave the purse untouched.
    session.change([&](Ship& ship) { ship.maxTurretCapacity = taken() - 1; });
    EXPECT_EQ(turrets.upgrade(inSlot(1)), "hangar_msg_max_turret_capacity");
    EXPECT_EQ(money(), 1e6);
}

struct AmmoLoadoutTest : HangarTest {
    /// "standard 24, fast 16, -"
    std::string aboard() {
        std::string all;
        // The prefix "player_missile_" has 15 characters, so cutting them off leaves "fast". An
        // empty slot has an empty key and must be caught first, because substr(15) would throw on
        // it.
        for (const HangarItem& item : ammo.slots())
            all += (all.empty() ? "" : ", ") +
                   (item.key.empty() ? "-" : item.key.substr(15) + " " + std::to_string(item.count));
        return all;
    }
    // Unlocks all kinds and fills the purse first, so that neither a lock nor the price can make
    // the purchase fail.
    void purchase(const std::string& kind) {
        unlockAll();
        setPurse(1e6);
        EXPECT_EQ(ammo.buy(kind), "");
    }
};

TEST_F(AmmoLoadoutTest, AKindThatMovesKeepsItsRoundsAndDrivesOutTheOther) {
    EXPECT_EQ(aboard(), "standard 24, fast 16, -");
    // A kind lies in one slot at most, so equipping one that is already aboard moves it and
    // empties its old slot. Its 16 rounds go along.
    EXPECT_EQ(ammo.equip({"player_missile_fast", 2}), "");
    EXPECT_EQ(aboard(), "standard 24, -, fast 16");
    EXPECT_EQ(ammo.equip({"player_missile_fast", 0}), "");
    EXPECT_EQ(aboard(), "fast 16, -, -");
    EXPECT_THAT(kindsOf(ammo.storage(1)), Contains("player_missile_standard"));
    ammo.unequip(0);
    EXPECT_EQ(aboard(), "standard 1, -, -") << "no ship sails without any";
}

TEST_F(AmmoLoadoutTest, TheHoldIsNeverOverfull) {
    purchase("player_missile_heavy");
    // The hold starts with 24 standard and 16 fast rounds. Five more standard ones make 29 and
    // fill it to 90, so the sixth is refused.
    for (int i = 0; i < 5; ++i) EXPECT_EQ(ammo.changeCount("player_missile_standard", 1), "");
    EXPECT_EQ(ammo.load().taken, 90);
    EXPECT_EQ(ammo.changeCount("player_missile_standard", 1), "hangar_msg_max_ammo_capacity");
    EXPECT_EQ(ammo.equip({"player_missile_heavy", 1}), "hangar_msg_max_ammo_capacity")
        << "what it would drive out counts until then";
    // Forty steps down from 16 stop at 1: counting down does not empty a slot, only unequip does.
    for (int i = 0; i < 40; ++i) ammo.changeCount("player_missile_fast", -1);
    EXPECT_EQ(aboard(), "standard 29, fast 1, -");
    // The third number is the count of rounds. The first two kinds now take 29 x 2 + 1 x 2 = 60,
    // and six heavy rounds at 5 each fill the remaining 30 exactly.
    EXPECT_EQ(ammo.equip({"player_missile_heavy", 2, 6}), "");
    EXPECT_EQ(ammo.load().taken, 90);
}

TEST_F(AmmoLoadoutTest, WhatIsSoldLeavesAllShips) {
    EXPECT_FALSE(ammo.sell("player_missile_standard")) << "every ship can fall back on it";
    EXPECT_TRUE(ammo.sell("player_missile_fast"));
    EXPECT_FALSE(ammo.sell("player_missile_fast"));
    // The purse holds the proceeds of one sale, so the refused second one has paid nothing.
    EXPECT_EQ(money(), 960);
    // A sold kind has to vanish from the other ships too, and a ship that loses it must still be
    // left with some ammunition.
    for (const Ship& ship : PrefsService::playableShips()) {
        EXPECT_FALSE(ship.ammoLoadout.contains("player_missile_fast")) << ship.prefabName;
        EXPECT_FALSE(ship.ammoLoadout.empty()) << ship.prefabName;
    }
    resetLoadout(session, LoadoutPart::Ammo);
    EXPECT_EQ(ship().ammoLoadout.size(), 1u) << "nor does a reset bring it back";
}

// The Orca has two modules built in, then a slot for each type.
struct ModuleLoadoutTest : HangarTest {
    // Buys two modules that suit slot 2, one for slot 3 and a hybrid that is offered for slot 4,
    // so that storage has something to tell apart in each test.
    ModuleLoadoutTest() {
        unlockAll();
        setPurse(1e6);
        for (const char* kind :
             {"ability_speed_active", "ability_turret_burst", "ability_armor", "ability_speed_armor"})
            EXPECT_EQ(modules.buy(kind), "");
    }
    // Finds the id of the owned module of a kind, since equip wants the id and not the kind. It is
    // empty if none is owned.
    std::string stored(const std::string& kind) {
        const Ability* found = findBy(PrefsService::playableAbilitiesOwned(), kind, &Ability::prefabName);
        return found ? found->itemId : "";
    }
};

TEST_F(ModuleLoadoutTest, EachSlotTakesItsTypeAndAHybridOneAll) {
    EXPECT_THAT(kindsOf(modules.storage(2)), ElementsAre("ability_speed_active", "ability_turret_burst"));
    EXPECT_THAT(kindsOf(modules.storage(3)), ElementsAre("ability_armor"));
    EXPECT_EQ(modules.storage(4).size(), 4u);
    EXPECT_NE(modules.equip({stored("ability_armor"), 2}), "");
    EXPECT_NE(modules.equip({stored("ability_speed_active"), 0}), "") << "that one is built in";
    // This must have no effect: the slots read after the restart still begin with the built-in
    // module.
    modules.unequip(0);

    EXPECT_EQ(modules.equip({stored("ability_speed_active"), 2}), "");
    // The second module drives the first out of slot 2. Storage for slot 4 then offers the first
    // again but not the second, which is aboard in another slot.
    EXPECT_EQ(modules.equip({stored("ability_turret_burst"), 2}), "");
    EXPECT_THAT(kindsOf(modules.storage(4)),
                ElementsAre("ability_speed_active", "ability_armor", "ability_speed_armor"));
    restart();
    EXPECT_THAT(kindsOf(modules.slots()), ElementsAre("ability_shrapnel_volley", "ability_perk_close",
                                                      "ability_turret_burst", "title_empty_slot", "title_empty_slot"));
}

TEST_F(ModuleLoadoutTest, AShipBelowItsLevelSaysSo) {
    std::vector<HangarItem> storage = modules.storage(4);
    EXPECT_EQ(storage[3].kind, "ability_speed_armor");
    EXPECT_EQ(storage[3].hindranceNumber, 6);
    // A level that is too low does not prevent fitting. The slot reports the hindrance until the
    // ship reaches level 6, and exactly 6 is enough.
    EXPECT_EQ(modules.equip({storage[3].key, 4}), "") << "it waits there";
    EXPECT_EQ(modules.slots()[4].hindrance, "hangar_module_locked_min_lvl");
    session.change([](Ship& ship) { ship.display.level = 6; });
    EXPECT_EQ(modules.slots()[4].hindrance, "");
}

TEST_F(ModuleLoadoutTest, ModulesForSquadronsSayWhenThereAreNone) {
    EXPECT_EQ(modules.buy("ability_dock_all_fighters"), "");
    const std::string allHome = stored("ability_dock_all_fighters");
    EXPECT_EQ(modules.card(allHome).item.hindrance, "hangar_module_needs_squadrons");
    // The hindrance is judged for the ship being shown, so the same item loses it when another
    // ship is chosen.
    session.show("player_proteus");
    EXPECT_EQ(modules.card(allHome).item.hindrance, "");
}

TEST_F(ModuleLoadoutTest, AResetPutsAllIntoStorageButWhatIsBuiltIn) {
    EXPECT_EQ(modules.equip({stored("ability_armor"), 3}), "");
    // Leaves 19 of the 24 standard rounds, so that the full reset has a count to restore.
    ammo.changeCount("player_missile_standard", -5);
    // A reset of one part leaves the others alone: the four guns go to storage while the armor
    // stays in slot 3.
    EXPECT_EQ(resetLoadout(session, LoadoutPart::Turrets), "Pursuit Destroyer: turrets removed.");
    EXPECT_EQ(turrets.storage(0).size(), 4u);
    EXPECT_EQ(modules.slots()[3].kind, "ability_armor");
    resetLoadout(session, LoadoutPart::All);
    restart();
    session.show("player_orca");
    EXPECT_EQ(modules.storage(4).size(), 4u);
    EXPECT_EQ(modules.slots()[0].kind, "ability_shrapnel_volley");
    EXPECT_EQ(ammo.slots()[0].count, 24);
    EXPECT_EQ(turrets.load().taken, 0);
}
