#pragma once

#include "engine/interface/look/painter.h"
#include "engine/interface/templates/binding.h"
#include "engine/interface/widgets/row_order.h"

namespace ui {

class Blueprint;
class Screen;
struct Kit;

/// A thing on the screen: a rectangle that is anchored to its parent or placed by its parent's flow. The kinds that
/// show something or react derive from it. Its fields are what templates can say, and what can follow a model. Numbers
/// are units: 720 of them are the height of a desktop screen. x is right, y is down from the top left.
class Widget : public Owner {
public:
    /// Lists the properties; a kind lists its own after those of its base.
    virtual void fields(Fields& f);
    /// After properties were set. Throws when a name is not in the theme.
    virtual void changed();
    /// Once, when its template is read: a last look at what stands there.
    virtual void check(const Blueprint&) {}
    std::string title() const override;

    // What it is.
    std::string name;
    bool show = true, enabled = true, selected = false;
    /// It tells of a key: it is there only while keys reach its screen, and the player wants such hints.
    bool keyHint = false;
    /// It is there only while nothing modal lies over its screen.
    bool inFront = false;
    /// Touches go through it to the game when false.
    bool solid = true;
    /// Cuts off what stands over its edges.
    bool clip = false;
    float alpha = 1;

    // Where it is.
    /// "top-left", "bottom", "center", "left-fill" (a strip along the left side), "fill".
    std::string at;
    /// Instead of `at`: the part of the parent that it spans, from 0 to 1: left, top, right and bottom.
    Vector4 anchor{-1};
    /// The point of itself that lies on `pos`, from 0 to 1. Without one, `at` decides.
    Vector2 pivot{-1};
    /// How far inwards from its anchor it stands.
    Vector2 pos;
    Vector2 size;
    /// How far from its anchors its edges are where it fills: left, top, right and bottom.
    Vector4 inset;
    /// The space between its edges and its children: left, top, right and bottom.
    Vector4 pad;
    /// Covers the parent's padding, too: a background that ignores the safe area.
    bool bleed = false;
    /// Its children stand in a row or in a column, with this gap between them; below 0 they do not.
    float row = -1, column = -1;
    /// Its children stand in a grid of so many columns; at 0 they do not.
    int grid = 0;
    /// How large each place in the grid is.
    Vector2 cell;
    /// The space between the places in the grid.
    Vector2 gap;
    /// In a row or column: its share of the space that is left.
    float grow = 0;
    /// In a row or column: where it stands across, 0 to 1; below 0 it fills.
    float place = -1;
    /// Where its row or column stands in it, 0 to 1.
    float justify = 0;

    // What it does.
    /// An event for the controller: it was tapped.
    std::string tap;
    /// An event for the controller: it is held down. It comes again and again.
    std::string hold;
    /// An event for the controller: the player changed its value.
    std::string change;
    virtual std::vector<const std::string*> events() const { return {&tap, &hold, &change}; }
    /// A key that taps it as long as it can be seen, or several with spaces between them. It may be called by what it
    /// does, as in keys.h.
    std::string key;
    /// The sound of a tap.
    std::string sound;
    std::vector<std::string> keys() const;
    /// Codes of the languages in which it is there: "zh_cn". Without any, it is in all.
    std::vector<std::string> languages;
    /// A text that appears beside it when the pointer rests there.
    std::string tip;
    /// The motion of the theme with which it appears, and backwards disappears.
    std::string motion;
    /// The motion that it has all the time.
    std::string idle;
    /// The motion that it has each time that `cue` changes or, without one, when it is pressed or, in a row, chosen.
    std::string play;
    std::string cue;

    // Rows: with "each" and "item" in its template it repeats over a list.
    /// The field that names an item.
    std::string by;
    /// The name of the chosen item. A list scrolls to it.
    std::string selection;
    /// The field by which the items are sorted; "-field" sorts from high to low.
    std::string sort;
    /// Only items are shown whose fields are this or, for texts, contain it. An empty wish lets all pass.
    std::map<std::string, std::string> filter;
    /// Items with the same value in this field stand together, each group under a "header".
    std::string section;

    // Following the model.
    void refresh(const DataScope& outer);
    /// Reads its texts anew: in another language, for example.
    void reread();
    /// It stands for something else now, or is seen anew: what it shows next is no change, but a beginning.
    virtual void renew();
    /// A control's property goes into the model, and `change` is sent.
    void tell(const void* property);
    void send(const std::string& event);
    Widget* find(std::string_view name);
    /// The widget at a path with rows, as in screen.h. A row that is out of sight comes into it, and is found then.
    Widget* findPath(std::string_view path);
    Screen* screen() const { return parent ? parent->screen() : owner; }
    const DataScope& scope() const { return *seen; }
    /// The item of a list for which it stands, alone or with its row, as a number; 0 where the list has no `by`.
    uint64_t shownItem() const { return itemKey || !parent ? itemKey : parent->shownItem(); }

    // Placing.
    /// How large its own picture or text wants to be.
    virtual Vector2 content(float /*width*/) { return {}; }
    Vector2 measure(float width) { return measureAtRest(width) * Vector2(1, displacement().height); }
    void arrange(const Box& place);
    /// Its size or place may be another one now.
    void invalidate();
    Box box;

    // Drawing and moving.
    virtual void draw(Painter&, State) {}
    virtual void drawAll(Painter& painter, State inherited);
    virtual void step(float /*seconds*/) {}
    void stepAll(float realSeconds, float gameSeconds);
    /// Still on the screen, maybe on its way out.
    bool visible() const { return isThere || leaving(); }
    bool leaving() const;
    /// Plays a motion of the theme now; the same one begins anew.
    const Motion& start(const std::string& motion);
    /// Ends all motions here and below at once, at their ends. True when something was still moving.
    virtual bool settle();

    /// Whether it is shown, and all that it stands in, too.
    bool isShown() const { return isThere && !isHidden && (!parent || parent->isShown()); }

    // Reacting.
    bool usable() const { return enabled && isThere && !isHidden && (!parent || parent->usable()); }
    virtual bool reacts() const { return false; }
    bool tappable() const;
    /// What a tap, its key or Enter does.
    void activate();
    using Wanted = std::function<bool(const Widget&)>;
    /// The topmost widget at this point that is wanted.
    Widget* hit(Vector2 point, const Wanted& wanted);
    virtual bool takesDrag() const { return false; }
    /// Whether a finger that sets out this way means it, and not what lies below.
    virtual bool follows(Vector2 /*way*/) const { return true; }
    virtual void press(Vector2 /*at*/) {}
    virtual void drag(Vector2 /*from*/, Vector2 /*to*/) {}
    virtual void release() {}
    virtual bool wheel(float /*notches*/) { return false; }
    /// A key was pressed while it has the focus. True when it used the key, "a" or "shift+left".
    virtual bool keyDown(const std::string& /*key*/) { return false; }
    virtual void focusLost() {}
    virtual bool takesText() const { return false; }
    virtual void type(const std::string& /*text*/) {}
    virtual void compose(const std::string& /*text*/) {}
    /// Brings a child into sight.
    virtual void reveal(const Box&) {}

    Kit* kit = nullptr;
    const Blueprint* blueprint = nullptr;
    Widget* parent = nullptr;
    /// The screen of the topmost widget; null for those in it.
    Screen* owner = nullptr;
    std::vector<std::unique_ptr<Widget>> children;
    bool isHovered = false, isPressed = false, isChosen = false;
    /// It has no place in the last picture, although it is there.
    bool isHidden = false;

protected:
    friend class Blueprint;
    virtual void tapped() {}
    virtual Vector2 scrolled() const { return {}; }
    /// The lines of a list that exist: the first one and how many.
    virtual std::pair<size_t, size_t> linesInSight() { return {0, lines.size()}; }
    /// Brings a line of a list into sight.
    virtual void revealLine(size_t /*index*/) {}
    /// Whether a row that scrolls into sight is the same row as before, filled anew.
    virtual bool recycles() const { return false; }
    virtual void arrangeChildren(const Box& inner);
    virtual void drawChildren(Painter& painter, State state);
    /// The row is one of several of which the player chooses one.
    bool isChoice() const;
    RowOrder lines;

private:
    /// A motion that is under way.
    struct Run {
        const Motion* motion;
        float time;
        bool isBackwards, shows;
        /// In the frame before.
        float timeBefore = time;
    };
    bool enterData(const DataScope& outer);
    bool applyBindings();
    void refreshRows();
    Widget& takeRow(size_t index, const Blueprint& wanted, uint64_t key);
    Widget* findRow(std::string_view which);
    Vector2 measureAtRest(float width);
    void appear(bool here);
    float widthPerShare(float width);
    void arrangeGrid(const Box& inner);
    void arrangeFlow(const Box& inner, int along);
    virtual Box anchored(const Box& parent);
    Displacement displacement() const;

    DataScope own;   // of its "data"
    DataScope item;  // as a row of a list
    const DataScope* seen = nullptr;
    std::vector<uint64_t> stamps;
    std::vector<Run> runs;
    Vector2 anchorMin, anchorMax{1}, held, measured;
    float measuredFor = -1;
    std::string lastSelection;
    uint64_t lastCue = 0, itemKey = 0;
    bool isStale = true, isMisplaced = true, isThere = false;
};

/// A kind of widget is registered with one line in its .cpp; the name is the word that templates begin it with:
///     static const RegisterWidget<Label> registered("label");
struct WidgetKind {
    std::string name;
    std::unique_ptr<Widget> (*make)();
    const Fields& (*fields)();
    static std::map<std::string, WidgetKind>& all();
};
template <class T> struct RegisterWidget {
    explicit RegisterWidget(const char* name) {
        WidgetKind::all()[name] = {name, []() -> std::unique_ptr<Widget> { return std::make_unique<T>(); },
                                   fieldsOf<T>};
    }
};

}  // namespace ui
