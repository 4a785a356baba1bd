#pragma once

#include "battle/battle_state_service.h"
#include "battle/mission_config_service.h"
#include "combat/battle_tracking_service.h"
#include "engine/data/enum_values.h"
#include "engine/files/resources.h"
#include "engine/input/keys.h"
#include "engine/interface/interface.h"
#include "engine/interface/widgets/widget.h"
#include "foundation/constants.h"
#include "foundation/interface_texts.h"
#include "foundation/scenes/game_session.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"
#include "tests/foundation/saves_fixture.h"

/// The game of a new player, without a window, for all tests that fight. It has no interface before a test opens one;
/// then there is a screen to look at, and hands to press what is on it.
///
/// BattleTest begins with a battle that nobody has come to. MissionTest and WholeGameTest open a mission.
struct GameTest : SavesTest {
    GameTest() : SavesTest(resources::templateFolders()) {}

    void openInterface(bool isTouch = false) {
        Constants::isForceDebugMobile = isTouch;
        game.interface = std::make_unique<ui::Interface>(game);
        game.interface->setTouch(isTouch);
        InterfaceTexts::provide(*game.interface);
    }
    /// "BattleServices" is a battle without any screen, "BattleScene" has all of them.
    void enter(const Mission& mission, const std::string& scene, int frames) {
        GameSession::instance()->missionOverride = mission;
        game.scenes.change(scene);
        game.runFrames(frames);
    }
    void run(double seconds) { game.runFrames(int(std::lround(seconds * 60))); }
    template <class T> T& the() { return *Handle<T>(game.scene().first<T>(Which::All)); }
    /// What each of its statistics is multiplied by.
    static PerValue<BuffType, float> buffsOf(const ShipController& unit) {
        PerValue<BuffType, float> buffs;
        for (BuffType type : valuesOf<BuffType>()) buffs[type] = unit.buff(type);
        return buffs;
    }

    // The player's hands.

    Vector2 pixelOf(Vector3 point) { return game.cameras.view().placeOf(point).pixel; }
    void send(InputEvent event, int frames = 1) {
        game.input.add(std::move(event));
        game.runFrames(frames);
    }
    /// It may be called by what it does, as in keys.h.
    void press(const std::string& key, int frames = 1) {
        send({.kind = InputEvent::KeyDown, .key = keyFor(key)}, frames);
        send({.kind = InputEvent::KeyUp, .key = keyFor(key)});
    }
    void pointAt(Vector2 pixel, int frames = 1) {
        send({.kind = InputEvent::PointerMove, .pixel = pixel, .way = pixel - game.input.pointer()}, frames);
    }
    /// With 0 frames between, the game hears of both clicks at once, as on a slow machine.
    void doubleClick(const ui::Widget& widget, int framesBetween) {
        pointAt(widget.box.centre() * game.interface->pixelsPerUnit());
        for (int clicks = 0; clicks < 2; ++clicks) {
            for (auto kind : {InputEvent::KeyDown, InputEvent::KeyUp})
                game.input.add({.kind = kind, .key = "left button"});
            game.runFrames(framesBetween);
        }
    }
    void click(const std::string& button, Vector3 point) {
        pointAt(pixelOf(point));
        press(button + " button");
    }
};
