#pragma once

#include <map>
#include <set>

#include "engine/interface/interface.h"
#include "engine/interface/widgets/widget.h"

namespace ui {

/// The player's hands on the interface: the mouse, all fingers, the keys, and the focus, which leads keys and gamepads
/// from widget to widget.
class Hands {
public:
    explicit Hands(Interface& interface);
    /// True when it used the event.
    bool handle(const InputEvent& event);
    /// Whether there is something for hands at this place, in units.
    bool isAt(Vector2 place) const;
    /// Whether the interface keeps the world behind this place out of reach. A mark does not: it only takes what is
    /// pressed and let go on it.
    bool covers(Vector2 place) const;
    /// A finger hides what it points at: it means the nearest control within its reach, or else its own place.
    Vector2 meantBy(Vector2 finger) const;
    bool tap(const std::string& what, int number);
    void update(float seconds);
    /// Something else is about to be seen. What the player presses until then was meant for what he saw before, and is
    /// forgotten.
    void waitForPicture();

    Widget* focused() const { return focus.get(); }
    /// Gives the focus to a widget; null takes it away.
    void focusOn(Widget* widget);
    /// The widget with the focus, when the player got there by keys and has to see where he is.
    const Widget* marked() const { return isByKey && focus && focus->usable() ? focus.get() : nullptr; }
    /// The field that gets what is typed; null when none does.
    Widget* writing() const;

private:
    /// A finger that touches the screen, or the mouse with its button down.
    struct Finger {
        Handle<Widget> held, dragged;
        /// A widget that the finger may mean to drag: the way that it goes will tell.
        Handle<Widget> mayDrag;
        Vector2 down, last;
        /// From the place where the finger lies to the one that it means.
        Vector2 aside;
        /// Seconds since it came down.
        float age = 0;
        /// The `age` at which a widget that repeats itself acts, before it is let go.
        float nextAct = 0;
        bool hasActed = false;
        /// It has come down where the tap before it has closed something: it may draw in the game, but taps nothing.
        bool isEcho = false;
    };
    static constexpr int64_t mouse = -1;
    bool isShade(const Widget& widget) const;
    Widget* tappableAt(Vector2 place) const;
    Widget* findTap(Widget& widget, const std::string& what, int& number) const;
    /// Whether it is the second half of a double click, and what the first has pressed is no longer here: something
    /// else has come up, the way to the game is open, or the way back starts from another page.
    bool isEcho(Vector2 at) const;
    /// Whether this is a finger. On a phone, the mouse stands for one.
    bool isFinger(int64_t number) const;
    /// True when the interface used the touch.
    bool touch(int64_t finger, Vector2 at);
    void press(int64_t finger, Vector2 at);
    /// True when it moves something of the interface.
    bool move(int64_t finger, Vector2 at);
    bool release(int64_t finger, Vector2 at);
    void hover(Vector2 at);
    void setOut(Finger& finger, Vector2 at);
    void letGo(Finger& finger);
    void leaveWhatIsCovered();
    void showTip();

    std::vector<Screen*> reachableByKeys() const;
    /// A key that stays down comes again and again.
    bool key(const std::string& key, bool isRepeated);
    Widget* withKey(const std::string& key) const;
    bool tapByKey(const std::string& key, bool isRepeated);
    void moveFocus(Vector2 way);

    Routine untilPicture();

    Interface& interface;
    bool isBlind = false;
    Scope sight;
    Routine seeing;
    std::map<int64_t, Finger> fingers;
    struct {
        std::string what;
        Vector2 at;
        float age = 0;
    } lastPress;
    Vector2 pointer;
    std::set<std::string> keysDown;
    Handle<Widget> hovered, focus;
    float rested = 0;
    bool isByKey = false;
};

}  // namespace ui
