#pragma once

#include "engine/cameras/view.h"
#include "engine/interface/look/painter.h"
#include "engine/interface/templates/blueprint.h"

namespace ui {

class Interface;

/// What every widget works with: the look and the templates as they were last read, and the tools of the interface.
struct Kit {
    Interface& interface;
    Texts& texts;
    Images& images;
    Fonts& fonts;
    bool touch;
    Theme theme{touch};
    ScreenTemplates templates{touch};
    /// Something looks different now: paint again.
    bool isChanged = true;
    /// What the camera sees in the picture that is being painted, for marks of the world.
    View view{};
    /// The places in that picture where marks find no room: under panels, and on other marks.
    std::vector<Box> panels{}, marks{};

    TextBlock layOut(const TextStyle& style, std::string_view text, const TextRoom& room = {}) const {
        return ui::layOut(fonts, theme, style, text, room);
    }
};

}  // namespace ui
