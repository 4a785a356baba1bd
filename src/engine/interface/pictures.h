#pragma once

#include "engine/interface/widget.h"

namespace ui {
/// "panel": a nine-slice in one of the theme's panel styles.
class Panel : public Widget {
public:
    void fields(Fields&) override;
    void changed() override;
    void draw(Painter&, State) override;

    std::string style, edge;

private:
    const PanelStyle* look = nullptr;
    Vector4 edgeColour{0};
};

/// "icon": a sign in one colour.
class Icon : public Widget {
public:
    void fields(Fields&) override;
    void changed() override;
    void draw(Painter&, State) override;

    std::string icon, colour = "text";
    float angle = 0;

private:
    Tint tint;
    Atlas::Id sprite = 0;
    int drawnSize = 0;
};

/// "picture": a portrait or photo in its own colours, cut to its size.
class Picture : public Widget {
public:
    void fields(Fields&) override;
    void changed() override;
    void draw(Painter&, State) override;

    std::string picture;
    /// 0 is black: somebody who only listens.
    float light = 1;

private:
    Atlas::Id sprite = 0;
    Pixels drawnSize{0};
};

/// "bar": filled from the left, or from below. With "cells" it is a row of pips, and its value says how many are full.
class Bar : public Widget {
public:
    void fields(Fields&) override;
    void changed() override;
    void step(float) override;
    void renew() override { Widget::renew(), lost = -1; }
    void draw(Painter&, State) override;

    float value = 0, mark = -1, space = 2;
    int cells = 0;
    /// What was just lost stays white for a moment.
    bool ghost = false, upright = false;
    std::string colour = "ice", back = "black/50", ramp;

private:
    Vector4 fullColour{1}, backColour{0};
    float lost = -1;
};

/// "line": from one point of its parent to another.
class Line : public Widget {
public:
    void fields(Fields&) override;
    void changed() override { Widget::changed(), tint = kit->theme.colour(colour); }
    void draw(Painter&, State) override;

    Vector4 line{0};
    float width = 1, dash = 0;
    std::string colour = "line";

private:
    Vector4 tint{1};
};
}  // namespace ui
