/*
 * Works on values whose type is known only at run time, through the functions that their ValueType
 * brings along. Stamps stand for a whole value in one number, so that a change is noticed without
 * keeping a copy. converts() decides by the types alone whether convert() may be called; convert()
 * itself does not check again. formatted() is independent of these and writes numbers for people.
 */
#include "engine/interface/values.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <stdexcept>

namespace ui {

using Kind = ValueType::Kind;

static uint64_t mixed(uint64_t a, uint64_t b) { return (a ^ b) * 0x9E3779B97F4A7C15ull + (a >> 29); }

uint64_t stampOf(const ValueType& type, const void* value) {
    uint64_t stamp = 7;
    auto add = [&](uint64_t part) { stamp = mixed(stamp, part); };
    auto addFloats = [&](int count) {
        // Takes the bits, not the number, so a NaN keeps its stamp instead of differing from
        // itself each time.
        for (int i = 0; i < count; ++i) add(std::bit_cast<uint32_t>(static_cast<const float*>(value)[i]));
    };
    switch (type.kind) {
    case Kind::Boolean:
    case Kind::Integer:
    case Kind::Enum: add(uint64_t(type.integer(value))); break;
    case Kind::Real: add(std::bit_cast<uint64_t>(type.real(value))); break;
    case Kind::Text: add(std::hash<std::string>()(*static_cast<const std::string*>(value))); break;
    case Kind::Vector: addFloats(type.floats); break;
    case Kind::Rotation: addFloats(4); break;
    case Kind::Written: add(std::hash<std::string>()(type.written(value))); break;
    case Kind::Handle: add(type.target(value)); break;
    case Kind::Record:
        // Goes into the fields, so a change deep inside a record reaches the stamp of the whole.
        for (auto& field : type.fields().list()) add(stampOf(*field.type, field.in(value)));
        break;
    case Kind::List:
    case Kind::Optional:
    case Kind::Map:
        add(1);  // an optional 0 is not nothing
        for (auto& item : type.items(const_cast<void*>(value))) add(stampOf(*type.element, item.value));
        break;
    }
    // Leaves 0 free for "no stamp", as the rows of a list without a key use it.
    return stamp ? stamp : 1;
}

static bool isNumber(const ValueType& type) {
    return type.kind == Kind::Boolean || type.kind == Kind::Integer || type.kind == Kind::Real;
}

double numberOf(const ValueType& type, const void* value) {
    if (type.kind == Kind::Real) return type.real(value);
    if (type.kind == Kind::Optional) {
        void* inside = insideOf(type, value);
        return inside ? numberOf(*type.element, inside) : 0;
    }
    // A type that has no integer access, such as a text, counts as 0.
    return type.integer ? double(type.integer(value)) : 0;
}

bool converts(const ValueType& to, const ValueType& from) {
    // Everything can be asked whether it is blank, so this comes before the kinds are compared.
    if (to.kind == Kind::Boolean) return true;
    // An optional is judged by what it may hold; convert() makes the target blank when it is
    // empty.
    if (from.kind == Kind::Optional) return converts(to, *from.element);
    if (to.kind == Kind::Text) return isNumber(from) || from.kind == Kind::Enum || from.kind == Kind::Text;
    if (isNumber(to)) return isNumber(from) || from.kind == Kind::Enum;
    if (to.kind == Kind::List) return from.kind == Kind::List && converts(*to.element, *from.element);
    return to.kind == from.kind && to.floats == from.floats;
}

void convert(const ValueType& to, void* target, const ValueType& from, const void* value) {
    // Stands before the optional is opened, so that isBlank() judges the optional itself.
    if (to.kind == Kind::Boolean) return void(to.setInteger(target, !isBlank(from, value)));
    if (from.kind == Kind::Optional) {
        void* inside = insideOf(from, value);
        return inside ? convert(to, target, *from.element, inside) : makeBlank(to, target);
    }
    switch (to.kind) {
    case Kind::Text: *static_cast<std::string*>(target) = textOf(from, value); break;
    case Kind::Real: to.setReal(target, numberOf(from, value)); break;
    // Halves go away from zero: 2.5 becomes 3 and -2.5 becomes -3.
    case Kind::Integer: to.setInteger(target, std::lround(numberOf(from, value))); break;
    case Kind::Handle: to.aim(target, Owner::find(from.target(value))); break;
    case Kind::List:
        to.clear(target);
        for (auto& item : from.items(const_cast<void*>(value)))
            convert(*to.element, to.add(target, nullptr), *from.element, item.value);
        break;
    // A plain copy, which relies on converts() having found the same kind and the same count of
    // floats.
    default: to.copy(target, value);
    }
}

std::string formatted(double number, const std::string& format) {
    if (size_t wrong = format.find_first_not_of("0.,+%:^"); wrong != format.npos)
        throw std::runtime_error("a number cannot be written as '" + format + "'");
    auto has = [&](char sign) { return format.find(sign) != format.npos; };
    char text[64];
    if (has(':')) {
        // Fractions are cut off, not rounded: 75.9 is "1:15".
        std::snprintf(text, sizeof text, "%d:%02d", int(number) / 60, int(number) % 60);
        return text;
    }
    size_t point = format.find('.');
    // Zeros behind the point are decimals, those before it the least number of digits. "00.00" has
    // two of each, and with the point a width of 5, so 3.14159 becomes "03.14".
    int decimals = point == format.npos ? 0 : int(std::count(format.begin() + long(point), format.end(), '0'));
    int digits = int(std::count(format.begin(), format.begin() + long(std::min(point, format.size())), '0'));
    if (has('%')) {
        constexpr double rounding = 1e-6;  // sums of floats are not exact: what lacks less than this is whole
        const double least = std::pow(10, -decimals);
        const bool isPart = number > rounding && number < 1 - rounding;
        // With "0%" the least is 1, so 0.996 gives 99% and 0.002 gives 1%; with "0.0%" the limits
        // are 0.1 and 99.9. Exactly 0 and 1 stay 0% and 100%.
        number = isPart ? std::clamp(100 * number, least, 100 - least) : 100 * number;
    }
    if (has('^')) number = std::ceil(number);
    // Written without its sign, which would otherwise count as a digit in the width and in the
    // thousands; it is put in front at the end.
    if (format.empty() || format == "+") std::snprintf(text, sizeof text, "%g", std::abs(number));
    else std::snprintf(text, sizeof text, "%0*.*f", digits + (decimals ? decimals + 1 : 0), decimals, std::abs(number));
    std::string written = text;
    // Goes from the point to the left, so an insertion does not shift the places still to come:
    // "1234567.5" becomes "1234,567.5", then "1,234,567.5".
    if (has(','))
        for (int i = int(std::min(written.find('.'), written.size())) - 3; i > 0; i -= 3)
            written.insert(size_t(i), ",");
    // Judged by what is written: -0.04 with "0.0" reads "0.0" and gets no minus.
    bool isZero = written.find_first_not_of("0.,") == written.npos;
    if (number < 0 && !isZero) written.insert(0, "−");
    else if (has('+')) written.insert(0, "+");
    return has('%') ? written + "%" : written;
}

}  // namespace ui
