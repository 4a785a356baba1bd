#pragma once

#include <cstdint>
#include <string>

/// Makes Latin letters small; all others stay as they are.
inline std::string lowerCase(std::string text) {
    for (char& letter : text)
        if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
    return text;
}

/// Texts are UTF-8: whether this byte goes on with the letter before it.
inline bool isInsideLetter(char byte) { return (uint8_t(byte) & 0xC0) == 0x80; }

/// The beginning of a text, up to so many letters.
inline std::string firstLetters(const std::string& text, size_t most) {
    size_t end = 0;
    for (; end < text.size(); ++end)
        if (!isInsideLetter(text[end]) && most-- == 0) break;
    return text.substr(0, end);
}
