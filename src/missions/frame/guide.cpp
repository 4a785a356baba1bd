/*
 * Shows a screen with one widget lit and hides it when the guide is destroyed; `newest` points to
 * the guide made last, so that lit() can name its widget without being given one.
 */
#include "missions/frame/guide.h"

#include "engine/engine.h"
#include "engine/interface/interface.h"

static Handle<Guide> newest;

Guide::Guide(const std::string& widget) {
    newest = *this;
    screen.model.lit = widget;
    Engine& engine = Engine::current();
    if (!engine.interface) return;
    screen.show(*engine.interface);
    engine.sound.play("Sound/ui_spotlight", {.channel = SoundChannel::Interface});
}

Guide::~Guide() { screen.hide(); }

Routine Guide::lead(std::string widget, std::function<bool()> isDone) {
    if (isDone()) co_return;
    Guide guide(widget);
    co_await until(isDone);
}

std::string Guide::lit() { return newest ? newest->screen.model.lit : ""; }
