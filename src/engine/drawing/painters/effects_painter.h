#pragma once

#include "engine/drawing/painters/frame.h"
#include "engine/drawing/painters/gl.h"
#include "engine/drawing/painters/stream.h"

namespace gfx {

/// Draws letters, rings, ribbons and particles over the finished scene. They read its depth instead of being tested
/// against it, so that smoke has no edge where it meets a hull.
class EffectsPainter {
public:
    EffectsPainter();
    void prepare(const Frame& frame, Stream& stream);
    void draw(const Stream& stream);

private:
    struct RibbonVertex {
        Vector3 position;
        float side;
        Vector3 along;
        float width;
        Vector4 colour;
        float u, layer;
    };
    void sortSprites(const Frame& frame);
    void joinRibbons(const Frame& frame);

    std::vector<fx::Sprite> sprites;  // the farthest first
    std::vector<RibbonVertex> ribbons;
    size_t ringCount = 0, letterCount = 0;
    size_t spritePlace = 0, ribbonPlace = 0, ringPlace = 0, letterPlace = 0;

    Program spriteProgram{"effects"}, ribbonProgram{"effects", "#define RIBBONS\n"}, ringProgram{"rings"},
        letterProgram{"letters"};
    VertexArray spriteArray, ribbonArray, ringArray, letterArray;
    Texture pictures;
};

}  // namespace gfx
