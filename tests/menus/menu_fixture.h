/*
 * Gives menu tests a running game without a window: an engine with its interface, started up and
 * past splash, prologue and first hangar visit. Tests open a scene by name and tap widgets, and
 * both calls run frames afterwards so that the effect can be checked at once.
 */
#pragma once

#include "engine/files/resources.h"
#include "engine/interface/interface.h"
#include "foundation/scenes/game_session.h"
#include "foundation/startup/orvik_application.h"
#include "tests/foundation/saves_fixture.h"

/// The game outside of battles, as a player taps his way through it who has left the prologue behind him.
struct MenuTest : SavesTest {
    MenuTest() : menuGame(resources::templateFolders()) {
        menuGame.interface = std::make_unique<ui::Interface>(menuGame);
        OrvikApplication::BeforeSceneLoad(menuGame);
        menuGame.runFrames(5);
        GameSession::instance()->didShowSplash = true;
        PrefsService::setDidStartE0M0(true);
        PrefsService::setDidSeeHangar(true);
    }
    void open(const std::string& scene) {
        menuGame.scenes.change(scene);
        menuGame.runFrames(30);
    }
    bool tap(const std::string& widget, int number = 0) {
        // False means that no such widget could be tapped; number counts from 0 among those of the
        // same name.
        bool isDone = menuGame.interface->tap(widget, number);
        menuGame.runFrames(60);
        return isDone;
    }
    // Gives null when the scene has none, so tests use it to check that something is gone.
    template <class T> T* find() { return menuGame.scene().first<T>(Which::All); }
    template <class T> T& the() { return *Handle<T>(find<T>()); }
    Engine menuGame;
};
