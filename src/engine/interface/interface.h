#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/holds.h"
#include "engine/interface/box.h"
#include "engine/interface/look/images.h"
#include "engine/interface/question.h"
#include "engine/interface/texts.h"

class Engine;
struct InputEvent;

namespace ui {

class Fonts;
class Hands;
class Painter;
class Popups;
class Screen;
class Widget;
struct Kit;

/// What the player sees and touches besides the battle: the open screens, in the look of the theme. It draws nothing
/// itself, so all of it also runs, and can be tapped, without a screen.
class Interface {
public:
    explicit Interface(Engine& engine);
    ~Interface();

    /// All words come from here.
    Texts texts;
    /// For a touchscreen: larger controls, and what templates and theme say for it. Reads them anew.
    void setTouch(bool touch);
    /// While anybody holds this, no screen tells its keys.
    Holds keyHintsOff;
    /// How much larger the player wants the interface.
    float zoom = 1;
    /// Where a phone has its camera and round corners, in pixels from the left, top, right and bottom.
    Vector4 unsafe;
    /// "click" is Sound/ui_click; an empty name is silence.
    void playSound(const std::string& name);

    /// The one way to a pop-up. The newest is answered first; `then` gets the number of the answer. With its owner the
    /// question goes, too.
    void ask(const Owner& owner, Question question, std::function<void(int answer)> then = {});
    /// A tap on a link whose id begins so opens a pop-up with the texts "id", "id_description" and the picture named by
    /// "id_img".
    std::string explainedLinks;
    /// Does what a player would who taps the widget of this name, or one that sends this event, and its `number`th in a
    /// list. False when he cannot: it is not there, disabled, or covered.
    bool tap(const std::string& what, int number = 0);
    /// Reads theme and templates anew and shows the open screens with them; wrong ones are logged, and nothing changes.
    /// With `watch` it does so by itself whenever a file has changed.
    void reload();
    bool watch = false;

    /// Whether any screen is open.
    bool isShowing() const { return !awake().empty(); }

    // For a canvas.
    Atlas atlas;
    /// Also paints pictures that the game makes itself.
    Images images{atlas};
    /// The rectangles to draw; the same as before when nothing changed.
    const Painter& paint();

    // For the frame loop.
    void update(float realSeconds, float gameSeconds);
    /// True when it used what the player did; the game must not have it.
    bool handle(const InputEvent& event);
    /// Whether it has something for hands at this pixel.
    bool isAt(Vector2 pixel);
    /// The field that is written in, in pixels, for the keyboard of a phone and the window of an input method.
    std::optional<Box> writingPlace() const;

    // For screens and widgets.
    Engine& engine;
    Kit& kit() { return *tools; }
    Hands& hands() { return *handsOn; }
    Popups& popups() { return *small; }
    /// The size of the picture in units: 720 high, and at least 1280 wide, on a desktop; 1280 wide on a phone.
    Vector2 size() const;
    float pixelsPerUnit() const;
    /// The unsafe edges, in units.
    Vector4 safeArea() const { return unsafe / pixelsPerUnit(); }
    void open(Screen& screen);
    void close(Screen& screen);
    /// How many screens have been shown until now.
    unsigned shown() const { return screensShown; }
    /// Calls the event when the interface is done with what the player did, unless the screen is gone by then.
    void post(const Screen& screen, std::function<void()> event);
    /// The open screens whose scene does not sleep, from the lowest to the highest. The others stay as they are,
    /// unseen.
    std::vector<Screen*> awake() const;
    /// The open screens that the player can reach, from the top to the first that is modal.
    std::vector<Screen*> reachable() const;
    /// Whether the screen tells its keys: those that are dead have no hints.
    bool showsKeysOf(const Screen& screen) const;
    /// The widget of that name, on any open screen; null when it cannot be seen. A row of a list is named as in
    /// screen.h.
    Widget* find(const std::string& widget) const;
    Widget* hit(Vector2 at, const std::function<bool(const Widget&)>& wanted) const;
    /// Brings models and places up to date.
    void layOut();
    void layOutAgain() { again = true; }

private:
    void deliver();
    void reloadIfChanged();

    struct Posted {
        Handle<Screen> screen;
        std::function<void()> event;
    };
    std::unique_ptr<Fonts> fonts;
    std::unique_ptr<Painter> painter;
    std::unique_ptr<Kit> tools;
    /// The open screens, from the lowest to the highest.
    std::vector<Screen*> screens;
    std::vector<Posted> posted;
    std::unique_ptr<Hands> handsOn;
    std::unique_ptr<Popups> small;
    Vector2 lastSize;
    size_t awakeBefore = 0;
    unsigned screensShown = 0;
    unsigned textsSeen = 0;
    bool again = false;
    float sinceWatched = 0;
    int64_t filesFrom = 0;
};

}  // namespace ui
