#pragma once

#include <string>

#include "engine/math/vector.h"

/// Red, green, blue and opacity from 0 to 1, as screens show them. People write "FF8B42", or "FF8B42 0.5" with the
/// opacity.
struct Colour : Vector4 {
    Colour() : Vector4(1, 1, 1, 1) {}
    Colour(const Vector4& values) : Vector4(values) {}
    Colour(float red, float green, float blue, float opacity = 1) : Vector4(red, green, blue, opacity) {}
    /// Reads a colour as people write it, also with a "#" before it. Throws when it is none.
    explicit Colour(const std::string& text);

    /// The colour as light, which can be added up.
    Vector3 light() const;

    void read(const std::string& json);
    std::string written() const;
};
