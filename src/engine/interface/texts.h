#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace ui {

/// The words of the interface, by key. The game keeps them, in all its languages.
class Texts {
public:
    /// Gives the text of a key in the player's language; nothing when there is none.
    std::function<std::optional<std::string>(const std::string& key)> source;

    bool has(const std::string& key) const { return find(key).has_value(); }
    /// The text of a key; anything else is already a text. {0}, {1} and so on become the values, which may be keys,
    /// too.
    std::string of(const std::string& keyOrText, const std::vector<std::string>& values = {}) const;

    /// The code of the language that the player reads, "zh_cn".
    std::string language = "en";
    /// To be called when texts read differently: in another language, or when the player's ship has another name.
    void change() { ++version; }
    unsigned version = 1;

private:
    std::optional<std::string> find(const std::string& key) const;
};

/// What a player typed, ready to be shown: nothing in it counts as a tag or a {0}, and it is the key of no text.
std::string plainText(const std::string& typed);

}  // namespace ui
