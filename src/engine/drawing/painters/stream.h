#pragma once

#include <array>
#include <cstddef>
#include <span>
#include <vector>

#include "engine/drawing/painters/gl.h"

namespace gfx {

/// Carries to the graphics what is different in every picture: first all of it is put in, then it goes over at once.
/// The buffer behind it has three parts, because the graphics may still read those of the last two pictures.
class Stream {
public:
    ~Stream();
    void clear() { bytes.clear(); }
    /// Puts values in, and gives their place for `point`.
    template <class T> size_t put(const std::vector<T>& values) {
        size_t place = bytes.size();
        auto data = std::as_bytes(std::span(values));
        bytes.insert(bytes.end(), data.begin(), data.end());
        return place;
    }
    void send();
    /// Lets attributes of the bound vertex array read floats, or bytes as 0 to 1, from there.
    void point(GLuint attribute, int count, size_t place, size_t stride, GLenum type = GL_FLOAT) const;
    /// To be called after the last draw call that reads from it.
    void finish();

private:
    std::vector<std::byte> bytes;
    Buffer buffer;
    size_t partSize = 0, part = 0;
    std::array<GLsync, 3> readers{};
};

}  // namespace gfx
