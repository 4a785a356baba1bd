/*
 * Writes each frame's bytes into the next of three parts of one vertex buffer, so that the CPU
 * does not write where the GPU still reads. `send` moves on to the next part and waits up to a
 * second for its fence, `point` gives offsets within that part, and `finish` sets the fence that
 * `send` meets three frames later.
 */
#include "engine/drawing/painters/stream.h"

#include <cstring>

namespace gfx {

Stream::~Stream() {
    for (GLsync reader : readers) glDeleteSync(reader);
}

void Stream::send() {
    part = (part + 1) % readers.size();
    if (bytes.size() > partSize) {
        // For 300,000 bytes a part becomes 600,000 and the buffer 1,800,000. Nothing reads a new
        // buffer yet, so this way needs no wait.
        partSize = std::max(bytes.size() * 2, size_t(1) << 18);
        buffer = makeBuffer();
        glBindBuffer(GL_ARRAY_BUFFER, buffer);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(partSize * readers.size()), nullptr, GL_STREAM_DRAW);
    } else if (readers[part]) {
        glClientWaitSync(readers[part], GL_SYNC_FLUSH_COMMANDS_BIT, 1'000'000'000);
    }
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    if (bytes.empty()) return;
    void* memory = glMapBufferRange(GL_ARRAY_BUFFER, GLintptr(part * partSize), GLsizeiptr(bytes.size()),
                                    GL_MAP_WRITE_BIT | GL_MAP_UNSYNCHRONIZED_BIT | GL_MAP_INVALIDATE_RANGE_BIT);
    std::memcpy(memory, bytes.data(), bytes.size());
    glUnmapBuffer(GL_ARRAY_BUFFER);
}

void Stream::point(GLuint attribute, int count, size_t place, size_t stride, GLenum type) const {
    glVertexAttribPointer(attribute, count, type, type != GL_FLOAT, GLsizei(stride),
                          reinterpret_cast<void*>(part * partSize + place));
}

void Stream::finish() {
    glDeleteSync(readers[part]);
    readers[part] = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
}

}  // namespace gfx
