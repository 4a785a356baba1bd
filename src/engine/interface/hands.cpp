/*
 * Turns input events into taps, drags, tips, focus and key presses on widgets. Mouse and fingers
 * take one path: touch() corrects the place, press() notes in fingers what lies there, move()
 * tells a drag from a tap, and release() activates what is still held. update() advances the
 * clocks on which holding, tips and the check for accidental second presses depend. key() starts
 * with the focused widget and goes on to buttons that own the key and to moving the focus. Widgets
 * are kept in handles between events and tested before use, since a press may change the screen.
 */
#include "engine/interface/hands.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/engine.h"
#include "engine/input/input_event.h"
#include "engine/interface/kit.h"
#include "engine/interface/popups.h"
#include "engine/interface/screen.h"
#include "engine/interface/widgets/label.h"
#include "engine/interface/widgets/mark.h"
#include "engine/interface/widgets/pictures.h"
#include "engine/time/next_picture.h"
#include "engine/time/routine.h"

namespace ui {

constexpr float mostForATap = 8;                  // units that a finger may move
constexpr float restForTip = 0.45f;               // seconds
constexpr float hasTip = 1e6f;                    // instead of seconds of rest: the tip is shown, and comes once
constexpr float needsNoTip = -1e6f;               // the same: whoever has pressed it knows what it does
constexpr float holdFrom = 1, holdAgain = 0.25f;  // seconds

Hands::Hands(Interface& interface) : interface(interface) {
    interface.engine.scenes.loaded.subscribe(sight, [this](Scene&) { waitForPicture(); });
}

/// The next picture comes after a long frame, and with the next frame everything that was pressed meanwhile.
Routine Hands::untilPicture() {
    isBlind = true;
    co_await nextPicture();
    co_await nextFrame();
    // Presses that arrived during the wait are dropped before isBlind ends; the other way round
    // they would count.
    interface.engine.input.forgetPresses();
    isBlind = false;
}

void Hands::waitForPicture() { seeing = untilPicture(); }

static bool canBeTapped(const Widget& widget) { return widget.tappable() && widget.usable(); }
static bool canBeDragged(const Widget& widget) { return widget.takesDrag() && widget.usable(); }
/// A panel that shows nothing only keeps marks away from what lies on it: touches go through.
static bool isForHands(const Widget& widget) {
    const auto* panel = dynamic_cast<const Panel*>(&widget);
    return widget.tappable() || widget.takesDrag() || (panel && !panel->panel.empty());
}

static bool isOfMark(const Widget& widget) {
    // Climbs to the root, because what is hit may be a part deep inside a mark.
    for (const Widget* it = &widget; it; it = it->parent)
        if (dynamic_cast<const Mark*>(it)) return true;
    return false;
}

/// A message often lies just where the player wants to go. Its buttons do not let him through.
static bool isOfMessage(const Widget& widget) {
    if (widget.tappable() || !widget.parent) return false;
    const auto* panel = dynamic_cast<const Panel*>(&widget);
    return (panel && panel->hidesMarks) || isOfMessage(*widget.parent);
}

/// What closes a pop-up wherever the player taps beside it.
bool Hands::isShade(const Widget& widget) const {
    // There is no flag for this: a panel as wide as the whole interface is taken for a shade. A
    // new panel of full width that can be tapped is therefore treated as one too.
    return widget.box.size().x >= interface.size().x && dynamic_cast<const Panel*>(&widget);
}

bool Hands::isAt(Vector2 place) const { return interface.hit(place, isForHands); }

bool Hands::covers(Vector2 place) const {
    return interface.hit(place, [](const Widget& widget) { return isForHands(widget) && !isOfMark(widget); });
}

/// The pop-up itself hides its shade, also between its buttons.
Widget* Hands::tappableAt(Vector2 place) const {
    Widget* found = interface.hit(place, canBeTapped);
    // A shade counts only where nothing else lies on it. The climb from the topmost widget ends
    // either at the shade, which is returned, or at the root, which gives null: then a pop-up is
    // in between and the tap must not close it.
    if (!found || !isShade(*found)) return found;
    Widget* above = interface.hit(place, isForHands);
    while (above && above != found) above = above->parent;
    return above;
}

bool Hands::handle(const InputEvent& event) {
    // Only presses are swallowed. Releases go on, so that a finger from before the wait is still
    // let go.
    if (isBlind && event.isPress()) return true;
    Vector2 at = event.pixel / interface.pixelsPerUnit();
    bool isButton = event.key == "left button";
    switch (event.kind) {
    case InputEvent::PointerMove:
        pointer = at;
        hover(at);
        return move(mouse, at);
    case InputEvent::KeyDown:
        // A key that is already in the set has not been released since, so this is a repetition.
        if (!event.key.ends_with(" button")) return key(event.key, !keysDown.insert(event.key).second);
        if (!isButton) {
            rested = needsNoTip;
            // Other mouse buttons press nothing here. The answer only tells whether the interface
            // is in the way, and marks and messages are not.
            return interface.hit(pointer,
                                 [](const Widget& w) { return isForHands(w) && !isOfMark(w) && !isOfMessage(w); });
        }
        return touch(mouse, pointer);
    case InputEvent::KeyUp: keysDown.erase(event.key); return isButton && release(mouse, pointer);
    case InputEvent::FingerDown: return touch(event.finger, at);
    case InputEvent::FingerMove: return move(event.finger, at);
    case InputEvent::FingerUp: {
        bool used = release(event.finger, at);
        // A lifted finger points at nothing, so a place outside the screen ends the hovering. This
        // comes after release(), which may still need what was hovered.
        hover({-1, -1});
        return used;
    }
    case InputEvent::Wheel: {
        // Looks for a page that scrolls and passes over controls such as sliders, which can be
        // dragged but also react: the wheel over a slider moves the page beneath.
        Widget* widget = interface.hit(pointer, [](const Widget& w) { return w.takesDrag() && !w.reacts(); });
        return widget && widget->wheel(event.way.y);
    }
    case InputEvent::Text:
    case InputEvent::Composing:
        if (!writing()) return false;
        event.kind == InputEvent::Text ? focus->type(event.text) : focus->compose(event.text);
        return true;
    }
    return false;
}

// Touches.

void Hands::hover(Vector2 at) {
    Widget* now = interface.hit(at, [](const Widget& widget) { return widget.tappable() || !widget.tip.empty(); });
    // Moving within the same widget does not start the time of rest again.
    if (now == hovered.get()) return;
    if (hovered) hovered->isHovered = false;
    if (now) now->isHovered = true;
    hovered = now;
    rested = 0;
    interface.kit().isChanged = true;
}

/// A row that was made anew is still the same, but not the one that has moved up into its place.
static std::string whatIs(const Widget& widget) {
    return widget.name + widget.tap + std::to_string(widget.shownItem());
}

/// What Escape presses leads back. The same button may stand on the page to which it leads, and leads on from there.
static bool leadsBack(const Widget& widget) { return std::ranges::count(widget.keys(), "escape"); }

bool Hands::isEcho(Vector2 at) const {
    constexpr float longest = 0.3f, longestThroughGap = 0.5f;
    const Widget* here = tappableAt(at);
    // Through a gap, where nothing can be tapped now, a second press counts as an echo for longer:
    // 0.5 instead of 0.3 seconds.
    const bool isSecond =
        lastPress.age < (here ? longest : longestThroughGap) && distance(at, lastPress.at) < mostForATap;
    // Tells a hasty second press from a wanted one by what it would hit. If the first press made
    // its button vanish, or put another in its place, the second was not meant for what is there
    // now. Two quick taps on a button that stays the same both count, unless it leads back, where
    // the second would leave one page too many.
    return isSecond && !lastPress.what.empty() && (!here || whatIs(*here) != lastPress.what || leadsBack(*here));
}

Vector2 Hands::meantBy(Vector2 finger) const {
    constexpr float reach = 12, step = 2;
    constexpr int ways = 16;
    auto answers = [&](const Widget& widget) {
        // Widgets of full width are left out, or a shade would draw every touch near it.
        return (widget.tappable() || !widget.tip.empty()) && widget.box.size().x < interface.size().x;
    };
    // Tries the finger's own place first and then rings 2 units apart, up to 12 units away, so the
    // first hit is the nearest one to within a step. A touch 5 units beside a small button finds
    // it on the ring at 6.
    for (float away = 0; away <= reach; away += step)
        for (int way = 0; way < ways; ++way) {
            const float angle = 2 * std::numbers::pi_v<float> * float(way) / ways;
            const Vector2 at = finger + away * Vector2(std::cos(angle), std::sin(angle));
            if (interface.hit(at, answers)) return at;
        }
    return finger;
}

// On a touch device the mouse counts as a finger too.
bool Hands::isFinger(int64_t number) const { return number != mouse || interface.kit().touch; }

bool Hands::touch(int64_t number, Vector2 at) {
    interface.layOut();  // models may have changed since the last frame, also by a press within this one
    const Vector2 meant = isFinger(number) ? meantBy(at) : at;
    if (isEcho(meant)) {
        if (!isFinger(number) || tappableAt(meant)) return true;
        // Over a gap the finger is remembered as an echo, so that its release is swallowed as well
        // and does not reach the game.
        fingers[number] = {.down = meant, .last = meant, .aside = meant - at, .isEcho = true};
        return isAt(meant);
    }
    if (isFinger(number)) hover(meant);
    press(number, meant);
    // press() writes a new entry for this number, so the correction can only be stored afterwards.
    // move() and release() add it to each later place; without it, the way from the corrected to
    // the real place could pass for a drag.
    fingers[number].aside = meant - at;
    return isAt(meant);
}

void Hands::press(int64_t number, Vector2 at) {
    interface.kit().isChanged = true;
    isByKey = false;
    Finger& finger =
        fingers[number] = {.held = tappableAt(at), .dragged = interface.hit(at, canBeDragged), .down = at, .last = at};
    const bool isButton = finger.held || finger.dragged;
    // With a mouse, pressing something without a function shows its tip at once, as if the pointer
    // had rested long enough. A finger has to stay for the time first.
    rested = interface.kit().touch ? 0 : isButton ? needsNoTip : restForTip;  // what is none tells what it is
    const bool mayScroll = isFinger(number);
    // A widget that does not follow an empty movement accepts only certain directions, so it
    // cannot be dragged yet. It waits in mayDrag, and what lies there and follows any way, such as
    // the page, is dragged meanwhile.
    if (mayScroll && finger.dragged && !finger.dragged->follows({})) {
        finger.mayDrag = finger.dragged;
        finger.dragged = interface.hit(at, [](auto& widget) { return canBeDragged(widget) && widget.follows({}); });
    }
    // A press on anything but a text field takes the focus away.
    focusOn(finger.held && finger.held->takesText() ? finger.held.get() : nullptr);
    // Noted as text, since the widget itself may be gone when the next press is compared with it.
    lastPress = {finger.held ? whatIs(*finger.held) : "", at, 0};
    if (finger.held) finger.held->isPressed = true;
    // A widget that is held and also dragged gets its press as the dragged one, not twice. One
    // that waits in mayDrag gets it in setOut() or release().
    if (finger.held && !(finger.held == finger.dragged || finger.held == finger.mayDrag)) finger.held->press(at);
    if (finger.dragged) finger.dragged->press(at);
    // Zero makes a mouse act at the next update(), while a finger waits a second because it may be
    // about to scroll.
    finger.nextAct = mayScroll ? holdFrom : 0;
}

/// A finger on a slider moves it, or the page on which it stands.
void Hands::setOut(Finger& finger, Vector2 at) {
    // Emptied at once, so the direction is judged only once per touch, when it first leaves the
    // range of a tap. If the widget does not follow that way, the page keeps the finger.
    Handle<Widget> wanted = std::exchange(finger.mayDrag, nullptr);
    if (!wanted || !wanted->follows(at - finger.down)) return;
    // The page is let go before the slider takes over, so it does not go on measuring the finger's
    // speed.
    if (finger.dragged) finger.dragged->release();
    finger.dragged = wanted;
    wanted->press(at);
}

bool Hands::move(int64_t number, Vector2 at) {
    auto found = fingers.find(number);
    if (found == fingers.end()) return false;
    Finger& finger = found->second;
    at += finger.aside;
    const bool isDrag = distance(at, finger.down) > mostForATap;
    if (isDrag) {
        setOut(finger, at);
        lastPress = {};  // it was no click, and what comes next is no second one
    }
    if (finger.dragged) finger.dragged->drag(finger.last, at);
    // Must come after setOut(), which may have made the held widget the dragged one. That one
    // stays held; any other loses its tap once the finger has moved too far.
    if (isDrag && !(finger.held == finger.dragged)) letGo(finger);
    finger.last = at;
    return finger.held || finger.dragged;
}

void Hands::letGo(Finger& finger) {
    if (finger.held) finger.held->isPressed = false;
    finger.held = nullptr;
}

bool Hands::release(int64_t number, Vector2 at) {
    auto found = fingers.find(number);
    if (found == fingers.end()) return false;
    // Copied and erased before anything is called, because a widget that reacts may itself change
    // the list of fingers.
    Finger finger = found->second;
    fingers.erase(found);
    if (finger.isEcho) return true;
    at += finger.aside;
    interface.kit().isChanged = true;
    Handle<Widget> tapped = finger.held;
    letGo(finger);
    if (finger.dragged) finger.dragged->release();
    // The finger never left the range of a tap, so the direction was never decided. It was a tap
    // on the slider, which now jumps to that place.
    if (finger.mayDrag) {
        finger.mayDrag->press(at);
        finger.mayDrag->release();
    }

    if (distance(at, finger.down) < mostForATap) {
        auto* label = dynamic_cast<Label*>(
            interface.hit(at, [](const Widget& widget) { return dynamic_cast<const Label*>(&widget); }));
        const std::string* link = label ? label->linkAt(at) : nullptr;
        if (link && interface.popups().explain(*label->screen(), *link)) return true;
    }
    // On a touch screen, a finger that stayed longer than 0.45 seconds on something with a tip was
    // reading, and lifting it must not trigger the button.
    bool onlyExplained = interface.kit().touch && tapped && !tapped->tip.empty() && finger.age > restForTip;
    // The button must still be what lies under the finger. If holding has already activated it,
    // the release does not count again.
    if (tapped && !finger.hasActed && !onlyExplained && tappableAt(at) == tapped.get()) tapped->activate();
    return tapped || finger.dragged;
}

void Hands::update(float seconds) {
    for (auto& [number, finger] : fingers) {
        finger.age += seconds;
        Widget* held = finger.held.get();
        if (!held || held->hold.empty() || finger.age < finger.nextAct) continue;
        // Repetitions come every quarter of a second, but not before a full second. A mouse press
        // thus acts at once, then at 1, 1.25 and so on.
        finger.nextAct = std::max(finger.age + holdAgain, holdFrom);
        // The first time is an ordinary tap; from then on the event for holding is sent.
        if (!std::exchange(finger.hasActed, true)) held->activate();
        else if (held->usable()) held->send(held->hold);
    }
    rested += seconds;
    lastPress.age += seconds;
    if (hovered) leaveWhatIsCovered();
    showTip();
}

/// Something may open over a widget while the pointer rests. What has opened explains itself only to a pointer that
/// moves.
void Hands::leaveWhatIsCovered() {
    const bool isTouched = interface.kit().touch;
    if (isTouched && hovered->isShown()) return;
    const Widget* before = hovered.get();
    hover(isTouched ? Vector2(-1) : pointer);
    // hover() has just set the rest to 0, so this has to come after it.
    if (hovered.get() != before) rested = needsNoTip;
}

void Hands::showTip() {
    // Without a finger on the screen there is no pointer that could rest, so lifting it hides the
    // tip.
    bool mayRest = !interface.kit().touch || !fingers.empty();
    if (hovered && !hovered->tip.empty() && rested > restForTip && mayRest) {
        if (rested < hasTip) interface.popups().showTip(*hovered);
        // Marks the tip as shown, so that it is not opened again in every frame.
        rested = hasTip;
    } else {
        interface.popups().hideTip();
    }
}

Widget* Hands::findTap(Widget& widget, const std::string& what, int& number) const {
    // What cannot be used hides everything below it from the search.
    if (!widget.usable()) return nullptr;
    bool isMeant = widget.name == what || widget.tap == what;
    // The countdown stands last, so only real matches use it up: number 0 is the first match and 1
    // the second. As a reference it runs on through children and further screens.
    if (isMeant && widget.tappable() && !isShade(widget) && number-- == 0) return &widget;
    for (auto& child : widget.children)
        if (Widget* found = findTap(*child, what, number)) return found;
    return nullptr;
}

/// "Offers=missile" is a row, as in screen.h.
static Widget* findRowToTap(Widget& root, const std::string& path) {
    // Only a path with # or = can mean a row; plain names were already tried by findTap().
    Widget* row = path.find_first_of("#=") == path.npos ? nullptr : root.findPath(path);
    return row && row->usable() && row->tappable() ? row : nullptr;
}

bool Hands::tap(const std::string& what, int number) {
    interface.layOut();
    for (Screen* screen : interface.reachable()) {
        Widget* widget = findTap(*screen->root, what, number);
        if (!widget) widget = findRowToTap(*screen->root, what);
        if (!widget) continue;
        // Scrolls every area around the widget so that it comes into sight. The layout has to be
        // renewed after that, or the place to tap would be the old one.
        for (Widget* above = widget->parent; above; above = above->parent) above->reveal(widget->box);
        interface.layOut();
        Vector2 at = widget->box.shared({{}, interface.size()}).centre();
        // Taps the middle of the visible part as a player would, and gives up if something else
        // lies there.
        if (interface.hit(at, isForHands) != widget && tappableAt(at) != widget) return false;
        press(mouse, at);
        release(mouse, at);
        return true;
    }
    return false;
}

// Keys.

void Hands::focusOn(Widget* widget) {
    Handle<Widget> before = focus;
    if (before.get() == widget) return;
    // The focus changes before the old widget is told, so that whatever it sets off already finds
    // the new one.
    focus = widget;
    if (before) before->focusLost();
    interface.kit().isChanged = true;
    for (Widget* above = widget; above; above = above->parent) above->reveal(widget->box);
}

Widget* Hands::writing() const { return focus && focus->takesText() && focus->usable() ? focus.get() : nullptr; }

std::vector<Screen*> Hands::reachableByKeys() const {
    std::vector<Screen*> open = interface.reachable();
    // While the keyboard is switched off, screens with the game's keys get none, but other screens
    // on top still do.
    if (interface.engine.input.keyboardOff.held())
        std::erase_if(open, [](const Screen* screen) { return screen->hasGameKeys; });
    return open;
}

bool Hands::key(const std::string& key, bool isRepeated) {
    std::string whole = key;
    for (const char* modifier : {"shift", "control", "alt"}) {
        if (key == modifier) return false;
        // Each modifier goes in front of the earlier ones: control and shift with a become
        // "control+shift+a". Only the focused widget sees this; buttons are looked up by the plain
        // key.
        if (keysDown.contains(modifier)) whole = modifier + ("+" + whole);
    }
    interface.layOut();
    rested = 0;
    std::vector<Screen*> open = reachableByKeys();
    // The game's own controls are steered by the game's keys: none of them has the focus, nor has what stands beside.
    bool isPlaying = std::ranges::any_of(open, &Screen::hasGameKeys);
    // The focus is given up when its widget can no longer be used or its screen is out of reach.
    // During play only a text field may keep it.
    bool mayStay = focus && focus->usable() && std::ranges::count(open, focus->screen()) && (!isPlaying || writing());
    if (!mayStay) focusOn(nullptr);
    if (focus && focus->keyDown(whole)) {
        if (!writing()) isByKey = true;
        return true;
    }
    const bool isPress = key == "enter" || key == "space";
    const bool isForMarked = isPress && marked();  // which goes before the button that has this key
    if (!isForMarked && tapByKey(key, isRepeated)) return true;
    static const std::map<std::string, Vector2> ways{
        {"tab", {0, 0}}, {"left", {-1, 0}}, {"right", {1, 0}}, {"up", {0, -1}}, {"down", {0, 1}}};
    // Without a focus, the arrows are left to others unless the last open screen is modal; tab can
    // always begin, except during play.
    bool mayMove = !isPlaying && (focus || key == "tab" || (!open.empty() && open.back()->isModal));
    if (auto way = ways.find(key); way != ways.end() && mayMove) {
        moveFocus(way->second);
        return true;
    }
    if (!isPress || !focus) return false;
    // A key held down is used up but activates only once.
    if (!isRepeated) focus->activate();
    return true;
}

static Widget* withKey(Widget& widget, const std::string& key, const Box& screen) {
    if (!widget.visible() || !widget.enabled || widget.alpha <= 0) return nullptr;
    if (std::ranges::count(widget.keys(), key) && widget.usable() && widget.box.touches(screen)) return &widget;
    // Children are searched from the last to the first, so of two with the same key the later one
    // wins.
    for (auto child = widget.children.rbegin(); child != widget.children.rend(); ++child)
        if (Widget* found = withKey(**child, key, screen)) return found;
    return nullptr;
}

/// What cannot be seen has no key.
Widget* Hands::withKey(const std::string& key) const {
    for (Screen* screen : reachableByKeys())
        if (Widget* widget = ui::withKey(*screen->root, key, {{}, interface.size()})) return widget;
    return nullptr;
}

bool Hands::tapByKey(const std::string& key, bool isRepeated) {
    Widget* widget = withKey(key);
    // A repetition still counts as used, so a key held down does not go on to move the focus.
    if (widget && !isRepeated) widget->activate();
    return widget;
}

static void collect(Widget& widget, float widest, std::vector<Widget*>& found) {
    // Skips the whole branch, not just this widget.
    if (!widget.usable() || !widget.solid) return;
    bool isBackground = widget.box.size().x >= widest;  // what closes a pop-up is no place to be
    if ((widget.tappable() || (widget.takesDrag() && widget.reacts())) && !isBackground) found.push_back(&widget);
    for (auto& child : widget.children) collect(*child, widest, found);
}

/// Moves the focus to the nearest control in this direction; a gap aside counts three times. (0, 0): the next one. The
/// first arrow sets out from the button that Enter presses.
void Hands::moveFocus(Vector2 way) {
    std::vector<Widget*> all;
    for (Screen* screen : reachableByKeys()) collect(*screen->root, interface.size().x, all);
    if (all.empty()) return;
    isByKey = true;
    interface.kit().isChanged = true;
    // Tab without a focus has no start and so takes the first control.
    Widget* start = focus || way == Vector2() ? focus.get() : withKey("enter");
    auto here = std::ranges::find(all, start);
    if (here == all.end()) return focusOn(all.front());
    if (way == Vector2()) return focusOn(here + 1 == all.end() ? all.front() : here[1]);

    // The axis of the movement and the one across it, as indices: 0 and 1 for left and right, 1
    // and 0 for up and down.
    int along = way.x == 0, across = 1 - along;
    bool backwards = way[along] < 0;
    const Box& from = start->box;
    auto cost = [&](const Box& to) {
        float ahead = backwards ? from.min[along] - to.max[along] : to.min[along] - from.max[along];
        float aside = std::max({0.f, to.min[across] - from.max[across], from.min[across] - to.max[across]});
        float overlap = -2;  // edges may touch
        // A control 10 ahead but 20 aside costs at least 70, so one 50 straight ahead wins. The
        // distance of the centres adds a tenth and decides between equals. What lies behind, or
        // overlaps by more than 2, gets a cost that rules it out.
        return ahead < overlap ? 1e9f : ahead + 3 * aside + std::abs(to.centre()[across] - from.centre()[across]) / 10;
    };
    Widget* best =
        *std::ranges::min_element(all, {}, [&](Widget* widget) { return widget == start ? 2e9f : cost(widget->box); });
    // If nothing lies in this direction, even the best costs 1e9 or more and the focus goes to the
    // start.
    focusOn(cost(best->box) < 1e9f && best != start ? best : start);
}

}  // namespace ui
