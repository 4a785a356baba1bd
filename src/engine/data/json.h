#pragma once

#include <string>

#include "engine/data/fields.h"

/// Readable: indented, every field, enums by name. Compact: one line, without what is 0, false or empty, enums as
/// numbers. Brief: as Readable, without what has its default, so that people can go on writing.
enum class JsonStyle { Readable, Compact, Brief };

/// Whose text is read. In both styles enums may be names or numbers, and null is nothing.
enum class JsonSource {
    /// People: what is not mentioned keeps the default that the record gives it, and what does not exist is a mistake.
    Author,
    /// The game itself, perhaps another version of it: what is not mentioned is 0, false or empty, as Compact leaves it
    /// out; fields and enum values that this version does not know are passed over.
    Game,
    /// The game itself, in a style that mentions everything: what is not there did not exist yet, and keeps its
    /// default.
    CompleteGame
};

/// Handles mean something only inside a tree of objects. Whoever knows that tree turns them into paths and back.
class HandlePaths {
public:
    virtual ~HandlePaths() = default;
    /// What a handle could mean by that path; the first of the right type counts. Empty when there is nothing.
    virtual std::vector<Owner*> at(const std::string& path) const = 0;
    /// The path to a target, for a handle that could lead to whatever `fits`.
    virtual std::string pathTo(const Owner& target, bool (*fits)(Owner*)) const = 0;
};

/// Without paths, handles are left out.
std::string fieldsToJson(const Fields& fields, const void* object, JsonStyle style, const HandlePaths* paths = nullptr);
/// Fields that are not mentioned keep their value. What is wrong throws and names `place`, which is mostly the file,
/// and the field: "ships.json: crew[2].level: expected a whole number, not "three"".
void fieldsFromJson(const Fields& fields, void* object, const std::string& text, const std::string& place,
                    const HandlePaths* paths = nullptr);

std::string valueToJson(const ValueType& type, const void* value, JsonStyle style);
void valueFromJson(const ValueType& type, void* value, const std::string& text, const std::string& place,
                   JsonSource source);
std::string valueToBson(const ValueType& type, const void* value);
void valueFromBson(const ValueType& type, void* value, const std::string& bytes, const std::string& place);

/// A record, or a list or map of records.
template <class T> std::string toJson(const T& value, JsonStyle style = JsonStyle::Readable) {
    return valueToJson(ValueTypeOf<T>::value, &value, style);
}

template <class T>
T fromJson(const std::string& text, const std::string& place = "JSON", JsonSource source = JsonSource::Author) {
    T value{};
    valueFromJson(ValueTypeOf<T>::value, &value, text, place, source);
    return value;
}

/// Throws and names the place when a text is no JSON at all.
void requireJson(const std::string& text, const std::string& place);

/// A record or map in the binary form of JSON, with the content that it has in the compact style.
template <class T> std::string toBson(const T& value) { return valueToBson(ValueTypeOf<T>::value, &value); }

/// Reads like `JsonSource::Game`.
template <class T> T fromBson(const std::string& bytes, const std::string& place = "BSON") {
    T value{};
    valueFromBson(ValueTypeOf<T>::value, &value, bytes, place);
    return value;
}
