/*
 * Gives tests of modules a flagship to fit out, a sturdy enemy with silent turrets, and a way to
 * compare the battle before and after. A test calls fit() first, takes state(), presses a key
 * through use() and compares state() again once the module is over. Slots follow the order of the
 * ids given to fit(), so slot 0 answers to the key "module1".
 */
#pragma once

#include "abilities/modules/ability_controller.h"
#include "abilities/modules/ship_abilities_manager.h"
#include "combat/battle_view.h"
#include "combat/time_scale_service.h"
#include "engine/cameras/virtual_camera.h"
#include "ships/conditions/ship_aux_power_controller.h"
#include "tests/battle_ui/controls_fixture.h"

/// A flagship with modules from the catalogue, all the power that they need, and an enemy ahead.
struct ModulesTest : ControlsTest {
    ModulesTest() {
        Ship strong = record("enemy_raider", 100000);
        target = &enemy(strong, {0, 0, 60});
        target->turretsOff.hold(*target);
    }
    void fit(std::vector<std::string> ids, const std::string& name = "player_tiamat") {
        Ship ship = *Ship::named(name);
        ship.display.level = 99;
        ship.maxAuxPower = 1000;
        ship.maxAmmoCapacity = 30;
        // The ship's own modules have to go, or they would take the first slots.
        ship.abilityLoadout.clear();
        for (const std::string& id : ids) ship.abilityLoadout.push_back({.prefabName = id});
        flagship->setup(ship);
        // Only after setup, which brings in the new limit of 1000.
        flagship->apController()->setCurrentAp(500);
        game.runFrames(60);  // once a second her speed follows the missiles aboard
    }
    AbilityController& module(size_t slot = 0) { return *flagship->get<ShipAbilitiesManager>()->modules().at(slot); }

    /// As the player does it; the film is skipped.
    void use(const std::string& key = "module1") {
        press(key);
        // Modules that need aiming wait for a point while time runs at half speed; the others have
        // begun already.
        if (command.isAnyAwaitingInteraction()) {
            game.runFrames(10);
            EXPECT_FLOAT_EQ(TimeScaleService::timeScale(), 0.5f);
            command.pick(target->transform().position());
        }
        game.runFrames(2);
        BattleView::current().skip();
        game.runFrames(2);
    }

    /// All that a module can change, and has to give back.
    std::vector<float> state() {
        // The values have no labels, only a fixed order, so a result is good only for comparison
        // with another one from the same test.
        std::vector<float> values{TimeScaleService::timeScale()};
        for (const ShipController* unit : {flagship, target})
            std::ranges::copy(buffsOf(*unit), std::back_inserter(values));
        BattleView& view = BattleView::current();
        for (const Holds* holds :
             {&view.displaysOff, &view.displaysInert, &view.letterBox, &view.skipOffers, &camera->wideView,
              &game.cameras.realTime, &game.cameras.blendSeconds, &game.input.keyboardOff, &game.input.mouseOff,
              &flagship->steeringOff, &flagship->abilitiesOff, &target->abilitiesOff, &tracking->clockOff})
            values.push_back(holds->held());
        values.push_back(command.isAnyAwaitingInteraction());
        values.push_back(game.cameras.live() == camera->gameplayVCam.get());
        return values;
    }

    template <class T> float count() { return float(game.scene().all<T>().size()); }

    // Not owned; a test that destroys the ship must not use it, or state(), afterwards.
    ShipController* target;
    // Set by a test before the use, for expectations that build on the earlier speed.
    float speedBefore = 1;
};
