#include "battle/field/pickup_bundle_controller.h"
#include "battle_ui/displays/world_signs_ui_controller.h"
#include "tests/battle_ui/displays_fixture.h"

TEST_F(DisplaysTest, ThePictureHissesWhileAnyCauseBlindsALivingFlagship) {
    auto storm = std::make_unique<UnitCondition>(*flagship, StatusEffect::DisableOps);
    wreckRoom(*flagship, SubsystemType::Operations, 1);
    EXPECT_TRUE(game.runUntil([&] { return game.drawing.looks["sensor_blackout"].held(); }, 5.1));
    storm.reset();
    wreckRoom(*flagship, SubsystemType::Operations, 1);
    game.runFrames(1);
    EXPECT_TRUE(game.drawing.looks["sensor_hiss"].held());
    flagship->setHitPoints(0);
    game.runFrames(1);
    EXPECT_FALSE(game.drawing.looks["sensor_hiss"].held() || game.drawing.looks["sensor_blackout"].held());
}

TEST_F(DisplaysTest, ACrateOpensByItsButton) {
    Handle crate(game.scene().instantiate("pickup_bundle", {.position = {30, 0, 0}}).require<PickupBundleController>());
    the<WorldSignsUIController>().offerCrate(*crate);
    game.runFrames(30);
    game.interface->paint();  // marks find their places in a picture
    EXPECT_TRUE(game.interface->tap("openCrate"));
    game.runFrames(90);
    EXPECT_FALSE(crate);
    EXPECT_TRUE(shown<WorldSignsUIController>().crates.empty());
}
