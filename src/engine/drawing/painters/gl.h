#pragma once

#include <epoxy/gl.h>

#include <map>
#include <span>
#include <string>
#include <utility>

#include "engine/math/vector.h"

/// The inside of the drawing folder: a thin layer on what OpenGL 3.3 and OpenGL ES 3.0 have in common.
namespace gfx {

/// Owns one object of OpenGL. One whose context is lost does no harm.
template <void (*release)(GLuint)> class Owned {
public:
    Owned() = default;
    explicit Owned(GLuint id) : id(id) {}
    Owned(Owned&& other) : id(std::exchange(other.id, 0)) {}
    Owned& operator=(Owned&& other) {
        std::swap(id, other.id);
        return *this;
    }
    ~Owned() {
        if (id) release(id);
    }
    operator GLuint() const { return id; }

private:
    GLuint id = 0;
};

inline void releaseBuffer(GLuint id) { glDeleteBuffers(1, &id); }
inline void releaseTexture(GLuint id) { glDeleteTextures(1, &id); }
inline void releaseVertexArray(GLuint id) { glDeleteVertexArrays(1, &id); }
inline void releaseFramebuffer(GLuint id) { glDeleteFramebuffers(1, &id); }
inline void releaseRenderbuffer(GLuint id) { glDeleteRenderbuffers(1, &id); }
inline void releaseProgram(GLuint id) { glDeleteProgram(id); }

using Buffer = Owned<releaseBuffer>;
using Framebuffer = Owned<releaseFramebuffer>;
using VertexArray = Owned<releaseVertexArray>;
Buffer makeBuffer();
VertexArray makeVertexArray();

/// Where textures are bound while a frame is drawn: each has one place for all shaders, under the name "u" and this.
enum class Unit { Source, Second, Depth, Sky, BlurredSky, Sight, Shadow, Materials, Sprites, Letters };
inline constexpr const char* unitNames[] = {"uSource", "uSecond", "uDepth",     "uSky",     "uBlurredSky",
                                            "uSight",  "uShadow", "uMaterials", "uSprites", "uLetters"};

struct TextureLayout {
    GLenum target = GL_TEXTURE_2D, format = GL_RGBA8;
    glm::ivec2 size{1, 1};
    int layers = 1;
    const void* pixels = nullptr;
    bool mipmaps = false, repeats = false, smooth = true;
};
struct Texture : Owned<releaseTexture> {
    Texture() = default;
    explicit Texture(const TextureLayout& layout);
    void bind(Unit unit) const;

    GLenum target = GL_TEXTURE_2D;
    glm::ivec2 size{};
};

/// A texture to draw into, with or without depth. With several samples for each pixel it has no texture, and is copied
/// into another target.
struct Target {
    enum DepthKind { NoDepth, HiddenDepth, DepthTexture };
    Target() = default;
    /// A format of 0: only depth.
    Target(glm::ivec2 size, GLenum format, DepthKind depth = NoDepth, int samples = 0);
    void bind() const;
    /// Copies colour or depth into another target of the same size.
    void copyTo(const Target& other, GLbitfield what) const;

    glm::ivec2 size{};
    Texture colour, depth;
    Framebuffer framebuffer;

private:
    Owned<releaseRenderbuffer> colourBuffer, depthBuffer;
};

/// Lets everything be drawn into one side of a texture, for as long as the result lives.
Framebuffer drawInto(const Texture& texture, GLenum side = GL_TEXTURE_2D);

/// The text of a file in resources/Shaders.
std::string shaderText(const std::string& file);

/// A shader program that is written in one file, with a part for VERTEX and one for FRAGMENT.
class Program {
public:
    /// `extra` is put before the file's own text.
    explicit Program(const std::string& file, const std::string& extra = "");
    void use() const { glUseProgram(id); }

    // Values that the shader does not have are left out.
    void set(const char* name, int value) const { glUniform1i(at(name), value); }
    void set(const char* name, float value) const { glUniform1f(at(name), value); }
    void set(const char* name, Vector2 value) const { glUniform2f(at(name), value.x, value.y); }
    void set(const char* name, Vector3 value) const { glUniform3f(at(name), value.x, value.y, value.z); }
    void set(const char* name, Vector4 value) const { glUniform4f(at(name), value.x, value.y, value.z, value.w); }
    void set(const char* name, const Matrix4& value) const { glUniformMatrix4fv(at(name), 1, GL_FALSE, &value[0].x); }
    void set(const char* name, std::span<const Vector4> value) const {
        glUniform4fv(at(name), GLsizei(value.size()), &value[0].x);
    }
    void set(const char* name, std::span<const float> value) const {
        glUniform1fv(at(name), GLsizei(value.size()), value.data());
    }

private:
    GLint at(const char* name) const;

    Owned<releaseProgram> id;
    std::map<std::string, GLint, std::less<>> places;
};

/// How much a frame asks of the graphics, for the benchmark.
inline int drawCalls = 0;
/// Three corners without any data that cover the picture.
void drawEverywhere();

}  // namespace gfx
