#pragma once

#include <map>
#include <string>
#include <unordered_map>
#include <vector>

namespace ui {
/// All words of the interface, by key, in the language that is chosen now.
class Texts {
public:
    /// A file of the form {"values": {key: text}}, or {key: text}.
    void add(const std::string& language, const std::string& file);
    void add(const std::string& language, const std::string& key, const std::string& text) { languages[language][key] = text; }
    void choose(const std::string& language);
    const std::string& language() const { return chosen; }

    bool has(const std::string& key) const { return find(key); }
    /// The text of a key; anything else is already a text. {0} and {1} are replaced by `values`, {$name} by a token.
    std::string of(const std::string& keyOrText, const std::vector<std::string>& values = {}) const;

    /// What {$name} stands for, such as the name of the player's ship. Call `changed` after changing one.
    std::map<std::string, std::string> tokens;
    void changed() { ++version; }
    /// Grows whenever texts may read differently.
    unsigned version = 1;

private:
    const std::string* find(const std::string& key) const;
    using Language = std::unordered_map<std::string, std::string>;
    std::map<std::string, Language> languages;
    std::string chosen = "en";
};
}  // namespace ui
