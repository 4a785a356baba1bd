#include "engine/interface/interface.h"

#include <algorithm>
#include <deque>

#include "engine/files/resources.h"
#include "engine/interface/label.h"
#include "engine/interface/pictures.h"

namespace ui {
// --- The three small panels that every screen may need ---

struct Answer {
    std::string text, key;
    int number = 0;
    bool last = false;
    void fields(Fields& f) { f("text", text), f("key", key), f("number", number), f("last", last); }
};
struct AskModel {
    std::string title, text;
    std::vector<std::string> values;
    std::vector<Answer> answers;
    void fields(Fields& f) { f("title", title), f("text", text), f("values", values), f("answers", answers); }
};
struct Option {
    std::string text;
    int number = 0;
    bool chosen = false;
    void fields(Fields& f) { f("text", text), f("number", number), f("chosen", chosen); }
};
struct OptionsModel {
    Vector2 at{0}, size{0};
    std::vector<Option> options;
    void fields(Fields& f) { f("at", at), f("size", size), f("options", options); }
};
struct TipModel {
    Vector2 at{0};
    std::string text;
    void fields(Fields& f) { f("at", at), f("text", text); }
};

struct Interface::Dialogs {
    explicit Dialogs(Interface& i) : ask(i, "Ask"), options(i, "Options"), tip(i, "Tip") {
        ask.layer = options.layer = 100, tip.layer = 200;
        ask.modal = options.modal = true;
        ask.on("answer", [this](Answer& a) {
            ask.hide();
            const auto then = std::exchange(thenAsk, nullptr);
            if (then) then(a.number);
        });
        options.on("choose", [this, &i](Option& o) {
            options.hide();
            i.focusOn(from);
            if (from) thenChoose(o.number);
        });
        options.on("close", [this, &i] { options.hide(), i.focusOn(from); });
    }
    ScreenOf<AskModel> ask;
    ScreenOf<OptionsModel> options;
    ScreenOf<TipModel> tip;
    std::deque<std::pair<Question, std::function<void(int)>>> questions;
    std::function<void(int)> thenAsk, thenChoose;
    Widget* from = nullptr;  // the drop-down that is open
};

Interface::Interface(const std::string& variant)
    : theme(parseJson(resources::require("Interface/theme.json")), variant),
      fonts(atlas),
      templates(variant),
      painter(atlas),
      kit{atlas, fonts, theme, texts, *this},
      touchscreen(variant == "touch") {
    for (auto& [name, files] : theme.fonts) fonts.add(name, files);
    for (char c : std::string("0123456789abcdefghijklmnopqrstuvwxyz"))
        texts.add("en", std::string("key_name_") + c, std::string(1, char(std::toupper(c))));
}

Interface::~Interface() { dialogs.reset(); }

void Interface::resize(Vector2 pixels, float pixelsPerUnit, Vector4 safe) {
    scale = pixelsPerUnit;
    size = pixels / pixelsPerUnit;
    safeArea = safe / pixelsPerUnit;
    for (Screen* s : screens) s->root->invalidate();
    kit.changed = true;
}

// --- A frame ---

void Interface::layOutAll() {
    for (int pass = 0; pass < 2; ++pass) {
        again = false;
        for (Screen* s : std::vector(screens)) {
            s->refresh();
            if (s->root->pad != safeArea) s->root->pad = safeArea, s->root->invalidate();
            if (s->visible()) s->root->arrange({Vector2(0), size});
        }
        if (!again) return;
    }
}

void Interface::update(float real, float game) {
    if (!dialogs) dialogs = std::make_unique<Dialogs>(*this);
    if (textsSeen != texts.version) {
        textsSeen = texts.version;
        for (Screen* s : screens) s->root->reread();
    }
    if (!dialogs->questions.empty() && !dialogs->ask.visible()) {
        auto [question, then] = std::move(dialogs->questions.front());
        dialogs->questions.pop_front();
        AskModel& model = dialogs->ask.model;
        model = {question.title, question.text, question.values, {}};
        for (const std::string& text : question.answers) {
            const int number = int(model.answers.size());
            const bool last = number + 1 == int(question.answers.size());
            model.answers.push_back({text, number == 0 ? "escape" : "", number, last});
        }
        dialogs->thenAsk = std::move(then);
        focusOn(nullptr);
        dialogs->ask.show();
    }
    showTip(real);
    layOutAll();
    for (Screen* s : screens) s->root->stepAll(real, game);
    std::erase_if(screens, [](Screen* s) { return !s->visible() && !s->open(); });
}

const Painter& Interface::paint() {
    if (!kit.changed) return painter;
    kit.changed = false;
    painter.begin(scale, size * scale);
    for (Screen* s : screens) s->root->drawAll(painter, Normal);
    if (focus && byKey && focus->usable()) painter.panel(focus->box.grown(3), theme.panel("focus"), Normal);
    return painter;
}

// --- Screens ---

void Interface::raise(Screen& screen) {
    std::erase(screens, &screen);
    screens.insert(std::find_if(screens.begin(), screens.end(), [&](Screen* s) { return s->layer > screen.layer; }), &screen);
    kit.changed = true;
}

Interface::Delivery::~Delivery() {
    while (!interface.posted.empty()) {
        const auto event = std::move(interface.posted.front().second);
        interface.posted.erase(interface.posted.begin());
        event();
    }
}

void Interface::remove(Screen& screen) {
    std::erase(screens, &screen);
    std::erase_if(posted, [&](const auto& event) { return event.first == &screen; });
    kit.changed = true;
}

void Interface::forget(const Widget& w) {
    for (Widget** known : {&held, &dragged, &hovered, &focus})
        if (*known == &w) *known = nullptr;
    if (dialogs && dialogs->from == &w) dialogs->from = nullptr;
}

std::vector<Screen*> Interface::reachable() const {
    std::vector<Screen*> found;
    for (size_t i = screens.size(); i-- > 0;) {
        if (!screens[i]->open()) continue;
        found.push_back(screens[i]);
        if (screens[i]->modal) break;
    }
    return found;
}

Widget* Interface::hit(Vector2 at, const std::function<bool(const Widget&)>& wanted) const {
    for (Screen* s : reachable())
        if (Widget* w = s->root->hit(at, wanted)) return w;
    return nullptr;
}

bool Interface::covers(Vector2 unit) const {
    return std::any_of(screens.begin(), screens.end(), [&](Screen* s) {
        return s->root->hit(unit, [](const Widget& w) { return dynamic_cast<const Panel*>(&w) != nullptr; });
    });
}

// --- Touches ---

bool Interface::touch(Touch phase, Vector2 pixel) {
    const Delivery after{*this};
    layOutAll();  // models may have changed since the last frame
    const Vector2 at = pixel / scale;
    const auto tappable = [](const Widget& w) { return w.tappable() && w.usable(); };
    const auto draggable = [](const Widget& w) { return w.takesDrag() && w.usable(); };
    const auto solid = [](const Widget& w) { return w.tappable() || w.takesDrag() || dynamic_cast<const Panel*>(&w); };
    if (Widget* now = hit(at, [](const Widget& w) { return w.tappable() || !w.tip.empty(); }); now != hovered) {
        if (hovered) hovered->hovered = false;
        if ((hovered = now)) hovered->hovered = true;
        rested = 0;
        kit.changed = true;
    }
    if (phase != Touch::Move) kit.changed = true, byKey = false;
    if (phase == Touch::Down) {
        held = hit(at, tappable);
        dragged = hit(at, draggable);
        down = last = at;
        rested = 0;
        explaining = false;
        focusOn(held && held->takesText() ? held : nullptr);
        if (held) held->pressed = true;
        if (held && held != dragged) held->press(at);
        if (dragged) dragged->press(at);
        return hit(at, solid);
    }
    if (phase == Touch::Move) {
        if (dragged) dragged->drag(last, at);
        if (held && held != dragged && glm::distance(at, down) > 8) held->pressed = false, held = nullptr;  // it became a drag
        last = at;
        return held || dragged;
    }
    Widget* const released = std::exchange(held, nullptr);
    const bool mine = released || dragged;
    if (dragged) std::exchange(dragged, nullptr)->release();
    if (released) released->pressed = false;
    if (glm::distance(at, down) < 8) {
        auto* label = dynamic_cast<Label*>(hit(at, [](const Widget& w) { return dynamic_cast<const Label*>(&w) != nullptr; }));
        if (const std::string* link = label ? label->linkAt(at) : nullptr) {
            openTip(*link + "_description", {at - 8.f, at + 8.f});
            return explaining = true;
        }
    }
    if (released && hit(at, tappable) == released && !(touchscreen && rested > .45f && !released->tip.empty())) released->activate();
    if (touchscreen && hovered) hovered->hovered = false, hovered = nullptr;
    return mine;
}

bool Interface::wheel(Vector2 pixel, float notches) {
    Widget* w = hit(pixel / scale, [](const Widget& x) { return x.takesDrag() && !x.reacts(); });
    return w && w->wheel(notches);
}

// --- Keys ---

void Interface::focusOn(Widget* w) {
    if (focus == w) return;
    focus = w;
    kit.changed = true;
    for (Widget* up = w; up; up = up->parent) up->reveal(w->box);
}

static Widget* withKey(Widget& w, const std::string& key, const Interface& i) {
    if (!w.visible() || !w.enabled || w.alpha <= 0) return nullptr;
    if (w.key == key && w.usable() && w.box.shared({Vector2(0), i.size}).size().x > 0) return &w;
    for (size_t k = w.children.size(); k-- > 0;)
        if (Widget* found = withKey(*w.children[k], key, i)) return found;
    return nullptr;
}

static void collect(Widget& w, std::vector<Widget*>& found) {
    if (!w.visible() || !w.enabled) return;
    if (w.tappable() || (w.takesDrag() && w.reacts())) found.push_back(&w);
    for (auto& c : w.children) collect(*c, found);
}

/// To the nearest one in this direction; what lies aside counts three times as far. (0, 0): the next one.
void Interface::moveFocus(Vector2 way) {
    std::vector<Widget*> all;
    for (Screen* s : reachable()) collect(*s->root, all);
    std::erase_if(all, [&](Widget* w) { return w->box.size().x >= size.x; });  // what closes a pop-up is no place to be
    if (all.empty()) return;
    byKey = kit.changed = true;
    const auto here = std::find(all.begin(), all.end(), focus);
    if (here == all.end()) return focusOn(all.front());
    if (way == Vector2(0)) return focusOn(here + 1 == all.end() ? all.front() : here[1]);
    Widget* best = nullptr;
    float nearest = 1e9f;
    for (Widget* w : all) {
        const Vector2 to = glm::clamp(focus->box.centre(), w->box.min, w->box.max) - focus->box.centre(),
                      middle = w->box.centre() - focus->box.centre();
        const float along = glm::dot(middle, way), aside = std::abs(way.x) > 0 ? std::abs(to.y) : std::abs(to.x);
        if (w == focus || along <= 4) continue;
        if (const float distance = along + aside * 3; distance < nearest) nearest = distance, best = w;
    }
    if (best) focusOn(best);
}

bool Interface::key(const std::string& name) {
    const Delivery after{*this};
    layOutAll();
    rested = 0;
    const std::vector<Screen*> open = reachable();
    if (focus && (!focus->usable() || std::find(open.begin(), open.end(), focus->screen()) == open.end())) focusOn(nullptr);
    if (focus && focus->keyDown(name)) return byKey = true;
    for (Screen* s : open)
        if (Widget* w = withKey(*s->root, name, *this)) {
            w->activate();
            return true;
        }
    const std::map<std::string, Vector2> ways{{"tab", {0, 0}}, {"left", {-1, 0}}, {"right", {1, 0}}, {"up", {0, -1}}, {"down", {0, 1}}};
    if (const auto way = ways.find(name); way != ways.end() && (focus || name == "tab" || (!open.empty() && open[0]->modal))) {
        moveFocus(way->second);
        return true;
    }
    if ((name != "enter" && name != "space") || !focus) return false;
    focus->activate();
    return true;
}

bool Interface::type(const std::string& utf8) {
    const Delivery after{*this};
    if (!focus || !focus->takesText()) return false;
    focus->type(utf8);
    return true;
}

bool Interface::compose(const std::string& utf8) {
    if (!focus || !focus->takesText()) return false;
    focus->compose(utf8);
    return true;
}

const Box* Interface::writingPlace() const { return focus && focus->takesText() ? &focus->box : nullptr; }

// --- Small panels ---

Vector2 Interface::beside(const Box& w, Vector2 size) const {
    const Vector2 low = Vector2(safeArea.x, safeArea.y) + 8.f, high = this->size - Vector2(safeArea.z, safeArea.w) - 8.f - size;
    const float under = w.max.y + 4;
    const Vector2 at(w.min.x, under <= high.y ? under : w.min.y - size.y - 4);
    return glm::clamp(at, low, glm::max(low, high)) - Vector2(safeArea.x, safeArea.y);
}

void Interface::ask(Question question, std::function<void(int)> then) {
    if (!dialogs) dialogs = std::make_unique<Dialogs>(*this);
    dialogs->questions.emplace_back(std::move(question), std::move(then));
}

void Interface::choose(Widget& from, const std::vector<std::string>& options, int chosen, std::function<void(int)> then) {
    OptionsModel& model = dialogs->options.model;
    model.options.clear();
    for (const std::string& text : options) model.options.push_back({text, int(model.options.size()), int(model.options.size()) == chosen});
    const float row = touchscreen ? 44.f : 34.f;
    model.size = {from.box.size().x, std::min(row * float(options.size()) + 10, size.y * .6f)};
    model.at = beside(from.box, model.size);
    dialogs->from = &from;
    dialogs->thenChoose = std::move(then);
    dialogs->options.show();
}

void Interface::openTip(const std::string& text, const Box& place) {
    auto& tip = dialogs->tip;
    tip.model = {{0, 0}, text};
    tip.show();
    layOutAll();  // now its height is known
    tip.model.at = beside(place, tip.root->find("Box")->box.size());
}

void Interface::showTip(float seconds) {
    rested += seconds;
    const bool wanted = explaining || (hovered && !hovered->tip.empty() && rested > .45f && (!touchscreen || held));
    if (wanted && !dialogs->tip.open()) openTip(hovered->tip, hovered->box);
    if (!wanted) dialogs->tip.hide();
}
}  // namespace ui
