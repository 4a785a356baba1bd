/*
 * Draws the interface's rectangles with one indexed call, from pages of letters and pictures that
 * are filled as sprites appear. The indices are the same for every list, so they are uploaded
 * once; the corners are sent again only when the painter's version changes. Both draw and
 * bindLetters bring the pages up to date first, so either may come first.
 */
#include "engine/drawing/painters/canvas.h"

#include <algorithm>

namespace gfx {

// Four corners each make 65536, so the highest index is 65535, the last that fits.
static constexpr size_t mostRectangles = 16384;  // whose corners still have a number of 16 bits

Canvas::Canvas() {
    using Vertex = ui::Painter::Vertex;
    std::vector<uint16_t> corners;
    // Two triangles share the corners 1 and 2: rectangle 1 gets the indices 4, 5, 6, 6, 5, 7.
    for (size_t i = 0; i < mostRectangles; ++i)
        for (size_t corner : {0, 1, 2, 2, 1, 3}) corners.push_back(uint16_t(i * 4 + corner));
    // The array must be bound first, since it remembers the index buffer and the attributes that
    // are set from here on.
    glBindVertexArray(array);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(corners.size() * 2), corners.data(), GL_STATIC_DRAW);
    glBindBuffer(GL_ARRAY_BUFFER, vertices);
    auto point = [](GLuint attribute, int count, GLenum type, size_t place) {
        glEnableVertexAttribArray(attribute);
        // Bytes are normalised, so 255 reaches the shader as 1; floats pass unchanged.
        glVertexAttribPointer(attribute, count, type, type != GL_FLOAT, sizeof(Vertex), reinterpret_cast<void*>(place));
    };
    point(0, 2, GL_FLOAT, offsetof(Vertex, at));
    point(1, 2, GL_FLOAT, offsetof(Vertex, texel));
    point(2, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, colour));
    point(3, 2, GL_FLOAT, offsetof(Vertex, kind));
}

/// A page takes no memory before there is something on it.
void Canvas::updatePages(ui::Atlas& atlas) {
    // The flag is true for the first call alone, and exchange clears it at once.
    atlas.copyNew(std::exchange(isNew, false), [&](const ui::Sprite& sprite, const uint8_t* pixels) {
        const bool isColoured = sprite.page == ui::Sprite::Pictures;
        Texture& page = pages[sprite.page];
        if (!page)
            page = Texture({.format = GLenum(isColoured ? GL_RGBA8 : GL_R8), .size = glm::ivec2(ui::Atlas::pageSize)});
        page.bind(Unit::Source);
        // Rows of one-byte texels need not be a multiple of four bytes long, which GL assumes by
        // default; wider steps would skew the letters.
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        glTexSubImage2D(GL_TEXTURE_2D, 0, sprite.x, sprite.y, sprite.width, sprite.height,
                        isColoured ? GL_RGBA : GL_RED, GL_UNSIGNED_BYTE, pixels);
    });
    // Uploading binds pages to the Source unit, so both are bound again here, after the last
    // upload.
    pages[ui::Sprite::Masks].bind(Unit::Source);
    pages[ui::Sprite::Pictures].bind(Unit::Second);
}

void Canvas::bindLetters(ui::Atlas& atlas) {
    updatePages(atlas);
    pages[0].bind(Unit::Letters);
}

void Canvas::draw(const ui::Painter& painter, ui::Atlas& atlas, glm::ivec2 size) {
    updatePages(atlas);
    // Rectangles beyond the limit are left out, as there are no indices for them.
    size_t corners = std::min(painter.vertices.size(), mostRectangles * 4);
    glBindVertexArray(array);
    if (version != painter.version) {
        glBindBuffer(GL_ARRAY_BUFFER, vertices);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(corners * sizeof(ui::Painter::Vertex)), painter.vertices.data(),
                     GL_STREAM_DRAW);
        version = painter.version;
    }
    glEnable(GL_BLEND);
    // Colours are taken as already multiplied by their opacity.
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    program.use();
    program.set("uScreen", Vector2(size));
    program.set("uPageSize", float(ui::Atlas::pageSize));
    // Six indices for four corners: ten rectangles have 40 corners and need 60 indices.
    glDrawElements(GL_TRIANGLES, GLsizei(corners / 4 * 6), GL_UNSIGNED_SHORT, nullptr);
    ++drawCalls;
    glDisable(GL_BLEND);
}

}  // namespace gfx
