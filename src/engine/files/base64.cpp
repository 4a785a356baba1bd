/*
 * Packs three bytes into four letters and unpacks them again; in both directions a letter's place
 * in the alphabet is its value of six bits.
 */
#include "engine/files/base64.h"

#include <cstdint>
#include <stdexcept>
#include <string_view>

static constexpr std::string_view letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

std::string toBase64(const std::string& bytes) {
    std::string text;
    for (size_t i = 0; i < bytes.size(); i += 3) {
        uint32_t three = 0;
        for (size_t k = i; k < i + 3; ++k) three = three << 8 | (k < bytes.size() ? uint8_t(bytes[k]) : 0);
        // One last byte gives two letters and "==", two give three letters and "=", because '='
        // begins where i + k passes the size.
        for (size_t k = 0; k < 4; ++k) text += i + k > bytes.size() ? '=' : letters[three >> (18 - 6 * k) & 63];
    }
    return text;
}

std::string fromBase64(const std::string& text) {
    size_t count = text.find_last_not_of('=') + 1;
    // An empty text passes: nothing is found, so count wraps round to 0.
    bool right = text.size() % 4 == 0 && text.size() - count <= 2 && text.find_first_not_of(letters) >= count;
    if (!right) throw std::runtime_error("this is not Base64");
    std::string bytes;
    uint32_t bits = 0;
    for (size_t i = 0; i < count; ++i) {
        bits = bits << 6 | uint32_t(letters.find(text[i]));
        // The second letter of four completes 12 bits, of which the upper 8 are a byte: shift by
        // 4. The third shifts by 2, the last by 0.
        if (i % 4) bytes += char(bits >> (6 - 2 * (i % 4)));
    }
    return bytes;
}
