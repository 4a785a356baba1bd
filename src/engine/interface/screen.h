#pragma once

#include "engine/interface/blueprint.h"

namespace ui {
/// One open panel: a template, the model it follows, and the events it sends. See ScreenOf.
class Screen {
public:
    virtual ~Screen();
    Screen(const Screen&) = delete;

    /// Every event of the template needs a listener by now, and the other way round.
    void show();
    void hide();
    bool visible() const { return root->visible(); }
    bool open() const { return root->show; }

    /// The handler may take the record in which the widget stands: `on("buy", [](OfferRow& offer) { … })`.
    template <class Handler> void on(const std::string& event, Handler handler) { listen(event, std::function(std::move(handler))); }

    /// Plays a motion of the theme on a widget; ends what still moves. An empty name means the whole screen.
    void play(const std::string& widget, const std::string& motion);
    bool settle(const std::string& widget = "");

    /// Panels below it get no touches and no keys.
    bool modal = false;
    /// Higher ones lie on top; within a layer the one shown last.
    int layer = 0;

    /// The listener is called when the interface is done with the touch or key, so it may even destroy this screen.
    void send(const std::string& event, Widget& from);
    void refresh();
    std::unique_ptr<Widget> root;

protected:
    Screen(Interface&, const std::string& name, const ValueType& model, void* data);

private:
    struct Listener {
        const ValueType* record;
        std::function<void(void*)> call;
    };
    void listen(const std::string& event, std::function<void()> call);
    template <class R> void listen(const std::string& event, std::function<void(R&)> call) {
        listeners[event] = {&ValueTypeOf<R>::value, [call = std::move(call)](void* record) { call(*static_cast<R*>(record)); }};
    }
    void check() const;
    Widget& named(const std::string& widget);

    Interface& interface;
    std::string name;
    DataScope scope;
    const ScreenTemplates::Ready& ready;
    std::map<std::string, Listener> listeners;
    bool checked = false;
};

/// A panel with its model. The controller writes into `model` whenever it likes; what differs is refreshed with the next frame.
template <Record Model> class ScreenOf : public Screen {
public:
    ScreenOf(Interface& interface, const std::string& name) : Screen(interface, name, ValueTypeOf<Model>::value, &model) {}
    Model model;
};
}  // namespace ui
