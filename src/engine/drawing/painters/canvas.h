#pragma once

#include "engine/drawing/painters/gl.h"
#include "engine/interface/look/painter.h"

namespace gfx {

/// Draws the interface's list of rectangles over the finished picture: one buffer, two textures, one call.
class Canvas {
public:
    Canvas();
    void draw(const ui::Painter& painter, ui::Atlas& atlas, glm::ivec2 size);
    /// Binds the interface's letters for those that stand in the scene.
    void bindLetters(ui::Atlas& atlas);

private:
    void updatePages(ui::Atlas& atlas);

    Program program{"canvas"};
    VertexArray array = makeVertexArray();
    Buffer vertices = makeBuffer(), indices = makeBuffer();
    Texture pages[2];
    bool isNew = true;
    unsigned version = 0;  // of the rectangles in the buffer
};

}  // namespace gfx
