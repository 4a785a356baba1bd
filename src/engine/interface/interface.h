#pragma once

#include "engine/interface/screen.h"

namespace ui {
/// What the player is asked. The last answer is the one to do next; the first one is also given by Escape.
struct Question {
    std::string title, text;
    std::vector<std::string> values;  // for {0} and {1} in the text
    std::vector<std::string> answers{"btn_cancel", "btn_confirm"};
};

/// The interface of the game: the theme, the texts, the open screens, and the player's hands on them.
/// Everything but the canvas that draws `paint()` runs without a screen.
class Interface {
public:
    /// Its files lie in resources/Interface. Variant: "touch" for phones, or nothing.
    explicit Interface(const std::string& variant = "");
    ~Interface();

    /// `safe`: pixels at the left, top, right and bottom where a phone has its camera and corners.
    void resize(Vector2 pixels, float pixelsPerUnit, Vector4 safe = Vector4(0));
    /// Models to properties, places, motions.
    void update(float realSeconds, float gameSeconds);
    /// The rectangles to draw; the same as before when nothing changed.
    const Painter& paint();

    // --- The player's hands. True: the interface used it, the game must not have it. ---
    enum class Touch { Down, Move, Up };
    bool touch(Touch, Vector2 pixel);
    bool wheel(Vector2 pixel, float notches);
    /// "1", "q", "escape", "enter", "tab", "left"…
    bool key(const std::string& name);
    bool type(const std::string& utf8);
    bool compose(const std::string& utf8);
    /// The field that gets text now, for the keyboard of a phone and the window of an input method; null when none does.
    const Box* writingPlace() const;

    /// One question after the other; `then` gets the number of the answer.
    void ask(Question, std::function<void(int answer)> then);
    /// Whether a panel hides this place, so that marks of the world stay away from it.
    bool covers(Vector2 unit) const;

    Vector2 size{1280, 720};  // in units
    Vector4 safeArea{0};
    float pixelsPerUnit() const { return scale; }

    Theme theme;
    Texts texts;
    Atlas atlas;
    Fonts fonts;
    ScreenTemplates templates;
    Painter painter;
    Kit kit;

    // --- For widgets and screens ---
    void choose(Widget& from, const std::vector<std::string>& options, int chosen, std::function<void(int)> then);
    Widget* focused() const { return focus; }
    void focusOn(Widget*);
    void refreshAgain() { again = true; }
    void raise(Screen&);
    void remove(Screen&);
    void forget(const Widget&);
    void post(Screen& from, std::function<void()> event) { posted.emplace_back(&from, std::move(event)); }

private:
    struct Dialogs;
    /// Those that get touches and keys: from the top to the first modal one.
    std::vector<Screen*> reachable() const;
    Widget* hit(Vector2 at, const std::function<bool(const Widget&)>& wanted) const;
    void layOutAll();
    void showTip(float seconds);
    void openTip(const std::string& text, const Box& beside);
    void moveFocus(Vector2 way);
    Vector2 beside(const Box& widget, Vector2 size) const;

    /// Calls the listeners of all events of a touch or key, at its end.
    struct Delivery {
        Interface& interface;
        ~Delivery();
    };

    std::vector<Screen*> screens;
    std::vector<std::pair<Screen*, std::function<void()>>> posted;
    Widget *held = nullptr, *dragged = nullptr, *hovered = nullptr, *focus = nullptr;
    Vector2 down{0}, last{0};
    float scale = 1, rested = 0;
    unsigned textsSeen = 0;
    bool again = false, byKey = false, touchscreen;
    bool explaining = false;  // a link was tapped; its tip stays until the next touch
    std::unique_ptr<Dialogs> dialogs;
};
}  // namespace ui
