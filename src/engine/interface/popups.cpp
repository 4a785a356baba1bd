/*
 * Questions wait in `asked`, and at most one at a time is moved into `shown` and drawn by the
 * `question` screen. ask() only queues; update() picks the newest one that need not wait, and
 * showPage() fills the model for it. answer() takes it out and calls back, while putBack() returns
 * it to the queue unanswered. The list of a drop-down and the tip skip this queue: they open at
 * once, and placeBeside() finds their place next to a widget.
 */
#include "engine/interface/popups.h"

#include <algorithm>

#include "engine/base/letters.h"
#include "engine/engine.h"
#include "engine/interface/hands.h"
#include "engine/interface/kit.h"
#include "engine/interface/widgets/scroll.h"

namespace ui {

Popups::Popups(Interface& interface) : interface(interface) {
    question.on("answer", [this](const Answer& chosen) { answer(chosen.number); });
    question.on("read", [this] { answer(0); });
    question.on("nextPage", [this] { leaf(1); });
    question.on("previousPage", [this] { leaf(-1); });
    options.on("choose", [this](const Option& option) {
        closeOptions();
        if (dropDown) thenChoose(option.number);
    });
    options.on("close", [this] { closeOptions(); });
}

void Popups::AskModel::fields(Fields& f) {
    f("title", title);
    f("text", text);
    f("picture", picture);
    f("nextPicture", nextPicture);
    f("icon", icon);
    f("values", values);
    f("size", size);
    f("pictureSize", pictureSize);
    f("textSize", textSize);
    f("dots", dots);
    f("hasPrevious", hasPrevious);
    f("hasNext", hasNext);
    f("isNotice", isNotice);
    f("answers", answers);
}

/// The question that is on the screen steps back and waits.
void Popups::ask(const Owner& owner, Question what, std::function<void(int)> then) {
    // The old question goes back first, so the new one stands last in `asked`, where update()
    // begins to look.
    putBack();
    asked.push_back({owner, std::move(what), std::move(then), interface.shown()});
}

void Popups::putBack() {
    if (shown) asked.push_back(*std::exchange(shown, {}));
    question.hide();
}

bool Popups::explain(const Owner& owner, const std::string& link) {
    const Texts& texts = interface.texts;
    auto textOf = [&](const std::string& key) { return texts.has(key) ? texts.of(key) : ""; };
    std::string description = link + "_description";
    if (!link.starts_with(interface.explainedLinks) || textOf(link).empty() || textOf(description).empty())
        return false;
    // The asker is looked up before ask() runs, because that moves `shown` away. When the asker of
    // the shown question is gone, its links open nothing.
    const Owner* asker = &owner == &question && shown ? shown->owner.get() : &owner;
    if (!asker) return false;
    ask(*asker, {.title = link, .text = description, .answers = {"btn_close"}, .picture = textOf(link + "_img")}, {});
    return true;
}

/// A question waits while its asker sleeps, and while a modal screen is open that came later, such as the pause menu.
bool Popups::waits(const Asked& question) const {
    // A question asked after 5 screens had been shown waits for an open modal one with shownAt 6,
    // but not for one with 5. Its own screen is shown later than it was asked, so without `isOwn`
    // it would wait for itself.
    return question.owner->asleep() || std::ranges::any_of(interface.awake(), [&](const Screen* screen) {
               const bool isOwn = screen == &this->question || screen == &options;
               return screen->isModal && screen->isOpen() && !isOwn && screen->shownAt > question.shownBefore;
           });
}

void Popups::update() {
    // The order matters: waits() reads the owner, so questions without one must leave first. The
    // shown one goes through answer(-1), which then calls nobody back, and the waiting ones
    // through erase_if.
    if (shown && !shown->owner) answer(-1);
    if (shown && waits(*shown)) putBack();
    std::erase_if(asked, [](const Asked& waiting) { return !waiting.owner; });
    auto next = std::find_if(asked.rbegin(), asked.rend(), [this](const Asked& asked) { return !waits(asked); });
    bool isNext = next != asked.rend();
    interface.engine.input.keyboardOff.set(question, shown || isNext);
    // While `question` has a root, the panel is still in use or on its way out, so the next
    // question stays in the queue for a later call.
    if (!isNext || question.root) return;
    shown = std::move(*next);
    // base() of a reverse iterator points one behind its element, hence the extra step: for the
    // last of 3 elements next.base() is index 3, and std::next(next).base() is index 2.
    asked.erase(std::next(next).base());
    question.show(interface);
    showPage();
    interface.playSound("popup");
}

static PopUpSize sizeFor(const std::string& text) {
    constexpr int mediumFrom = 60, largeFrom = 180;  // letters, markup included
    auto letters = std::ranges::count(text, false, isInsideLetter);
    return letters >= largeFrom ? PopUpSize::Large : letters >= mediumFrom ? PopUpSize::Medium : PopUpSize::Small;
}

void Popups::showPage() {
    constexpr std::array widths{440.f, 560.f, 720.f};
    constexpr float mostOfHeight = 0.5f;  // a longer text scrolls
    constexpr Vector2 largestPicture{384, 216};
    const Question& what = shown->question;
    const bool hasPages = !what.pages.empty();
    const PagedPopupData page =
        hasPages ? what.pages[shown->page] : PagedPopupData{what.title, what.text, what.picture};
    AskModel& model = question.model;
    model = {};
    model.title = page.title;
    model.text = page.text;
    model.icon = what.icon;
    model.values = what.values;
    if (!page.picture.empty() && interface.images.hasPicture(page.picture)) model.picture = page.picture;
    model.pictureSize = Images::fitInto(largestPicture, model.picture);
    const bool isLarge = hasPages || !model.picture.empty();
    PopUpSize fitting = isLarge ? PopUpSize::Large : sizeFor(interface.texts.of(page.text, what.values));
    model.size.x = widths[size_t(what.size.value_or(fitting))];

    model.isNotice = !hasPages && what.answers.size() == 1;
    model.hasPrevious = shown->page > 0;
    model.hasNext = shown->page + 1 < what.pages.size();
    if (model.hasNext) model.nextPicture = what.pages[shown->page + 1].picture;
    for (size_t i = 0; what.pages.size() > 1 && i < what.pages.size(); ++i)
        model.dots.push_back(i == shown->page ? "ice" : "line");
    // Answers appear only on the last page. Of two ordinary ones without pages, number 0 gets "
    // escape" and number 1 "enter"; a single one gets "enter escape". In a grave question no
    // answer gets "enter".
    for (int i = 0, count = model.hasNext ? 0 : int(what.answers.size()); i < count; ++i) {
        const bool isLast = i + 1 == count;
        std::string keys = isLast && !what.isGrave ? "enter" : "";
        if (i == 0 && !hasPages) keys += " escape";
        model.answers.push_back({what.answers[size_t(i)], keys, i, isLast});
    }

    interface.layOut();  // now the width of the text is known
    Widget& text = *question.root->find("Text");
    model.textSize.y = std::min(text.measure(text.box.size().x).y, interface.size().y * mostOfHeight);
    text.parent->reveal({text.box.min, text.box.min});
}

void Popups::leaf(int pages) {
    if (!shown) return;
    shown->page = size_t(std::clamp(int(shown->page) + pages, 0, int(shown->question.pages.size()) - 1));
    showPage();
}

void Popups::answer(int number) {
    if (!shown) return;
    if (number >= 0 && number == shown->question.staysAfter) {
        // The callback is copied, since it may ask something itself, which moves `shown` away
        // while it runs.
        if (const auto then = shown->then) then(number);
        return;
    }
    question.hide();
    // `shown` is emptied before the callback, or a question asked there would put the answered one
    // back into the queue.
    Asked done = *std::exchange(shown, {});
    if (!done.owner || !done.then) return;
    Home::Stay here(done.owner->home());
    done.then(number);
}

void Popups::choose(Widget& from, const std::vector<std::string>& texts, int chosen, std::function<void(int)> then) {
    OptionsModel& model = options.model;
    model.options.clear();
    for (const std::string& text : texts)
        model.options.push_back({text, int(model.options.size()), int(model.options.size()) == chosen});
    float rowHeight = interface.kit().touch ? 44 : 34;
    // The list never covers what it belongs to: the value there is what the player compares with.
    const Vector4 safe = interface.safeArea();
    const float under = interface.size().y - safe.w - from.box.max.y, over = from.box.min.y - safe.y;
    // The 12 is the gap of 4 and the margin of 8 in placeBeside(), so a list of this height fits
    // on the roomier side. Five rows of 34 want 180 units, if that side and 60% of the height
    // allow it.
    const float most = std::min(std::max(under, over) - 12, interface.size().y * 0.6f);
    model.size = {from.box.size().x, std::min(rowHeight * float(texts.size()) + 10, most)};
    model.at = placeBeside(from.box, model.size);
    dropDown = from;
    thenChoose = std::move(then);
    options.show(interface);
    if (size_t(chosen) < texts.size()) options.reveal("Offered#" + std::to_string(chosen));
}

void Popups::closeOptions() {
    options.hide();
    interface.hands().focusOn(dropDown.get());
}

void Popups::showTip(const Widget& widget) {
    tip.model = {{}, widget.tip};
    tip.show(interface);
    interface.layOut();  // now its height is known
    const bool isRow = dynamic_cast<const List*>(widget.parent);
    tip.model.at = placeBeside(widget.box, tip.root->find("Box")->box.size(),
                               interface.kit().touch ? Side::Over
                               : isRow               ? Side::Right
                                                     : Side::Under);
}

/// Where there is no room on that side of the box, it is the other one. What would lie over the upper edge stands to
/// the left, because a hand comes from below and mostly from the right.
Vector2 Popups::placeBeside(const Box& box, Vector2 size, Side side) const {
    constexpr float gap = 4, gapAside = 12, gapOver = 16;
    Vector4 safe = interface.safeArea();
    // These bound the upper left corner. In a height of 720 without insets, a panel 200 high has
    // high.y = 512: below a box ending at 500 it starts at 504, but one ending at 520 would need
    // 524, so the panel goes above.
    Vector2 low = Vector2(safe.x, safe.y) + 8.f, high = interface.size() - Vector2(safe.z, safe.w) - 8.f - size;
    const float under = box.max.y + gap, over = box.min.y - size.y - gapOver;
    const float right = box.max.x + gapAside, left = box.min.x - size.x - gapAside;
    Vector2 at(box.min.x, under <= high.y ? under : box.min.y - size.y - gap);
    if (side == Side::Right) at = {right <= high.x ? right : left, box.min.y};
    if (side == Side::Over)
        at = over >= low.y ? Vector2(box.min.x, over) : Vector2(left >= low.x ? left : right, box.min.y);
    // For a panel larger than the space, `high` lies before `low`, and the max() pins it to `low`.
    // The result counts from the corner of the safe area, not of the screen.
    return glm::clamp(at, low, glm::max(low, high)) - Vector2(safe.x, safe.y);
}

}  // namespace ui
