/*
 * Fits a growing list between the widgets above it and its own lower edge. Each step() counts the
 * visible rows and sets the columns in `grid`; layout and model are troubled only when something
 * differs.
 */
#include "engine/interface/widgets/crowd.h"

#include <algorithm>

#include "engine/interface/interface.h"
#include "engine/interface/kit.h"

namespace ui {

static const RegisterWidget<Crowd> registered("crowd");

void Crowd::fields(Fields& f) {
    Widget::fields(f);
    f("crowd", crowd);
    f("usual", usual);
    f("least", least);
    f("isCrowded", isCrowded);
}

void Crowd::step(float) {
    constexpr float air = 8;
    float ceiling = kit->interface.size().y / 3;  // a longer list hides what lies behind it
    for (const std::string& name : crowd)
        if (const Widget* above = kit->interface.find(name)) ceiling = std::max(ceiling, above->box.max.y + air);
    // The last cell needs no gap behind it: 320 units hold three cells of 100 with gaps of 10, as
    // 330 / 110.
    auto most = [this](int axis, float room, float each) {
        return std::max(1, int((room + gap[axis]) / (each + gap[axis])));
    };
    const int count = int(std::ranges::count_if(children, [](auto& row) { return row->visible(); })),
              high = most(1, box.max.y - ceiling, cell.y), wide = most(0, box.size().x, usual);
    const bool isFull = count > high * wide;
    // 13 rows at 4 high need 4 columns, even if that makes them narrower than `least`.
    const int columns = isFull ? std::max(most(0, box.size().x, least), (count + high - 1) / high) : wide;
    if (std::exchange(grid, columns) != columns) invalidate();
    if (std::exchange(isCrowded, isFull) != isFull) tell(&isCrowded);
}

}  // namespace ui
