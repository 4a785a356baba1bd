#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "engine/base/holds.h"
#include "engine/interface/templates/data_scope.h"
#include "engine/time/wait.h"

namespace ui {

class Interface;
class Widget;
struct Kit;

/// One panel: a template, the model that it follows, and the events that it sends. See ScreenOf.
class Screen : public Owner {
public:
    ~Screen() override;
    std::string title() const override { return "screen " + name; }
    const std::string name;

    /// The listener may take the record in which the widget stands, as it was when the player touched it:
    ///     screen.on("buy", [this](const Offer& offer) { … });
    /// It is called when the interface is done with the touch or key, so it may even destroy this screen.
    template <class Listener> void on(const std::string& event, Listener listener) {
        listen(event, std::function(std::move(listener)));
    }

    /// Opens it on top of its layer. Every event of the template needs a listener by now, and the other way round.
    void show(Interface& interface);
    /// It may take a moment to go, and reacts to nothing meanwhile.
    void hide();
    /// Whether it is shown, nobody holds it hidden, and its scene is awake.
    bool isOpen() const { return isWanted && !hidden.held() && !asleep(); }
    /// While anybody holds this, it keeps its place among the screens but is not seen.
    Holds hidden;
    /// While anybody holds this, it is seen but takes neither taps nor keys.
    Holds inert;
    /// It belongs to the controls of the game, and takes no keys while their keyboard is off. While it is on, Tab and
    /// arrows are the game's, and lead to no button.
    bool hasGameKeys = false;

    // In these calls "Offers" is the widget of that name, "Offers#2" the third row of that list, "Offers=missile" the
    // row with that key, and "Offers=missile/Buy" a widget in it. An empty name means the whole screen.

    /// Plays a motion of the theme on a widget. `co_await` waits for its end; without an interface there is none.
    Wait play(const std::string& widget, const std::string& motion);
    /// Ends what still moves, types or counts. True when something did.
    bool settle(const std::string& widget = "");
    /// Scrolls until a widget is in sight.
    void reveal(const std::string& widget);
    /// Scrolls as the wheel over that widget does.
    void scroll(const std::string& widget, float notches);
    void focus(const std::string& widget);

    // For the interface and its widgets.
    std::unique_ptr<Widget> built(Kit& kit);
    void refresh();
    void send(const std::string& event, Widget& from);
    std::unique_ptr<Widget> root;
    bool isWanted = false, isModal = false;
    int layer = 0;
    /// How many screens had been shown when this one was, with itself.
    unsigned shownAt = 0;

protected:
    Screen(std::string name, const ValueType& model, void* data);

private:
    using Call = std::function<void()>;
    struct Listener {
        const ValueType* record;
        std::function<Call(const void* record)> with;
    };
    void listen(const std::string& event, Call call) {
        listeners[event] = {nullptr, [call](const void*) { return call; }};
    }
    template <class R> void listen(const std::string& event, std::function<void(R)> call) {
        using Record = std::remove_cvref_t<R>;
        listeners[event] = {&ValueTypeOf<Record>::value, [call](const void* record) -> Call {
                                return [call, copy = *static_cast<const Record*>(record)] { call(copy); };
                            }};
    }
    /// The widget that is named like this; null while the screen is closed.
    Widget* widget(const std::string& wanted) const;

    const ValueType* model;
    DataScope scope;
    std::map<std::string, Listener> listeners;
    Interface* interface = nullptr;
};

/// A panel with its model. Whoever owns it writes into `model` whenever he likes; what differs is refreshed with the
/// next frame.
template <Record Model> class ScreenOf : public Screen {
public:
    explicit ScreenOf(std::string name) : Screen(std::move(name), ValueTypeOf<Model>::value, &model) {}
    Model model;
};

}  // namespace ui
