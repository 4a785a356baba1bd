/*
 * Finds the words for a key and puts values into their numbered holes. What has no text under its
 * key is taken as the text itself, so callers may pass either. The names of keys to press first go
 * through keyFor().
 */
#include "engine/interface/texts.h"

#include <cctype>

#include "engine/input/keys.h"

namespace ui {

std::optional<std::string> Texts::find(const std::string& key) const {
    static const std::string keyName = "key_name_";
    if (!key.starts_with(keyName)) return source && !key.empty() ? source(key) : std::nullopt;
    std::string pressed = keyFor(key.substr(keyName.size()));
    const bool isCalledByItself =
        pressed.size() == 1 || std::isdigit((unsigned char)pressed.back());  // as "1" and "f1"
    if (!isCalledByItself) return source ? source(keyName + pressed) : std::nullopt;
    // These need no text of their own: "f1" reads "F1".
    pressed[0] = char(std::toupper((unsigned char)pressed[0]));
    return pressed;
}

std::string Texts::of(const std::string& keyOrText, const std::vector<std::string>& values) const {
    std::string text = find(keyOrText).value_or(keyOrText), filled;
    size_t from = 0;
    // A hole has exactly one digit: "{12}" stays as it is, and so does "{3}" when there are three
    // values. Each value goes through of() by itself, and what it brings in is not searched again
    // with these values.
    for (size_t open = text.find('{'); open != text.npos; open = text.find('{', open + 1)) {
        size_t close = text.find('}', open);
        if (close != open + 2 || !std::isdigit(static_cast<unsigned char>(text[open + 1]))) continue;
        size_t number = size_t(text[open + 1] - '0');
        if (number >= values.size()) continue;
        filled += text.substr(from, open - from) + of(values[number]);
        from = close + 1;
    }
    return filled + text.substr(from);
}

/// A sign without width or meaning, which keeps what it stands in from being read as anything else.
static const std::string joiner = "\u2060";

std::string plainText(const std::string& typed) {
    std::string plain = typed.empty() ? "" : joiner;  // in front, so that it is no key
    for (char letter : typed) {
        plain += letter;
        if (letter == '<' || letter == '{') plain += joiner;
    }
    return plain;
}

}  // namespace ui
