#pragma once

#include "engine/data/field_path.h"
#include "engine/interface/templates/data_scope.h"
#include "engine/interface/texts.h"

namespace ui {

/// The way to a value of the model: "hull", "flagship.hull"; "this" is all that is seen here.
class ModelPath {
public:
    /// Only the types of the scope count. Throws when the model has no such value.
    ModelPath(const std::string& names, const DataScope& scope);
    const ValueType& type() const { return path ? path->type() : *whole; }
    /// Null when an optional on the way is empty.
    void* in(const DataScope& scope) const;

private:
    int outwards = 0;
    std::optional<FieldPath> path;
    const ValueType* whole = nullptr;
};

/// A property of a widget that follows the model:
///     "$hull"   "$!alert" (not)   "$page=Turrets" (is it?)   "{points|,} / {most|,}" (a text with values in it)
/// Behind the bar stands how a number is written: see `formatted`.
class Binding {
public:
    static bool isOne(const std::string& text);
    /// Throws when the pattern does not fit the property.
    Binding(const Fields::Field& property, const std::string& pattern, const DataScope& scope);
    /// The same for one entry of a property that is a list, a map or a vector.
    Binding(const Fields::Field& property, size_t item, std::string key, const std::string& pattern,
            const DataScope& scope);
    /// The player reads it: keys in it are shown as their texts.
    void markAsWords() { isWords = true; }

    /// Differs when the property has to be set again.
    uint64_t stamp(const DataScope& scope, const Texts& texts) const;
    void apply(const DataScope& scope, void* widget, const Texts& texts) const;

    bool sets(const void* widget, const void* value) const { return property->in(widget) == value; }
    /// Controls answer: the property's value goes back into the model. False when this is not its binding.
    bool write(const DataScope& scope, const void* widget, const void* value) const;

private:
    /// A part of a text with values in it: words, and the value that follows them.
    struct Part {
        std::string before;
        std::optional<ModelPath> value;
        std::string format;
    };
    void readQuestion(std::string pattern, const DataScope& scope);
    void readText(const std::string& pattern, const DataScope& scope);
    void* target(void* widget) const;
    std::string text(const DataScope& scope, const Texts& texts) const;

    const Fields::Field* property;
    const ValueType* type;
    bool isEntry = false, isText = false, isNegated = false, isWords = false;
    size_t item = 0;
    std::string key;
    std::vector<Part> parts;
    std::optional<std::string> wanted;
};

}  // namespace ui
