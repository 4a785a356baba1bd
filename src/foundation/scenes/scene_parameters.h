#pragma once

#include <any>
#include <map>
#include <string>

/// What one screen leaves for the next: which ship, which mode, where to go back to. A value stays until somebody
/// consumes it, over any number of scenes.
class SceneParameters {
public:
    void set(const std::string& key, std::any value) { values[key] = std::move(value); }
    void set(const std::string& key, const char* text) { values[key] = std::string(text); }
    bool has(const std::string& key) const { return values.contains(key); }

    /// The stored value, or `otherwise` when there is none. Throws when it is of another type. To consume is to take it
    /// out.
    template <class T> T get(const std::string& key, T otherwise = {}, bool consume = false) {
        auto found = values.find(key);
        if (found == values.end()) return otherwise;
        T* stored = std::any_cast<T>(&found->second);
        if (!stored) throw std::runtime_error("the scene parameter " + key + " is of another type");
        T value = *stored;
        if (consume) values.erase(found);
        return value;
    }

    /// All whose keys begin like that.
    void forget(const std::string& prefix) {
        std::erase_if(values, [&](const auto& value) { return value.first.starts_with(prefix); });
    }

private:
    std::map<std::string, std::any> values;
};
