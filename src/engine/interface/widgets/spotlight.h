#pragma once

#include "engine/interface/widgets/widget.h"

namespace ui {

/// "spotlight": leads the player's eyes to another widget, which may stand on any open screen. Everything else becomes
/// dark, and its part "Arrow" shows there. Touches go where they always go.
class Spotlight : public Widget {
public:
    void fields(Fields& f) override;
    void changed() override;
    void step(float seconds) override;
    void drawAll(Painter& painter, State inherited) override;

    /// The name of the widget, or of a row in a list: "Offers#2", "Offers=missile/Buy". It is brought into sight; while
    /// it cannot be seen, there is no light.
    std::string spotlight;
    std::string colour = "ink/70";
    /// Units between the widget and the dark.
    float margin = 6;

private:
    void placeArrow(const Box& lit);

    Handle<Widget> lit;
    Vector4 dark;
};

}  // namespace ui
