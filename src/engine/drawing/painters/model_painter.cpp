/*
 * Draws all models of a frame, with one instanced call for each node that is seen. prepare() has
 * to run first: it uploads the shape of each new model once, puts the instances into the stream
 * and notes a batch for each node. draw() and drawShadows() then go through the same batches with
 * different programs, so the instances are uploaded once for however many passes there are.
 */
#include "engine/drawing/painters/model_painter.h"

#include <algorithm>

#include <glm/common.hpp>
#include <glm/exponential.hpp>

namespace gfx {

/// What may change the look of a material besides the model's own: as in model.glsl.
static int kindOf(const std::string& material) {
    // The place in this list is the number the shader gets, so the order must match model.glsl.
    // Other names count as 0, a plain material.
    constexpr const char* kinds[] = {
        "", "accent", "emissive_window", "emissive_engine", "emissive_lamp", "emissive_glow", "rock"};
    auto found = std::ranges::find(kinds, material);
    return found == std::end(kinds) ? 0 : int(found - kinds);
}

ModelPainter::Shape::Shape(const Model& model)
    : vertices(makeBuffer()), indices(makeBuffer()), array(makeVertexArray()) {
    struct Vertex {
        Vector3 position;
        int16_t normal[4];
        uint8_t shade[4];
    };
    std::vector<uint8_t> kinds;
    for (const Model::Material& material : model.materials) kinds.push_back(uint8_t(kindOf(material.name)));
    std::vector<Vertex> packed;
    packed.reserve(model.vertices.size());
    for (const Model::Vertex& v : model.vertices) {
        // The root spends more of a byte's steps on dark shades: 0.25 is stored as 128 instead of
        // 64.
        glm::ivec3 normal(normalized(v.normal) * 32767.f),
            shade(glm::sqrt(glm::clamp(v.shade, 0.f, 1.f)) * 255.f + 0.5f);
        // The last byte holds the kind in its upper four bits and the material in its lower four:
        // material 3 of kind 1 gives 19. That only works while a model has no more than 16
        // materials.
        packed.push_back({v.position,
                          {int16_t(normal.x), int16_t(normal.y), int16_t(normal.z), 0},
                          {uint8_t(shade.x), uint8_t(shade.y), uint8_t(shade.z),
                           uint8_t(kinds[size_t(v.material)] * MaterialTable::mostMaterials + v.material)}});
    }
    glBindVertexArray(array);
    glBindBuffer(GL_ARRAY_BUFFER, vertices);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(packed.size() * sizeof(Vertex)), packed.data(), GL_STATIC_DRAW);
    // The vertex array remembers its index buffer, so it has to be bound before this; drawing then
    // only needs the array.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(model.indices.size() * sizeof(uint32_t)), model.indices.data(),
                 GL_STATIC_DRAW);
    auto point = [](GLuint attribute, int count, GLenum type, size_t place) {
        // Whole numbers are scaled on the way to the shader, shorts to -1 to 1 and bytes to 0 to
        // 1, so the byte 19 arrives as 19/255.
        glVertexAttribPointer(attribute, count, type, type != GL_FLOAT, sizeof(Vertex), reinterpret_cast<void*>(place));
    };
    point(0, 3, GL_FLOAT, offsetof(Vertex, position));
    point(1, 4, GL_SHORT, offsetof(Vertex, normal));
    point(2, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, shade));
    for (GLuint attribute = 0; attribute <= 11; ++attribute) {
        glEnableVertexAttribArray(attribute);
        // Attributes 3 to 11 move on once for each instance. drawBatches() points them into the
        // stream before each call.
        if (attribute >= 3) glVertexAttribDivisor(attribute, 1);
    }
}

void ModelPainter::prepare(const Frame& frame, Stream& stream) {
    batches.clear();
    shapes.resize(frame.crowds.size());
    for (size_t i = 0; i < frame.crowds.size(); ++i) {
        const auto& [model, nodes] = frame.crowds[i];
        // Shapes stand at the numbers of their models, like crowds. A model that is only expected
        // has a crowd without instances, so its shape is uploaded here before it is seen.
        if (model && !shapes[i]) shapes[i] = std::make_unique<Shape>(*model);
        for (size_t node = 0; node < nodes.size(); ++node) {
            const auto& instances = nodes[node];
            if (instances.empty()) continue;
            const Model::Node& part = model->nodes[node];
            batches.push_back({shapes[i].get(), part.first, part.count, instances.size(), stream.put(instances)});
        }
    }
    // Rows are only ever added to the table and not changed later, so an equal size means equal
    // contents.
    if (materialCount == frame.materials.values.size()) return;
    materialCount = frame.materials.values.size();
    int width = MaterialTable::mostMaterials * 2;
    // Each row of the table is a row of 32 texels: 96 values make a height of 3. Smoothing would
    // mix neighbouring materials.
    materials = Texture({.format = GL_RGBA32F,
                         .size = {width, int(materialCount) / width},
                         .pixels = frame.materials.values.data(),
                         .smooth = false});
}

void ModelPainter::drawBatches(const Stream& stream) {
    using Instance = Frame::Instance;
    for (const Batch& batch : batches) {
        glBindVertexArray(batch.shape->array);
        // OpenGL 3.3 cannot start at a given instance, so the attributes are pointed at each
        // batch's own place instead.
        for (GLuint row = 0; row < 3; ++row)
            stream.point(3 + row, 4, batch.place + row * sizeof(Vector4), sizeof(Instance));
        // Five groups of four bytes: colour, accent, glow, highlight, and then engines, windows,
        // lamps and outline together. The order of the fields in Finish must stay as it is.
        for (GLuint i = 0; i < 5; ++i)
            stream.point(6 + i, 4, batch.place + offsetof(Instance, finish) + i * 4, sizeof(Instance),
                         GL_UNSIGNED_BYTE);
        stream.point(11, 1, batch.place + offsetof(Instance, finish) + offsetof(Finish, materials), sizeof(Instance));
        // The start is given in bytes, so index 300 becomes 1200.
        glDrawElementsInstanced(GL_TRIANGLES, GLsizei(batch.indexCount), GL_UNSIGNED_INT,
                                reinterpret_cast<void*>(batch.firstIndex * sizeof(uint32_t)), GLsizei(batch.instances));
        ++drawCalls;
    }
}

void ModelPainter::draw(const Stream& stream, bool isFine) {
    (isFine ? fine : plain).use();
    if (materialCount) materials.bind(Unit::Materials);
    drawBatches(stream);
}

void ModelPainter::drawShadows(const Stream& stream, int cascade) {
    shadows.use();
    // This has to follow use(), as values go to the program in use.
    shadows.set("uCascade", cascade);
    drawBatches(stream);
}

}  // namespace gfx
