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

    /// The names of those above it.
    std::vector<std::string> crowd;
    /// Of a row, and the least that it has in a crowd.
    float usual = 0, least = 0;
    bool isCrowded = false;
};

}  // namespace ui
