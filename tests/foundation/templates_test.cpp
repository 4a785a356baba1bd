/*
 * Checks how weapons and turrets are looked up by name, side and owned item, and how the warm-up
 * behaves. The lookups return pointers, null where nothing fits. The warm-up is a component that
 * removes itself when it is done, so the tests watch a handle to it become empty.
 */
#include "engine/files/resources.h"
#include "engine/interface/interface.h"
#include "foundation/constants.h"
#include "foundation/interface_texts.h"
#include "foundation/records/projectile.h"
#include "foundation/records/turret.h"
#include "foundation/startup/warm_up.h"
#include "foundation/templates/runtime_prefab_service.h"
#include "saves_fixture.h"

// The counterpart is found by exchanging the prefix of the side, and asking for a turret's own
// side gives the same turret. Where the other side has no such kind, the result is null, so
// callers have to check it.
TEST(Templates, TheOtherSideHasTheSameKindUnderItsOwnName) {
    const char *player = Constants::PREFIX_PLAYER, *enemy = Constants::PREFIX_ENEMY;
    using Service = RuntimePrefabService;
    EXPECT_EQ(Service::findSimilarWeapon("player_missile_standard", enemy)->prefabName, "enemy_missile_standard");
    EXPECT_EQ(Service::findSimilarWeapon("enemy_missile_standard", player)->prefabName, "player_missile_standard");
    EXPECT_EQ(Service::findSimilarTurret("player_turret_flak", enemy)->prefabName, "enemy_turret_flak");
    EXPECT_EQ(Service::findSimilarTurret("player_turret_flak", player)->prefabName, "player_turret_flak");
    EXPECT_EQ(Service::findSimilarTurret("player_turret_breaker", enemy), nullptr);
}

// With the id of an owned turret, its saved level counts. An empty id and one that is not owned
// ("sold") both give the basic values. A name has to match completely: "enemy_turret" finds
// nothing although longer names begin with it.
TEST_F(SavesTest, NewThingsAreSetUpAsThePlayerHasThem) {
    Turret owned = PrefsService::playableTurretsOwned().front().nextLevel();
    PrefsService::updateInOwnedTurrets({owned});
    auto damage = [&](const std::string& itemId) {
        return RuntimePrefabService::turretFor(owned.prefabName, itemId)->shipMaxDamage;
    };
    EXPECT_GT(damage(owned.itemId), damage(""));
    EXPECT_EQ(damage("sold"), damage(""));
    EXPECT_EQ(RuntimePrefabService::turretFor("enemy_turret_gatling")->prefabName, "enemy_turret_gatling");
    EXPECT_EQ(RuntimePrefabService::turretFor("enemy_turret"), nullptr);
}

struct WarmUpTest : SavesTest {
    // Interface and texts are in place before the warm-up is created. It belongs to the lasting
    // scene, so a change of scene does not remove it.
    WarmUpTest() : SavesTest(resources::templateFolders()) {
        game.interface = std::make_unique<ui::Interface>(game);
        InterfaceTexts::provide(*game.interface);
        warmUp = game.scenes.lasting().create("warm-up").add<WarmUp>();
    }

    Handle<WarmUp> warmUp;
};

TEST_F(WarmUpTest, ReadsEverythingWithoutAWarning) {
    logSink = [this](LogLevel level, const std::string& line) {
        if (level >= LogLevel::Warning) log.push_back(line);
    };
    EXPECT_TRUE(game.runUntil([&] { return !warmUp; }, 120));
}

// The warm-up otherwise spreads over many frames, with a limit of 120 for waiting above. Once a
// battle begins, it has to be over within two.
TEST_F(WarmUpTest, LeavesNothingForTheMiddleOfABattle) {
    game.scenes.change("BattleScene");
    game.runFrames(2);
    EXPECT_FALSE(warmUp);
}
