#pragma once

#include <string>

#include "engine/data/fields.h"

/// Readable: indented, every field, enums by name; for people. Compact: one line, without fields that have their
/// default, enums as numbers; for saves and the network. Reading accepts both.
enum class JsonStyle { Readable, Compact };

/// Handles mean something only inside a tree of objects. Whoever knows that tree turns them into paths and back.
class HandlePaths {
public:
    virtual ~HandlePaths() = default;
    /// What a handle could mean by that path; the first of the right type counts. Empty when there is nothing.
    virtual std::vector<Owner*> at(const std::string& path) const = 0;
    /// For a handle that could lead to whatever `fits`.
    virtual std::string pathTo(const Owner& target, bool (*fits)(Owner*)) const = 0;
};

/// Without paths, handles are left out.
std::string fieldsToJson(const Fields& fields, const void* object, JsonStyle style, const HandlePaths* paths = nullptr);
/// Fields that are not mentioned keep their value. What is wrong throws and names `place`, which is mostly the file,
/// and the field: "ships.json: crew[2].level: expected a whole number, not "three"".
void fieldsFromJson(const Fields& fields, void* object, const std::string& text, const std::string& place,
                    const HandlePaths* paths = nullptr);

std::string valueToJson(const ValueType& type, const void* value, JsonStyle style);
void valueFromJson(const ValueType& type, void* value, const std::string& text, const std::string& place);

/// A record, or a list or map of records.
template <class T> std::string toJson(const T& value, JsonStyle style = JsonStyle::Readable) {
    return valueToJson(ValueTypeOf<T>::value, &value, style);
}

template <class T> T fromJson(const std::string& text, const std::string& place = "JSON") {
    T value;
    valueFromJson(ValueTypeOf<T>::value, &value, text, place);
    return value;
}
