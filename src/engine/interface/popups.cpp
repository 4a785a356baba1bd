#include "engine/interface/popups.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/interface/hands.h"
#include "engine/interface/kit.h"

namespace ui {

Popups::Popups(Interface& interface) : interface(interface) {
    question.on("answer", [this](const Answer& chosen) { answer(chosen.number); });
    options.on("choose", [this](const Option& option) {
        closeOptions();
        if (dropDown) thenChoose(option.number);
    });
    options.on("close", [this] { closeOptions(); });
}

void Popups::ask(const Owner& owner, Question what, std::function<void(int)> then) {
    asked.push_back({owner, std::move(what), std::move(then)});
}

void Popups::update() {
    if (question.isOpen() && !asked.front().owner) answer(-1);
    while (!asked.empty() && !asked.front().owner) asked.pop_front();
    if (asked.empty() || question.root) return;
    const Question& next = asked.front().question;
    question.model = {next.title, next.text, next.values, {}};
    for (const std::string& text : next.answers) {
        int number = int(question.model.answers.size());
        question.model.answers.push_back({text, number == 0 ? "escape" : "", number, number + 1 == int(next.answers.size())});
    }
    question.show(interface);
    interface.playSound("popup");
}

void Popups::answer(int number) {
    question.hide();
    Asked done = std::move(asked.front());
    asked.pop_front();
    if (done.owner && done.then) done.then(number);
}

void Popups::choose(Widget& from, const std::vector<std::string>& texts, int chosen, std::function<void(int)> then) {
    OptionsModel& model = options.model;
    model.options.clear();
    for (const std::string& text : texts) model.options.push_back({text, int(model.options.size()), int(model.options.size()) == chosen});
    float rowHeight = interface.kit().touch ? 44 : 34;
    model.size = {from.box.size().x, std::min(rowHeight * float(texts.size()) + 10, interface.size().y * 0.6f)};
    model.at = placeBeside(from.box, model.size);
    dropDown = from;
    thenChoose = std::move(then);
    options.show(interface);
}

void Popups::closeOptions() {
    options.hide();
    interface.hands().focusOn(dropDown.get());
}

void Popups::showTip(const std::string& text, const Box& beside) {
    tip.model = {{}, text};
    tip.show(interface);
    interface.layOut();  // now its height is known
    tip.model.at = placeBeside(beside, tip.root->find("Box")->box.size());
}

/// Under the box, or over it where there is no room.
Vector2 Popups::placeBeside(const Box& box, Vector2 size) const {
    Vector4 safe = interface.safeArea();
    Vector2 low = Vector2(safe.x, safe.y) + 8.f, high = interface.size() - Vector2(safe.z, safe.w) - 8.f - size;
    float under = box.max.y + 4;
    Vector2 at(box.min.x, under <= high.y ? under : box.min.y - size.y - 4);
    return glm::clamp(at, low, glm::max(low, high)) - Vector2(safe.x, safe.y);
}

}  // namespace ui
