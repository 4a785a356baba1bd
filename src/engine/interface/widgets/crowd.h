#pragma once

#include "engine/interface/widgets/widget.h"

namespace ui {

/// "crowd": a list that grows upwards and ends below widgets of any open screens, however long it is. While there is
/// room its rows have their usual width; then they become so narrow that all find a place, and the model hears of it.
class Crowd : public Widget {
public:
    Crowd() { grid = 1; }
    void fields(Fields& f) override;
    void step(float seconds) override;

    /// The names of the widgets above it.
    std::vector<std::string> crowd;
    /// How wide a row is while there is room, in units.
    float usual = 0;
    /// How narrow a row may become in a crowd, in units.
    float least = 0;
    bool isCrowded = false;
};

}  // namespace ui
