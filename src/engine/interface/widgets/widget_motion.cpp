/*
 * Runs the motions of widgets and draws the tree with them. appear and start add runs, stepAll
 * moves their clocks on and drops the finished ones, and displacement joins what is left into one
 * shift for drawAll. A run that shows belongs to coming or going, and there is at most one, since
 * appear removes the old one first. Runs point into the theme, so its motions must stay where they
 * are while they play.
 */
#include <algorithm>
#include <cmath>

#include "engine/interface/kit.h"
#include "engine/interface/widgets/widget.h"
#include "engine/scene/transform.h"

namespace ui {

void Widget::appear(bool here) {
    isThere = here;
    if (here) lastSelection.clear();  // a list opens at what is selected
    auto old = std::ranges::find_if(runs, &Run::shows);
    // Turning round 0.1 s into a motion of 0.3 s starts the new run at 0.2, which shows the same
    // picture from the other side. This must be worked out before the old run is erased; -1 means
    // there was none.
    float turned =
        old == runs.end() ? -1 : old->motion->seconds - std::max(0.f, old->time);  // it turns round where it is
    if (old != runs.end()) runs.erase(old);
    else if (here)
        for (auto& child : children) {
            child->renew();
            child->isThere = false;
        }  // they appear, too
    invalidate();
    if (motion.empty()) return;
    const Motion& m = kit->theme.motion(motion);
    size_t index = 0;
    if (m.stagger > 0 && parent)
        while (index < parent->children.size() && parent->children[index].get() != this) ++index;
    // A negative time is a wait: with a stagger of 0.05 the third child starts at -0.1. Leaving
    // has no wait.
    runs.push_back({&m, turned >= 0 ? turned : here ? -m.stagger * float(index) : 0, !here, true});
}

bool Widget::leaving() const {
    return std::ranges::any_of(runs, [](const Run& run) { return run.shows && run.isBackwards; });
}

const Motion& Widget::start(const std::string& name) {
    const Motion* m = &kit->theme.motion(name);
    // Starting a motion again replaces its run instead of adding a second, but leaves one that
    // shows alone.
    std::erase_if(runs, [&](const Run& run) { return run.motion == m && !run.shows; });
    runs.push_back({m, 0, false, false});
    return *m;
}

bool Widget::settle() {
    bool moved = std::erase_if(runs, [](const Run& run) { return !run.motion->repeat; });
    // The |= does not short-circuit, so every child settles even after something has moved.
    for (auto& child : children) moved |= child->settle();
    if (moved) invalidate();
    return moved;
}

void Widget::stepAll(float real, float game) {
    if (!visible()) return;
    if (!runs.empty()) {
        kit->isChanged = true;
        // This and grows are taken before finished runs are erased, so that the last step still
        // leads to a new layout.
        bool wasLeaving = leaving();
        const bool grows = std::ranges::any_of(runs, [](const Run& run) { return run.motion->height != 1; });
        // The wrap comes before the step, so timeBefore stays behind time. A loop of 2 s goes from
        // 1.98 to 2.03 and wraps a step later; drawing in between thus never runs backwards.
        for (Run& run : runs) {
            // A float that grew for days would no longer notice a frame.
            run.timeBefore = run.time = run.motion->repeat ? std::fmod(run.time, run.motion->seconds) : run.time;
            run.time += run.motion->timeline == Timeline::Game ? game : real;
        }
        std::erase_if(runs, [](const Run& run) { return !run.motion->repeat && run.time >= run.motion->seconds; });
        if (grows || (wasLeaving && !leaving())) invalidate();
    }
    bool repeats = std::ranges::any_of(runs, [](const Run& run) { return run.motion->repeat; });
    if (!idle.empty() && isThere && !repeats) start(idle);
    // Taking the idle motion away ends the repeating runs, also those begun through start.
    if (idle.empty() && repeats) std::erase_if(runs, [](const Run& run) { return run.motion->repeat; });
    step(real);
    for (auto& child : children) child->stepAll(real, game);
}

/// Pictures lie between two frames.
Displacement Widget::displacement() const {
    Displacement now{.alpha = alpha};
    for (const Run& run : runs) {
        const float time = DrawTime::drawing ? std::lerp(run.timeBefore, run.time, DrawTime::sinceFrame) : run.time;
        // The lower limit holds a waiting run at its first picture, and a backwards one that has
        // run past its end at 0.
        now = now.after(run.motion->at(std::max(0.f, run.isBackwards ? run.motion->seconds - time : time)));
    }
    return now;
}

void Widget::drawAll(Painter& painter, State inherited) {
    if (!visible() || alpha <= 0) return;
    State state = inherited;
    // What cannot be tapped or selected draws in its parent's state, so a label follows its
    // button.
    if (!enabled) state = Disabled;
    else if (selected || isChosen || tappable())
        state = isPressed ? Pressed : selected || isChosen ? Selected : isHovered ? Hover : inherited;
    auto drawEverything = [&] {
        draw(painter, state);
        // While a motion changes the height, the children are cut off at the box.
        if (clip || displacement().height != 1) painter.clipped(box, [&] { drawChildren(painter, state); });
        else drawChildren(painter, state);
    };
    if (!runs.empty()) kit->isChanged = true;  // the next picture is another one
    if (runs.empty() && alpha == 1) drawEverything();
    else painter.displaced(displacement(), box, drawEverything);
}

void Widget::drawChildren(Painter& painter, State state) {
    for (auto& child : children) child->drawAll(painter, state);
}

}  // namespace ui
