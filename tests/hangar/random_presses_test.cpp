/*
 * Plays the hangar with random clicks and checks after each one that wealth has not grown and that
 * items and loadouts still agree. Each run builds an engine on the same folder, loads what the
 * last run left, presses and ends wherever it happens to be. Two things are carried between runs:
 * the purse as of the last check and the progress at the end, which the next start must reproduce.
 * The asserts only leave the function they stand in, so the loops ask for fatal failures
 * themselves.
 */
#include <set>

#include "devtools/bot/bot_game.h"
#include "engine/files/resources.h"
#include "engine/input/input_event.h"
#include "engine/interface/interface.h"
#include "engine/interface/screen.h"
#include "engine/interface/widgets/widget.h"
#include "engine/math/random.h"
#include "foundation/constants.h"
#include "foundation/interface_texts.h"
#include "foundation/records/fleet_rank.h"
#include "tests/hangar/hangar_fixture.h"

namespace fs = std::filesystem;

/// Presses what can be pressed, at random, on a real folder, and starts the game anew in between.
struct RandomPressesTest : SavesTest {
    // A folder left by an earlier process with the same number would otherwise be loaded as
    // progress.
    RandomPressesTest() { fs::remove_all(folder); }
    ~RandomPressesTest() override {
        // Turns the saves away from the folder before it is deleted.
        useFolder({});
        fs::remove_all(folder);
    }

    /// All that the player could turn into credits and kits. Nothing that he does in the hangar makes it more.
    struct Purse {
        double credits = 0, upgradeKits = 0;
    };
    static Purse purse() {
        Purse all{HangarTest::money(), HangarTest::upgradeKits()};
        // Fitted items count at their selling price too, so moving one between ship and storage
        // changes nothing, and a sale only turns its value into credits.
        for (const Turret& turret : PrefsService::playableTurretsOwned()) all.credits += turret.sellPrice();
        for (const Ability& module : PrefsService::playableAbilitiesOwned()) all.credits += module.sellPrice();
        for (const Projectile& missile : PrefsService::playableProjectiles())
            if (missile.isPurchased) all.credits += missile.sellPrice();
        // Rewards not yet claimed are counted in advance. Claiming one then moves it into the
        // purse and does not look like a gain.
        for (const Reward& reward : PrefsService::getUnclaimedRewards(PrefsService::playableFleetRanks()))
            (reward.type == ResourceType::UpgradeKit ? all.upgradeKits : all.credits) += reward.amount();
        return all;
    }

    // Serves turrets and modules alike; slotsOf picks the loadout to look at. The first pass notes
    // which ship carries each id and fails if an id turns up in two slots. The second compares
    // that with the ship named in the item itself.
    template <class Slots, class Items> static void checkItems(const Slots& slotsOf, const Items& owned) {
        std::set<std::string> known;
        std::map<std::string, std::string> carriers;
        for (const Ship& ship : PrefsService::playableShips())
            for (auto& slot : slotsOf(ship))
                if (!slot.itemId.empty())
                    ASSERT_TRUE(carriers.emplace(slot.itemId, ship.prefabName).second) << slot.prefabName << " twice";
        for (auto& item : owned) {
            ASSERT_TRUE(known.insert(item.itemId).second) << item.prefabName << " is doubled";
            // For an item aboard no ship the lookup yields an empty string, which is just what a
            // stored item must have as its ship's name.
            ASSERT_EQ(item.shipPrefabName, carriers[item.itemId]) << item.prefabName << " is lost";
        }
    }
    void check() {
        ASSERT_GE(HangarTest::money(), 0);
        ASSERT_GE(HangarTest::upgradeKits(), 0);
        Purse now = purse();
        // Sums of fractional prices may differ by a rounding error, hence the small allowance for
        // credits; kits get none.
        ASSERT_LE(now.credits, before.credits + 0.01);
        ASSERT_LE(now.upgradeKits, before.upgradeKits);
        // The bound moves down with each check, so money gained later cannot hide behind money
        // spent earlier.
        before = now;
        checkItems([](auto& ship) { return ship.turretLoadout; }, PrefsService::playableTurretsOwned());
        checkItems([](auto& ship) { return ship.abilityLoadout; }, PrefsService::playableAbilitiesOwned());
        for (Ship ship : PrefsService::playableShips()) {
            ASSERT_LE(ShipExtensions::currentTurretCapacity(ship), ship.getMaxTurretCapacity()) << ship.prefabName;
            ASSERT_LE(ShipExtensions::currentAmmoCapacity(ship), ship.getMaxAmmoCapacity()) << ship.prefabName;
            // Validation runs on a copy and must find nothing to mend. If it changes something,
            // the last press has left the loadout invalid.
            Ship whole = ship;
            ShipExtensions::validateLoadouts(whole);
            ASSERT_TRUE(equal(whole, ship)) << ship.prefabName;
        }
    }

    /// The entries of a list stand together, so that a long one is not pressed more often than a button.
    using Choices = std::vector<std::vector<ui::Widget*>>;
    static void collect(ui::Widget& widget, Choices& choices) {
        // What cannot be used hides its children as well, so the search does not go below it.
        if (!widget.usable()) return;
        if (widget.tappable()) {
            // A group is created with its first widget and so is not empty, which makes looking at
            // its first entry valid.
            auto same = std::ranges::find(choices, widget.blueprint, [](auto& some) { return some[0]->blueprint; });
            if (same == choices.end()) choices.push_back({&widget});
            else same->push_back(&widget);
        }
        for (auto& child : widget.children) collect(*child, choices);
    }
    /// Buttons that change nothing, and lead away from those that do.
    static inline const std::set<std::string> idle{"back",       "close",     "explain",           "explainCurrency",
                                                   "selectPage", "selectTab", "presentFleetRanks", "showFuelInfo"};
    static void press(Engine& game) {
        // The click is aimed at the centre of a widget's box, so the boxes have to be up to date
        // first.
        game.interface->layOut();
        Choices choices;
        for (ui::Screen* screen : game.interface->reachable()) collect(*screen->root, choices);
        auto isIdle = [](auto& some) { return idle.contains(some[0]->tap); };
        // Nine times in ten the idle buttons are left out, unless there is nothing else, as on a
        // page with only a way back. Otherwise the list would be empty and the game would be stuck
        // there.
        if (Random::chance(0.9f) && !std::ranges::all_of(choices, isIdle)) std::erase_if(choices, isIdle);
        if (choices.empty()) return;
        // Picks a group first and then one of its widgets, and converts the place from interface
        // units to pixels.
        Vector2 at = Random::pick(Random::pick(choices))->box.centre() * game.interface->pixelsPerUnit();
        game.input.add({.kind = InputEvent::PointerMove, .pixel = at});
        // Press and release each get a frame of their own, so that the game sees the button held
        // down in between.
        for (auto kind : {InputEvent::KeyDown, InputEvent::KeyUp}) {
            game.input.add({.kind = kind, .key = "left button", .pixel = at});
            game.runFrames(1);
        }
        if (Random::chance(0.05f)) game.input.add({.kind = InputEvent::Text, .text = "<b>{0}"});
        if (Random::chance(0.02f)) game.input.add({.kind = InputEvent::Wheel, .way = {0, Random::real(-9, 9)}});
    }
    void becomeRich() {
        HangarTest::unlockAll();
        HangarTest::setPurse(400'000, 12);
        for (const char* kind : {"player_turret_rail", "player_turret_laser_2", "player_turret_flak"})
            HangarTest::own(kind, 2);
        // Without a new starting point the next check would take these gifts for money made by
        // pressing.
        before = purse();
    }
    /// A run of the game that ends at any moment.
    void play(int presses) {
        useFolder(folder);
        Engine game(resources::templateFolders());
        game.interface = std::make_unique<ui::Interface>(game);
        InterfaceTexts::provide(*game.interface);
        PrefsService::init();
        // Compares the progress just loaded with that at the end of the run before. On the first
        // run there is nothing to compare.
        ASSERT_TRUE(left.empty() || BotGame::progress() == left) << "a start has changed what the player has";
        if (before.credits == 0) becomeRich();
        check();
        for (int i = 0; i < presses && !HasFatalFailure(); ++i) {
            // A press may have led out of the hangar.
            if (game.scene().name != "HangarScene") game.scenes.change("HangarScene");
            press(game);
            // Sometimes no frame passes, so the next press comes while the last one may still be
            // taking effect.
            game.runFrames(Random::whole(0, 4));
            check();
        }
        left = BotGame::progress();
    }

    // The process number keeps test runs that go on side by side out of each other's folder.
    const fs::path folder = fs::temp_directory_path() / ("random_presses_" + std::to_string(getpid()));
    Purse before;
    /// All that he had when the last run of the game ended.
    std::string left;
};

TEST_F(RandomPressesTest, NeverMakeMoneyNorLoseThings) {
    // A fixed seed repeats the same presses, so a failure can be found again. Twelve runs make up
    // to 3,600 of them.
    Random::seed(3);
    for (int start = 0; start < 12 && !HasFatalFailure(); ++start) play(300);
}
