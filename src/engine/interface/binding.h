#pragma once

#include <optional>

#include "engine/interface/texts.h"
#include "engine/interface/values.h"

namespace ui {
/// The data that a widget and its children see. Names that are missing here are looked up further out.
struct DataScope {
    const ValueType* type = nullptr;
    void* data = nullptr;
    const DataScope* outer = nullptr;
};

/// The way to one value of a model: "hull", "flagship.hull", "this". It is found once, when a template is read, by the
/// models' field tables; a wrong name throws. Then it is a few additions.
class ModelPath {
public:
    /// Only the types in the scope count.
    ModelPath(std::string_view names, const DataScope&);
    /// Null when an optional on the way is empty.
    void* in(const DataScope&) const;
    const ValueType& type() const { return *end; }

private:
    struct Step {
        const ValueType* optional;
        size_t offset;
    };
    int outwards = 0;
    std::vector<Step> steps;
    const ValueType* end = nullptr;
};

/// A widget's property that follows the model:
///     "$hull"  "$!alert" (not)  "$page=Turrets" (is it?)  "{points|,} / {most|,}" (a text with values in it)
/// After the bar stands how a number is written: 0 whole, 1 one decimal, 2 two digits, % per cent, + with its sign,
/// : minutes and seconds, comma thousands.
class Binding {
public:
    static bool isOne(const Json&);
    Binding(size_t property, const ValueType&, const Json& pattern, const DataScope&);
    /// The player reads it: names in it are shown in his language. If all of it spells a key, that text is shown.
    Binding& read() {
        words = true;
        return *this;
    }
    /// For one entry of a list or map.
    Binding& into(const ValueType& whole, size_t item, std::string key);

    /// Differs when the property has to be set again.
    uint64_t stamp(const DataScope&, const Texts&) const;
    void apply(const DataScope&, void* widget, const Texts&) const;

    bool sets(const void* widget, const void* property) const { return static_cast<const char*>(widget) + offset == property; }
    /// Controls answer: the property's value goes back into the model. False when this is not its binding.
    bool write(const DataScope&, const void* widget, const void* property) const;

private:
    struct Part {
        std::string before;
        std::optional<ModelPath> path;
        std::string format;
    };
    void* target(void* widget) const;

    size_t offset, item = 0;
    std::string key;
    const ValueType *type, *whole = nullptr;
    std::vector<Part> parts;
    bool text = false, negated = false, words = false;
    std::optional<std::string> wanted;
};

/// 7820 with "," is 7,820.
std::string formatted(double number, const std::string& format);
}  // namespace ui
