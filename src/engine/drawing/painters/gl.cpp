/*
 * Wraps the objects of OpenGL so that each is made, set up and checked in one constructor and
 * released by its owner. Textures are bound to the fixed units of Unit, and each Program points
 * its samplers at those same units when it is linked, so drawing code only has to bind. Targets
 * and drawInto() choose where drawing goes. All of it works on the state of the current context:
 * constructors leave their object bound, and values can only be set on a program after use().
 */
#include "engine/drawing/painters/gl.h"

#include <stdexcept>

#include "engine/files/resources.h"

namespace gfx {

static GLuint made(void (*generate)(GLsizei, GLuint*)) {
    GLuint id;
    generate(1, &id);
    return id;
}
Buffer makeBuffer() { return Buffer(made(glGenBuffers)); }
VertexArray makeVertexArray() { return VertexArray(made(glGenVertexArrays)); }

Texture::Texture(const TextureLayout& layout) : Owned(made(glGenTextures)), target(layout.target), size(layout.size) {
    // These describe the pixels in memory and must suit the stored format even when there are no
    // pixels, or OpenGL refuses to make the texture.
    GLenum format = GL_RGBA, type = GL_UNSIGNED_BYTE;
    if (layout.format == GL_R8) format = GL_RED;
    if (layout.format == GL_RGBA16F) type = GL_HALF_FLOAT;
    if (layout.format == GL_RGBA32F) type = GL_FLOAT;
    if (layout.format == GL_DEPTH_COMPONENT24) {
        format = GL_DEPTH_COMPONENT;
        type = GL_UNSIGNED_INT;
    }
    // Making a texture replaces whatever was bound to unit 0, which is also Unit::Source.
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(target, *this);
    // Rows are packed tightly. By default each would start at a multiple of four bytes, so a row
    // of 5 bytes would be read as 8.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    if (target == GL_TEXTURE_2D_ARRAY)
        glTexImage3D(target, 0, GLint(layout.format), size.x, size.y, layout.layers, 0, format, type, layout.pixels);
    else
        for (int side = 0; side < (target == GL_TEXTURE_CUBE_MAP ? 6 : 1); ++side)
            glTexImage2D(target == GL_TEXTURE_CUBE_MAP ? GLenum(GL_TEXTURE_CUBE_MAP_POSITIVE_X + side) : target, 0,
                         GLint(layout.format), size.x, size.y, 0, format, type, layout.pixels);
    if (layout.mipmaps) glGenerateMipmap(target);
    GLint smooth = layout.smooth ? GL_LINEAR : GL_NEAREST, wrap = layout.repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    // OpenGL's own default filter expects mipmaps, and a texture without them would count as
    // incomplete, so this has to be set either way.
    glTexParameteri(target, GL_TEXTURE_MIN_FILTER, layout.mipmaps ? GL_LINEAR_MIPMAP_LINEAR : smooth);
    glTexParameteri(target, GL_TEXTURE_MAG_FILTER, smooth);
    glTexParameteri(target, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(target, GL_TEXTURE_WRAP_T, wrap);
}

void Texture::bind(Unit unit) const {
    glActiveTexture(GL_TEXTURE0 + GLenum(unit));
    glBindTexture(target, *this);
}

Target::Target(glm::ivec2 size, GLenum format, DepthKind depth, int samples)
    : size(size), framebuffer(made(glGenFramebuffers)) {
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    auto addBuffer = [&](Owned<releaseRenderbuffer>& buffer, GLenum format, GLenum attachment) {
        buffer = Owned<releaseRenderbuffer>(made(glGenRenderbuffers));
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        // With 0 samples this makes an ordinary buffer with one sample for each pixel.
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, size.x, size.y);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, buffer);
    };
    auto addTexture = [&](Texture& texture, GLenum format, GLenum attachment, bool smooth) {
        texture = Texture({.format = format, .size = size, .smooth = smooth});
        glFramebufferTexture2D(GL_FRAMEBUFFER, attachment, GL_TEXTURE_2D, texture, 0);
    };
    // Several samples need a renderbuffer, as the textures made here hold a single one. For the
    // same reason, multisampled colour goes with HiddenDepth and not with DepthTexture:
    // attachments whose sample counts differ make the framebuffer incomplete.
    if (format && samples) addBuffer(colourBuffer, format, GL_COLOR_ATTACHMENT0);
    else if (format) addTexture(colour, format, GL_COLOR_ATTACHMENT0, true);
    if (depth == HiddenDepth) addBuffer(depthBuffer, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT);
    else if (depth == DepthTexture) addTexture(this->depth, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT, false);
    // Without colour, drawing and reading must be switched off, or desktop OpenGL may call the
    // framebuffer incomplete. The plural glDrawBuffers is the one that OpenGL ES has too.
    if (!format) {
        GLenum none = GL_NONE;
        glDrawBuffers(1, &none);
        glReadBuffer(GL_NONE);
    }
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        throw std::runtime_error("the graphics cannot draw into a picture of this kind");
}

void Target::bind() const {
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glViewport(0, 0, size.x, size.y);
}

void Target::copyTo(const Target& other, GLbitfield what) const {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, other.framebuffer);
    // Both rectangles are the same, as resolving several samples demands, and depth can only be
    // copied with GL_NEAREST. Afterwards the other target stays bound for drawing, with the
    // viewport unchanged.
    glBlitFramebuffer(0, 0, size.x, size.y, 0, 0, size.x, size.y, what, GL_NEAREST);
}

// The caller has to keep the result while drawing: deleting a bound framebuffer puts the default
// one back in its place.
Framebuffer drawInto(const Texture& texture, GLenum side) {
    Framebuffer framebuffer(made(glGenFramebuffers));
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, side, texture, 0);
    glViewport(0, 0, texture.size.x, texture.size.y);
    return framebuffer;
}

std::string shaderText(const std::string& file) { return resources::require("Shaders/" + file + ".glsl"); }

static GLuint compile(GLenum type, const std::string& file, const std::string& extra) {
    // The version has to be the very first line of a shader, so it goes before everything else.
    std::string source = epoxy_is_desktop_gl() ? "#version 330 core\n" : "#version 300 es\n";
    source += type == GL_VERTEX_SHADER ? "#define VERTEX\n" : "#define FRAGMENT\n";
    // Lines are counted anew from here, so that errors name the lines of the file itself. A
    // directive needs a line of its own, so whatever comes before it has to end with a line break.
    source += shaderText("common") + extra + "#line 1\n" + shaderText(file);
    const char* text = source.c_str();
    GLuint shader = glCreateShader(type);
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint fine = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &fine);
    if (!fine) {
        char problem[2048];
        glGetShaderInfoLog(shader, sizeof problem, nullptr, problem);
        throw std::runtime_error("shader " + file + ": " + problem);
    }
    return shader;
}

Program::Program(const std::string& file, const std::string& extra) : id(glCreateProgram()) {
    for (GLenum type : {GL_VERTEX_SHADER, GL_FRAGMENT_SHADER}) {
        GLuint shader = compile(type, file, extra);
        glAttachShader(id, shader);
        glDeleteShader(shader);  // with the program
    }
    glLinkProgram(id);
    GLint fine = 0, count = 0;
    char text[2048];
    glGetProgramiv(id, GL_LINK_STATUS, &fine);
    if (!fine) {
        glGetProgramInfoLog(id, sizeof text, nullptr, text);
        throw std::runtime_error("shader " + file + ": " + text);
    }
    // Programs that have the block called Frame all read it from binding point 0; the others are
    // left alone.
    if (GLuint block = glGetUniformBlockIndex(id, "Frame"); block != GL_INVALID_INDEX)
        glUniformBlockBinding(id, block, 0);
    glGetProgramiv(id, GL_ACTIVE_UNIFORMS, &count);
    for (GLint i = 0; i < count; ++i) {
        GLint length;
        GLenum type;
        glGetActiveUniform(id, GLuint(i), sizeof text, nullptr, &length, &type, text);
        std::string name = text;
        // OpenGL reports an array under the name of its first element, so the last three
        // characters go and set() finds it by its plain name.
        if (name.ends_with("[0]")) name.resize(name.size() - 3);
        places[name] = glGetUniformLocation(id, text);
    }
    use();
    // The number of a sampler is its place in unitNames, so that list and Unit must stay in the
    // same order. Samplers that a shader lacks are skipped.
    for (int unit = 0; const char* name : unitNames) set(name, unit++);
}

GLint Program::at(const char* name) const {
    // The map compares without building a string for each lookup. OpenGL ignores a value set at
    // -1.
    auto found = places.find(std::string_view(name));
    return found == places.end() ? -1 : found->second;
}

void drawEverywhere() {
    // The core profile wants some vertex array bound even though no data is read from it.
    glDrawArrays(GL_TRIANGLES, 0, 3);
    ++drawCalls;
}

}  // namespace gfx
