#pragma once

#include "engine/data/fields.h"

namespace ui {

/// A number that changes when the value does; never 0.
uint64_t stampOf(const ValueType& type, const void* value);
/// 0 for what is no number.
double numberOf(const ValueType& type, const void* value);

/// Whether a model's value can fill a widget's property; both ways round for controls.
bool converts(const ValueType& to, const ValueType& from);
void convert(const ValueType& to, void* target, const ValueType& from, const void* value);

/// A number for people. The format says what it needs: "0" whole, "0.0" one decimal, "00" at least two digits, ","
/// thousands apart, "+" always with its sign, "%" per cent, ":" minutes and seconds, "^" whole, rounded up: seconds
/// that are left. They can stand together: "+,". Without any, it is as long as it has to be. A part of a whole is never
/// rounded to 0% or 100%.
std::string formatted(double number, const std::string& format);

}  // namespace ui
