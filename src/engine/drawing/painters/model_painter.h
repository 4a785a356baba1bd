#pragma once

#include <memory>
#include <vector>

#include "engine/drawing/painters/frame.h"
#include "engine/drawing/painters/gl.h"
#include "engine/drawing/painters/stream.h"

namespace gfx {

/// Draws the models of a frame: one call for each part of a model, however many there are of it.
class ModelPainter {
public:
    /// Puts the frame's models into the stream.
    void prepare(const Frame& frame, Stream& stream);
    void draw(const Stream& stream, bool isFine);
    /// Draws only their depth, as the sun sees them.
    void drawShadows(const Stream& stream, int cascade);

private:
    /// The triangles of a model, in the memory of the graphics.
    struct Shape {
        explicit Shape(const Model& model);
        Buffer vertices, indices;
        VertexArray array;
    };
    struct Batch {
        const Shape* shape;
        size_t firstIndex, indexCount, instances, place;
    };
    void drawBatches(const Stream& stream);

    std::vector<std::unique_ptr<Shape>> shapes;  // by the number of the model
    std::vector<Batch> batches;
    Texture materials;
    size_t materialCount = 0;
    Program fine{"model", "#define FINE\n"}, plain{"model"}, shadows{"model", "#define SHADOW\n"};
};

}  // namespace gfx
