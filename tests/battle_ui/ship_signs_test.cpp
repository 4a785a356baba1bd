/*
 * Checks what the battle screen shows about the flagship's sight, about crates and pickups lying
 * on the ice, and which colours stand for sides and rarities. Each test changes the scene, lets
 * frames pass and then reads the model of a display, the looks held by the drawing, or a button in
 * the painted interface. Frames have to run between a change and its check, because the displays
 * follow the scene rather than being told.
 */
#include "battle/field/pickup_bundle_controller.h"
#include "battle_ui/marks/world_signs_ui_controller.h"
#include "combat/time_scale_service.h"
#include "engine/interface/kit.h"
#include "foundation/records/item_rarity.h"
#include "ships/side_colours.h"
#include "tests/battle_ui/displays_fixture.h"

TEST_F(DisplaysTest, ThePictureHissesWhileAnyCauseBlindsALivingFlagship) {
    // Owned by a pointer so that the condition can be ended in the middle of the test, leaving the
    // wrecked room as the other cause.
    auto storm = std::make_unique<UnitCondition>(*flagship, StatusEffect::DisableOps);
    wreckRoom(*flagship, SubsystemType::Operations, 1);
    EXPECT_TRUE(game.runUntil([&] { return game.drawing.looks["sensor_blackout"].held(); }, 5.1));
    storm.reset();
    wreckRoom(*flagship, SubsystemType::Operations, 1);
    game.runFrames(1);
    EXPECT_TRUE(game.drawing.looks["sensor_hiss"].held());
    // This look comes and goes, so the test waits up to a second for it instead of asking at one
    // moment.
    auto splits = [&] { return game.drawing.looks["aberration"].held(); };
    EXPECT_TRUE(game.runUntil(splits, 1));
    TimeScaleService::quarterTime(*flagship);
    game.runFrames(1);
    EXPECT_FALSE(game.runUntil(splits, 1)) << "the picture is calm for whoever gives orders";
    // Undoes the quarter time, after which the splitting must start again while the hiss has a
    // cause.
    TimeScaleService::setToLastTime(*flagship);
    EXPECT_TRUE(game.runUntil(splits, 1));
    flagship->setHitPoints(0);
    game.runFrames(1);
    for (const char* look : {"sensor_hiss", "sensor_blackout", "aberration"})
        EXPECT_FALSE(game.drawing.looks[look].held()) << look;
}

TEST_F(DisplaysTest, ACrateOpensByItsButton) {
    // A handle turns empty when its object is destroyed, which the last lines check; a plain
    // reference would dangle there.
    Handle crate(game.scene().instantiate("pickup_bundle", {.position = {30, 0, 0}}).require<PickupBundleController>());
    game.runFrames(30);
    game.interface->paint();  // marks find their places in a picture
    EXPECT_TRUE(game.interface->tap("openCrate"));
    game.runFrames(90);
    EXPECT_FALSE(crate);
    EXPECT_TRUE(shown<WorldSignsUIController>().crates.empty());
}

TEST_F(DisplaysTest, ACrateLocksItselfForGoodWhenItsTimeIsUp) {
    auto& crate = game.scene().instantiate("pickup_bundle", {.position = {30, 0, 0}}).require<PickupBundleController>();
    crate.setAutoLockTime(10);
    game.runFrames(15);
    // A copy of the button as it is now. It does not follow the crate and has to be fetched again
    // after the time is up.
    CrateButton button = shown<WorldSignsUIController>().crates.at(0);
    EXPECT_TRUE(button.canBeOpened);
    // 15 frames are a quarter of a second, so 9.75 of the 10 seconds are left and the text begins
    // with 09.
    EXPECT_EQ(button.timeLeft.substr(0, 3), "09:");
    // Together with the frames before, this passes the ten seconds.
    game.runFrames(60 * 10);
    button = shown<WorldSignsUIController>().crates.at(0);
    EXPECT_TRUE(button.isLocked && !button.canBeOpened && button.timeLeft.empty());
    // Opening a locked crate must not even start its progress.
    crate.open();
    EXPECT_FALSE(crate.progress());
}

TEST_F(DisplaysTest, SidesAndRaritiesHaveTheSameColourOnTheIceAndOnTheScreen) {
    const ui::Theme& theme = game.interface->kit().theme;
    // The flag in the second argument tells the player's own side from its friends: the same
    // faction gives two colours.
    EXPECT_EQ(theme.colour("Ours"), SideColours::sign(Faction::Friendly, false));
    EXPECT_EQ(theme.colour("Friend"), SideColours::sign(Faction::Friendly, true));
    EXPECT_EQ(theme.colour("Enemy"), SideColours::sign(Faction::Enemy, true));
    EXPECT_EQ(theme.colour("Nobody"), SideColours::sign(Faction::Neutral, true));
    for (ItemRarity rarity : {ItemRarity::Common, ItemRarity::Uncommon, ItemRarity::Rare, ItemRarity::Elite})
        EXPECT_EQ(theme.colour(nameOf(rarity)), Colour(ItemRarityExtensions::getColorHex(rarity))) << nameOf(rarity);
}

TEST_F(DisplaysTest, APickupShowsWhatIsInItUntilItIsTaken) {
    for (const char* kind : {"ammo", "energy", "health", "module", "money", "turret", "upgrade_kit"}) {
        SCOPED_TRACE(kind);
        Handle<SceneObject> pickup = game.scene().instantiate("pickup_" + std::string(kind), {.position = {30, 0, 0}});
        game.runFrames(3);
        // Copied, since the list of the display empties as soon as the pickup is taken.
        const std::vector<PickupSign> signs = shown<WorldSignsUIController>().pickups;
        ASSERT_EQ(signs.size(), 1);
        // The icon's name comes from the pickup, so a kind without a drawing for it is caught
        // here.
        EXPECT_FALSE(resources::find("Images/Interface/ic_" + signs[0].icon + ".svg").empty()) << signs[0].icon;
        pickup->require<PickupController>().onDestroyPickup(true);
        game.runFrames(3);
        EXPECT_TRUE(shown<WorldSignsUIController>().pickups.empty());
    }
}
