#pragma once

#include "engine/engine.h"
#include "engine/interface/interface.h"
#include "engine/interface/screen.h"

/// What the controllers of all screens share.
class AnyUIController : public Component {
public:
    virtual ui::Screen& anyScreen() = 0;
    /// Whether the player would see it, also in a game that has no interface. One that can fold its screen away counts
    /// that, too.
    virtual bool isUIVisible() { return running() && !anyScreen().hidden.held(); }
    /// Whether the player could press it, too.
    bool isUsable() { return isUIVisible() && !anyScreen().inert.held(); }
    /// Plays a sound as loud as the player wants the interface.
    void playSound(const std::string& clip, float volume = 1) {
        engine().sound.play(clip, {.channel = SoundChannel::Interface, .volume = volume});
    }

    void onEnable() override {
        if (ui::Interface* interface = engine().interface.get()) anyScreen().show(*interface);
    }
    void onDisable() override { anyScreen().hide(); }
};

/// The model of a screen that is the same whenever it is seen.
struct NoModel {
    void fields(Fields&) {}
};

/// A screen of the game as a component: it fills the model and gets the events of its template. The screen is open as
/// long as the component is on. Without an interface it works the same, and shows nothing.
///
///     class ShopUIController : public UIController<ShopModel> {
///     public:
///         ShopUIController() : UIController("Shop") { on("buy", &ShopUIController::buy); }
///         void buy(const Offer& offer);
///     };
template <Record Model> class UIController : public AnyUIController {
public:
    void fields(Fields& f) override { f("model", screen.model); }
    ui::Screen& anyScreen() override { return screen; }

    ui::ScreenOf<Model> screen;
    Model& model = screen.model;

protected:
    /// `name` is that of its template in resources/Interface/screens.
    explicit UIController(std::string name) : screen(std::move(name)) {}

    /// An event of the template calls this method; it may take the record in which the widget stands.
    template <class Controller, class... Row> void on(const std::string& event, void (Controller::*method)(Row...)) {
        screen.on(event, [this, method](Row... row) { (static_cast<Controller*>(this)->*method)(row...); });
    }
};
