#pragma once

#include <string>

/// Of Latin letters; all others stay as they are.
inline std::string lowerCase(std::string text) {
    for (char& letter : text)
        if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
    return text;
}
