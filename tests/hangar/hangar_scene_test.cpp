#include "engine/drawing/model_renderer.h"
#include "engine/interface/interface.h"
#include "foundation/scenes/scene_loading_service.h"
#include "foundation/texts/interface_texts.h"
#include "hangar/screens/currency_view_controller.h"
#include "hangar/screens/hangar_loadout_ui_controller.h"
#include "hangar/screens/hangar_picker_ui_controller.h"
#include "hangar/stage/ship_stand.h"
#include "tests/missions/whole_game_fixture.h"
#include "weapons/base_weapon_controller.h"
#include "weapons/ship_turrets_manager.h"
#include "weapons/turret_controller.h"

/// The hangar, by the buttons that a player has.
struct HangarSceneTest : WholeGameTest {
    HangarSceneTest() {
        world.interface = std::make_unique<ui::Interface>(world);
        InterfaceTexts::provide(*world.interface);
    }
    void enter() {
        SceneLoadingService::instance()->loadScene(Constants::Scene::HangarScene);
        waitFor("HangarScene");
    }
    void waitFor(const std::string& scene) {
        ASSERT_TRUE(world.runUntil(
            [&] { return world.scene().name == scene && !SceneLoadingService::instance()->isLoadingScene(); }, 20))
            << scene;
        run(1);
    }
    bool tap(const std::string& widget, int number = 0) {
        bool isDone = world.interface->tap(widget, number);
        run(0.5);
        return isDone;
    }
    /// All in turn; the last letter may say which of several.
    void tapAll(const std::vector<std::string>& widgets) {
        for (const std::string& widget : widgets) EXPECT_TRUE(tap(widget)) << widget;
    }
    HangarController& hangar() { return the<HangarController>(); }
    const Ship& ship() { return hangar().session.ship(); }
    static double credits() { return PrefsService::playerCurrencies()[ResourceType::Money]; }
    static SceneParameters& params() { return SceneLoadingService::instance()->params; }
    /// On their mounts, in front of the player.
    std::vector<std::string> gunsOf(ShipController& unit) {
        std::vector<std::string> guns;
        for (TurretController* gun : unit.require<ShipTurretsManager>().currentTurretControllers())
            guns.push_back(gun->turret.prefabName + " " + std::to_string(gun->turret.display.level));
        return guns;
    }
};

TEST_F(HangarSceneTest, ANewPlayerMakesHisShipBetterAndFightsWithExactlyThat) {
    PrefsService::updateCurrency(ResourceType::Money, 100'000);
    GameSession::instance()->missionOverride = harmless({});
    params().set("hangar_canLaunch", true);
    enter();
    tapAll({"presentFleetRanks", "claimAll", "continue", "close"});

    tapAll({"openUpgrades", "increase", "increase", "apply"});
    tap("answer", 1);
    EXPECT_EQ(ship().display.level, 3);

    tapAll({"selectTab"});
    world.interface->tap("selectTab", 1);
    run(0.5);
    ASSERT_EQ(hangar().tab(), HangarTab::Turrets);
    double before = credits();
    world.interface->tap("slot", 4);
    run(0.5);
    tapAll({"openShop", "goods", "buy"});
    tap("answer", 1);
    EXPECT_EQ(credits(), before - 360);
    tapAll({"back"});
    world.interface->tap("slot", 3);
    run(0.5);
    tapAll({"unequip"});
    world.interface->tap("slot", 4);
    run(0.5);
    EXPECT_EQ(gunsOf(*hangar().stand().unit()).size(), 3u);
    tapAll({"stored"});
    EXPECT_EQ(gunsOf(*hangar().stand().unit()).size(), 4u) << "it is tried out";
    tapAll({"equip"});
    the<HangarLoadoutUIController>().model.page = CardPage::Upgrade;
    EXPECT_EQ(ship().turretLoadout.size(), 5u);

    tapAll({"back", "openAmmo", "more", "more", "back", "launch"});
    Ship saved = ship();
    std::vector<std::string> guns = gunsOf(*hangar().stand().unit());
    waitFor("BattleScene");
    EXPECT_TRUE(equal(flagship().ship, saved));
    EXPECT_EQ(gunsOf(flagship()), guns);
    EXPECT_EQ(saved.ammoLoadout.at("player_missile_standard").ammoCount, 26);
    EXPECT_FALSE(params().has("hangar_canLaunch"));
}

TEST_F(HangarSceneTest, LeadsBackToWhereThePlayerCameFrom) {
    params().set("is_instantAction", true);
    params().set("hangar_previousSceneIndex", int(Constants::Scene::MenuScene));
    enter();
    EXPECT_FALSE(tap("launch")) << "nothing waits for him";
    tapAll({"openModules", "back"});
    EXPECT_EQ(hangar().tab(), std::nullopt);
    int left = 0;
    hangar().onExitHangar = [&] { ++left; };
    tap("back");
    EXPECT_EQ(left, 1);
    EXPECT_EQ(world.scene().name, "HangarScene") << "a freeport closes it itself";
    hangar().onExitHangar = {};
    tap("back");
    waitFor("MenuScene");
    EXPECT_FALSE(params().has("is_instantAction"));
}

TEST_F(HangarSceneTest, ALockedShipCanOnlyBeLookedAt) {
    params().set("hangar_canLaunch", true);
    enter();
    tapAll({"player_talon"});
    EXPECT_EQ(hangar().stand().unit()->ship.prefabName, "player_talon");
    EXPECT_EQ(PrefsService::currentPlayerShip().prefabName, "player_orca");
    for (const char* way : {"launch", "openAmmo", "resetAll"}) EXPECT_FALSE(tap(way)) << way;
    auto& picker = the<HangarPickerUIController>().model;
    EXPECT_EQ(picker.lock + picker.lockRank, "title_fleet_rank_unlock_at8");
    tapAll({"nextShip", "nextShip", "nextShip"});
    tap("nextShip");
    EXPECT_EQ(hangar().stand().unit()->ship.prefabName, picker.ships.back().id) << "there is no next one";

    hangar().availableShips = {"player_orca"};
    tapAll({"previousShip"});
    EXPECT_EQ(hangar().ships().size(), 1u);
}

TEST_F(HangarSceneTest, WhatIsOnlyTriedOutIsNotKept) {
    enter();
    Turret gun = newlyOwned(*Turret::named("player_turret_flak"));
    PrefsService::addToOwnedTurrets(gun);
    Ship before = ship();
    tapAll({"openTurrets"});
    tap("slot", 1);
    tap("stored", 1);
    EXPECT_EQ(gunsOf(*hangar().stand().unit())[1], "player_turret_flak 1");
    tapAll({"nextSlot"});
    EXPECT_EQ(gunsOf(*hangar().stand().unit())[1], "player_turret_gatling 1");
    tap("stored", 1);
    tapAll({"close", "back"});
    EXPECT_EQ(gunsOf(*hangar().stand().unit())[2], "player_turret_cannon 1");
    EXPECT_TRUE(equal(ship(), before));
}
