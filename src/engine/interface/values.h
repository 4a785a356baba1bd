#pragma once

#include <functional>

#include "engine/data/fields.h"
#include "engine/data/json_values.h"

namespace ui {

/// Something in a template, theme or text file is wrong. The message says where.
struct ContentError : std::runtime_error {
    using runtime_error::runtime_error;
};

/// Turns the name of a distance ("xl") into units.
using NamedNumbers = std::function<float(const std::string&)>;

/// Throws, and names the nearest one, when there is no such field.
const Fields::Field& fieldNamed(const Fields&, std::string_view name);
std::string nearest(const std::string& wrong, const std::vector<std::string>& names);

/// JSON into a described value, as people write it: one number for all sides, one word for a list of one.
void readValue(const ValueType&, void* value, const Json&, const NamedNumbers& = {});
void readRecord(const Fields&, void* record, const Json&, const NamedNumbers& = {});

/// A number that changes when the value does; never 0.
uint64_t stampOf(const ValueType&, const void* value);
/// False for no, 0, an empty text or list, and an optional without a value.
bool isSet(const ValueType&, const void* value);
double numberOf(const ValueType&, const void* value);
std::string textOf(const ValueType&, const void* value);
/// What an optional holds; null when it is empty.
void* insideOf(const ValueType& optional, const void* value);

/// Whether a model's value can fill a widget's property; both ways round for controls.
bool converts(const ValueType& to, const ValueType& from);
void convert(const ValueType& to, void* target, const ValueType& from, const void* value);

}  // namespace ui
