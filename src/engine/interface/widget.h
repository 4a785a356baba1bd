#pragma once

#include "engine/interface/binding.h"
#include "engine/interface/painter.h"
#include "engine/interface/row_order.h"

namespace ui {
class Blueprint;
class Interface;
class Screen;

/// What every widget may use.
struct Kit {
    Atlas& atlas;
    Fonts& fonts;
    const Theme& theme;
    Texts& texts;
    Interface& interface;
    /// Something looks different now: paint again.
    bool changed = true;
};

NAMED_ENUM(Place, stretch, start, center, end);

/// A thing on the screen: a rectangle that is anchored to its parent or placed by its parent's flow. The kinds that show
/// something or react derive from it. Its fields are what templates can say, and what can follow a model.
/// Numbers are units: 720 of them are the height of a desktop screen. x is right, y is down from the top left.
class Widget {
public:
    Widget() = default;
    Widget(const Widget&) = delete;
    virtual ~Widget();

    /// Lists the properties; a kind lists its own after those of its base.
    virtual void fields(Fields&);
    /// After one or more properties were set. Throws when a name is not in the theme.
    virtual void changed();
    /// Once, when its template is read: a last look at what stands there.
    virtual void check(const Blueprint&) {}

    // --- What it is ---
    std::string name;
    bool show = true, enabled = true, selected = false;
    /// Touches go through it to the game when false.
    bool solid = true;
    /// Cuts off what stands over its edges.
    bool clip = false;
    float alpha = 1;

    // --- Where it is ---
    /// "top-left", "bottom", "center", "left-fill" (a strip along the left side), "fill".
    std::string at;
    /// Instead of `at`: the part of the parent it spans, and the point of it that lies on `pos`.
    Vector4 anchor{-1};
    Vector2 pivot{-1};
    /// `pos` is inwards from the anchor; `inset` is the distance to the anchors where it fills.
    Vector2 pos{0}, size{0};
    Vector4 inset{0}, pad{0};
    /// Covers the parent's padding, too: a background that ignores the safe area.
    bool bleed = false;
    /// Its children stand in a row or column with this gap, or in a grid of so many columns.
    float row = -1, column = -1;
    int grid = 0;
    Vector2 cell{0}, gap{0};
    /// In a row or column: its share of the space that is left, and how it stands across.
    float grow = 0;
    Place place = Place::stretch, justify = Place::start;

    // --- What it does ---
    /// Events for the controller: it was tapped; the player changed its value.
    std::string tap, change;
    /// A key that taps it, as long as it can be seen.
    std::string key;
    /// A text that appears beside it when the pointer rests there.
    std::string tip;
    /// Motions of the theme: when it appears and disappears, all the time, and each time that `cue` changes.
    std::string motion, idle, play, cue;

    // --- Rows: with "each" and "item" in its template it repeats over a list ---
    /// `by` is the field that names an item, `selection` the name of the chosen one. `sort` is a field, "-field" from
    /// high to low. `filter` holds fields and what they must be or, for texts, contain; an empty wish lets all pass.
    std::string by, selection, sort;
    std::map<std::string, std::string> filter;

    // --- Following the model ---
    void prepare(size_t bindings) { stamps.resize(bindings); }
    void refresh(const DataScope&);
    /// In another language.
    void reread();
    /// It stands for something else now, or is seen anew: what it shows next is no change, but a beginning.
    virtual void renew();
    /// A control's property goes into the model, and `change` is sent.
    void tell(const void* property);
    Widget* find(std::string_view name);
    Screen* screen() const { return parent ? parent->screen() : owner; }
    const DataScope& scope() const { return *seen; }

    // --- Placing ---
    /// How large its own picture wants to be.
    virtual Vector2 content(float /*width*/) { return Vector2(0); }
    Vector2 measure(float width);
    void arrange(const Box& place);
    /// Its size or place may be another one now.
    void invalidate();
    Box box;

    // --- Drawing and moving ---
    virtual void draw(Painter&, State) {}
    void drawAll(Painter&, State inherited);
    virtual void step(float /*seconds*/) {}
    void stepAll(float realSeconds, float gameSeconds);
    /// Still on the screen, maybe on its way out.
    bool visible() const { return present || leaving(); }
    bool leaving() const;
    /// Plays a motion of the theme now; the same one begins anew.
    void start(const std::string& motion);
    /// Ends all motions here and below at once, at their ends. True when something was still moving.
    virtual bool settle();

    // --- Reacting ---
    bool usable() const { return enabled && present && (!parent || parent->usable()); }
    virtual bool reacts() const { return false; }
    bool tappable() const;
    /// What a tap, a click, its key or Enter does.
    void activate();
    Widget* hit(Vector2 point, const std::function<bool(const Widget&)>& wanted);
    virtual bool takesDrag() const { return false; }
    virtual void press(Vector2 /*at*/) {}
    virtual void drag(Vector2 /*from*/, Vector2 /*to*/) {}
    virtual void release() {}
    virtual bool wheel(float /*notches*/) { return false; }
    /// With the focus. True when it used the key.
    virtual bool keyDown(const std::string& /*key*/) { return false; }
    virtual bool takesText() const { return false; }
    virtual void type(const std::string& /*utf8*/) {}
    virtual void compose(const std::string& /*utf8*/) {}
    /// Brings a child into sight.
    virtual void reveal(const Box&) {}

    Kit* kit = nullptr;
    const Blueprint* blueprint = nullptr;
    Widget* parent = nullptr;
    Screen* owner = nullptr;  // of the topmost one
    std::vector<std::unique_ptr<Widget>> children;
    bool hovered = false, pressed = false, chosen = false;

protected:
    virtual void tapped() {}
    virtual Vector2 scrolled() const { return Vector2(0); }
    /// The rows that exist: the first one and how many, of all.
    virtual std::pair<size_t, size_t> rowsInSight(size_t all) { return {0, all}; }
    /// Whether a row that scrolls into sight is the same row as before, filled anew.
    virtual bool recycles() const { return false; }
    virtual void arrangeChildren(const Box& inner);
    size_t rowCount = 0;
    DataScope own;  // of its "data"

private:
    struct Run {
        const Motion* motion;
        float time;
        bool backwards, shows;
    };
    void refreshRows(const DataScope&);
    void appear(bool here);
    Box anchored(const Box& parent);
    Displacement pose() const;

    DataScope item;  // as a row of a list
    const DataScope* seen = nullptr;
    std::vector<uint64_t> stamps;
    std::vector<Run> runs;
    RowOrder order;
    Vector2 anchorMin{0}, anchorMax{1}, hold{0}, measured{0};
    float measuredFor = -1;
    uint64_t lastCue = 0, itemKey = 0;
    bool dirty = true, present = false;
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
        WidgetKind::all()[name] = {name, []() -> std::unique_ptr<Widget> { return std::make_unique<T>(); }, fieldsOf<T>};
    }
};
}  // namespace ui
