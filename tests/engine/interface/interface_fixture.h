/*
 * Lets a test drive the interface of a running game from JSON. A template becomes a screen typed
 * on Model, show puts it up and runs a frame, and the input helpers then pass made-up touch, key
 * and text events to the interface's handle. Widget lookups go through the latest screen, so write
 * or show has to come first.
 */
#pragma once

#include "../recorder.h"
#include "engine/input/input_event.h"
#include "engine/interface/kit.h"
#include "engine/interface/ui_controller.h"
#include "engine/interface/widgets/widget.h"

namespace interface_test {

NAMED_ENUM(Kind, Gun, Missile);

struct Item {
    std::string id;
    int level = 0;
    Kind kind = Kind::Gun;
    void fields(Fields& f) {
        f("id", id);
        f("level", level);
        f("kind", kind);
    }
};

struct Captain {
    std::string name;
    void fields(Fields& f) { f("name", name); }
};

struct Model {
    float hull = 0.5f;
    int points = 0, choice = 0;
    bool open = true, on = false;
    Kind page = Kind::Gun;
    Vector2 stick;
    std::string text, chosen, sort, wanted;
    std::optional<Captain> captain;
    std::vector<Item> items;
    Handle<SceneObject> ship;
    void fields(Fields& f) {
        f("hull", hull);
        f("points", points);
        f("choice", choice);
        f("open", open);
        f("on", on);
        f("page", page);
        f("stick", stick);
        f("text", text);
        f("chosen", chosen);
        f("sort", sort);
        f("wanted", wanted);
        f("captain", captain);
        f("items", items);
        f("ship", ship);
    }
};

/// A game with an interface and one screen, which the test writes.
struct InterfaceTest : EngineTest {
    InterfaceTest() {
        game.interface = std::make_unique<ui::Interface>(game);
        // Looks the key up at call time, so a test can change texts after construction; an unknown
        // key gives nullopt.
        ui().texts.source = [this](const std::string& key) -> std::optional<std::string> {
            auto found = texts.find(key);
            return found == texts.end() ? std::nullopt : std::optional(found->second);
        };
    }
    ui::Interface& ui() { return *game.interface; }

    /// Its template; a test of errors writes several.
    ui::ScreenOf<Model>& write(const std::string& json) {
        // The counter rises before use, so the first two calls register Test1 and Test2 and no
        // name repeats within a test.
        std::string name = "Test" + std::to_string(++written);
        ui().kit().templates.add(name, json);
        // Replacing the screen destroys the one before it, so a reference returned by an earlier
        // write or show must not be used again.
        screen = std::make_unique<ui::ScreenOf<Model>>(name);
        return *screen;
    }
    ui::ScreenOf<Model>& show(const std::string& json) {
        write(json).show(ui());
        frames(1);
        return *screen;
    }
    void frames(int count) {
        for (int i = 0; i < count; ++i) {
            game.runFrames(1);
            ui().paint();
        }
    }
    // The result is dereferenced unchecked, so the name must exist in the current screen.
    ui::Widget& widget(const std::string& name) { return *screen->root->find(name); }
    // A widget of another type throws std::bad_cast, which ends the test at the lookup.
    template <class T> T& widget(const std::string& name) { return dynamic_cast<T&>(widget(name)); }

    void touch(InputEvent::Kind kind, Vector2 at) { ui().handle({.kind = kind, .pixel = at}); }
    // Both events arrive at one point with no frame between them; the single frame comes after the
    // release.
    void tap(Vector2 at) {
        touch(InputEvent::FingerDown, at);
        touch(InputEvent::FingerUp, at);
        frames(1);
    }
    void tap(const ui::Widget& widget) { tap(widget.box.centre()); }
    // Reports whether the press was used and drops the answer for the release. Unlike tap, it runs
    // no frame.
    bool key(const std::string& key) {
        bool used = ui().handle({.kind = InputEvent::KeyDown, .key = key});
        ui().handle({.kind = InputEvent::KeyUp, .key = key});
        return used;
    }
    void type(const std::string& text) { ui().handle({.kind = InputEvent::Text, .text = text}); }

    std::map<std::string, std::string> texts{
        {"btn_buy", "Buy"},          {"btn_back", "Back"}, {"btn_previous", "Previous"}, {"key_name_left", "Left"},
        {"key_name_enter", "Enter"}, {"btn_next", "Next"}, {"btn_cancel", "Cancel"},     {"btn_confirm", "Confirm"}};
    std::unique_ptr<ui::ScreenOf<Model>> screen;
    int written = 0;
};

}  // namespace interface_test
