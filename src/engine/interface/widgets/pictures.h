#pragma once

#include "engine/interface/widgets/widget.h"

namespace ui {

/// "panel": a surface in one of the theme's panel styles. Marks of the world stay away from it; without a style it has
/// no picture, and only does that.
class Panel : public Widget {
public:
    void fields(Fields& f) override;
    void changed() override;
    void draw(Painter& painter, State state) override;

    std::string panel;
    /// The colour of its edge, when that is not the style's.
    std::string edge;
    /// A message that lies over the game: marks of the world make way for it, and what other mouse buttons than the
    /// left one do goes through it. When it is not solid, all touches do.
    bool hidesMarks = false;

private:
    const PanelStyle* style = nullptr;
    Vector4 edgeColour;
};

/// "icon": a sign in one colour.
class Icon : public Widget {
public:
    void fields(Fields& f) override;
    void changed() override;
    void draw(Painter& painter, State state) override;

    std::string icon, colour = "text";
    float angle = 0;
    /// A ramp of the theme gives the colour by the value.
    std::string ramp;
    float value = 0;

private:
    Tint tint;
    Atlas::Id sprite = 0;
    int drawnSize = 0;
};

/// "picture": a portrait or photo in its own colours, cut to its size.
class Picture : public Widget {
public:
    void fields(Fields& f) override;
    void changed() override;
    void draw(Painter& painter, State state) override;

    std::string picture;
    /// What will stand here next: it is painted while this one is looked at.
    std::string next;
    /// 0 is black: somebody who only listens.
    float light = 1;

private:
    std::string shown;
    Atlas::Id sprite = 0;
    glm::ivec2 drawnSize;
};

/// "bar": filled from the left, or from below. With "cells" it is a row of pips, and its value says how many are full.
class Bar : public Widget {
public:
    void fields(Fields& f) override;
    void changed() override;
    void step(float seconds) override;
    void renew() override;
    bool settle() override;
    void draw(Painter& painter, State state) override;
    /// The value that is seen now.
    float level() const;

    float value = 0;
    /// Seconds that it takes to a new value, and from nothing when it appears.
    float count = 0;
    int cells = 0;
    /// Units between cells.
    float space = 2;
    bool upright = false;
    /// Where a line stands across it, 0 to 1.
    float notch = -1;
    /// What was just lost stays white for a moment.
    bool ghost = false;
    std::string colour = "ice";
    /// A ramp of the theme gives the colour by the value.
    std::string ramp;
    std::string back = "black/50";

private:
    void drawCells(Painter& painter, const Box& box, const Gradient& lit) const;

    Vector4 fullColour, backColour;
    float lost = -1;
    float before = 0, goal = 0, since = 0;
};

/// "line": from one point of its parent to another.
class Line : public Widget {
public:
    void fields(Fields& f) override;
    void changed() override;
    void draw(Painter& painter, State state) override;

    Vector4 line;
    float width = 1, dash = 0;
    std::string colour = "line";

private:
    Vector4 tint;
};

}  // namespace ui
