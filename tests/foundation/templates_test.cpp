#include "foundation/constants.h"
#include "foundation/records/turret.h"
#include "foundation/templates/runtime_prefab_service.h"
#include "saves_fixture.h"

TEST_F(SavesTest, TemplatesAreFoundForEachSide) {
    for (const char* name : {"player_turret_flak", "enemy_turret_flak", "player_turret_rail"})
        game.templates.add(name, "{}");
    EXPECT_EQ(RuntimePrefabService::findSimilar("player_turret_flak", Constants::PREFIX_ENEMY), "enemy_turret_flak");
    EXPECT_EQ(RuntimePrefabService::findSimilar("friendly_turret_rail", Constants::PREFIX_PLAYER),
              "player_turret_rail");
    EXPECT_EQ(RuntimePrefabService::findSimilar("player_turret_rail", Constants::PREFIX_ENEMY), "");
    EXPECT_EQ(RuntimePrefabService::getPrefab("Player_turret_rail"), nullptr) << "letters count as they are";
}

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
