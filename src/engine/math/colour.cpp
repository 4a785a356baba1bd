/*
 * Turns colours into text and back, and into light for adding up.
 */
#include "engine/math/colour.h"

#include <cmath>
#include <cstdio>
#include <stdexcept>

#include <glm/common.hpp>
#include <glm/exponential.hpp>

Colour::Colour(const std::string& text) : Colour() {
    unsigned red, green, blue;
    int length = 0;
    const char* hex = text.c_str() + text.starts_with('#');
    // %n tells how many characters the pairs took: "F8B42" also reads as three numbers, but with
    // length 5. Without an opacity w stays 1.
    int read = std::sscanf(hex, "%2x%2x%2x%n %f", &red, &green, &blue, &length, &w);
    if (read < 3 || length != 6)
        throw std::runtime_error("'" + text + "' is no colour: write \"FF8B42\", or \"FF8B42 0.5\" with its opacity");
    x = float(red) / 255;
    y = float(green) / 255;
    z = float(blue) / 255;
}

// A negative base has no real power of 2.2, hence the limit.
Vector3 Colour::light() const { return glm::pow(glm::max(Vector3(*this), 0.f), Vector3(2.2f)); }

// Cuts off the quotes that written puts around the text.
void Colour::read(const std::string& json) { *this = Colour(json.substr(1, json.size() - 2)); }

std::string Colour::written() const {
    auto byte = [](float value) { return unsigned(std::lround(glm::clamp(value, 0.f, 1.f) * 255)); };
    char text[40];
    int length = std::snprintf(text, sizeof text, "\"%02X%02X%02X", byte(x), byte(y), byte(z));
    if (w != 1) length += std::snprintf(text + length, sizeof text - size_t(length), " %g", double(w));
    return std::string(text, size_t(length)) + '"';
}
