#include "engine/interface/values.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numeric>

namespace ui {
using Kind = ValueType::Kind;

std::string nearest(const std::string& wrong, const std::vector<std::string>& names) {
    const auto distance = [&](const std::string& name) {
        std::vector<size_t> row(name.size() + 1);
        std::iota(row.begin(), row.end(), 0);
        for (size_t i = 0; i < wrong.size(); ++i) {
            size_t diagonal = row[0]++;
            for (size_t j = 0; j < name.size(); ++j) {
                const size_t changed = diagonal + (std::tolower(wrong[i]) != std::tolower(name[j]));
                diagonal = row[j + 1];
                row[j + 1] = std::min({changed, row[j] + 1, row[j + 1] + 1});
            }
        }
        return row.back();
    };
    const auto begins = [&](const std::string& name) {
        return std::mismatch(name.begin(), name.end(), wrong.begin(), wrong.end()).first - name.begin();
    };
    const auto best = std::min_element(names.begin(), names.end(), [&](auto& a, auto& b) {
        return std::pair(distance(a), -begins(a)) < std::pair(distance(b), -begins(b));
    });
    return best == names.end() || distance(*best) > 3 ? "" : ", but there is '" + *best + "'";
}

const Fields::Field& fieldNamed(const Fields& fields, std::string_view name) {
    for (const Fields::Field& f : fields.list())
        if (f.name == name) return f;
    std::vector<std::string> names;
    for (const Fields::Field& f : fields.list()) names.push_back(f.name);
    throw ContentError("there is no '" + std::string(name) + "' here" + nearest(std::string(name), names));
}

void readRecord(const Fields& fields, void* record, const Json& json, const NamedNumbers& named) {
    for (auto& [name, value] : json.get_ref<const Json::object_t&>()) {
        const Fields::Field& field = fieldNamed(fields, name);
        readValue(*field.type, field.in(record), value, named);
    }
}

void readValue(const ValueType& type, void* value, const Json& json, const NamedNumbers& named) {
    auto number = [&](const Json& j) { return j.is_string() && named ? named(j.get<std::string>()) : j.get<float>(); };
    switch (type.kind) {
    case Kind::Boolean: type.setInteger(value, json.is_string() ? json != "" : json.get<bool>()); break;
    case Kind::Integer: type.setInteger(value, json.get<int64_t>()); break;
    case Kind::Enum: type.setInteger(value, enumValue(type.enumText(), json.get<std::string>())); break;
    case Kind::Real: type.setReal(value, number(json)); break;
    case Kind::Text: *static_cast<std::string*>(value) = json.get<std::string>(); break;
    case Kind::Record: readRecord(type.fields(), value, json, named); break;
    case Kind::Rotation:
    case Kind::Handle: throw ContentError("a template cannot fill this");
    case Kind::Vector: {  // [16, 8] also fills four sides
        Json list = json.is_array() ? json : Json::array({json});
        if (list.empty() || type.floats % int(list.size())) throw ContentError("wrong number of values");
        for (int i = 0; i < type.floats; ++i) static_cast<float*>(value)[i] = number(list[size_t(i) % list.size()]);
        break;
    }
    case Kind::Optional:
        type.clear(value);
        if (!json.is_null()) readValue(*type.element, type.add(value, nullptr), json, named);
        break;
    case Kind::List: {
        Json list = json.is_array() ? json : Json::array({json});
        type.clear(value);
        for (const Json& item : list) readValue(*type.element, type.add(value, nullptr), item, named);
        break;
    }
    case Kind::Map:
        type.clear(value);
        for (auto& [key, entry] : json.get_ref<const Json::object_t&>()) readValue(*type.element, type.add(value, &key), entry, named);
        break;
    }
}

void* insideOf(const ValueType& optional, const void* value) {
    auto items = optional.items(const_cast<void*>(value));
    return items.empty() ? nullptr : items[0].value;
}

static uint64_t mixed(uint64_t a, uint64_t b) { return (a ^ b) * 0x9E3779B97F4A7C15ull + (a >> 29); }

uint64_t stampOf(const ValueType& type, const void* value) {
    uint64_t stamp = 7;
    auto floats = [&](int count) {
        for (int i = 0; i < count; ++i) stamp = mixed(stamp, std::bit_cast<uint32_t>(static_cast<const float*>(value)[i]));
    };
    switch (type.kind) {
    case Kind::Boolean:
    case Kind::Integer:
    case Kind::Enum: stamp = mixed(stamp, uint64_t(type.integer(value))); break;
    case Kind::Real: stamp = mixed(stamp, std::bit_cast<uint64_t>(type.real(value))); break;
    case Kind::Text: stamp = mixed(stamp, std::hash<std::string>()(*static_cast<const std::string*>(value))); break;
    case Kind::Vector: floats(type.floats); break;
    case Kind::Rotation: floats(4); break;
    case Kind::Handle: stamp = mixed(stamp, type.target(value)); break;
    case Kind::Record:
        for (auto& field : type.fields().list()) stamp = mixed(stamp, stampOf(*field.type, field.in(value)));
        break;
    case Kind::List:
    case Kind::Optional:
    case Kind::Map: {
        auto items = type.items(const_cast<void*>(value));
        stamp = mixed(stamp, items.size());
        for (auto& item : items) stamp = mixed(stamp, stampOf(*type.element, item.value));
        break;
    }
    }
    return stamp ? stamp : 1;
}

bool isSet(const ValueType& type, const void* value) {
    switch (type.kind) {
    case Kind::Boolean:
    case Kind::Integer:
    case Kind::Enum: return type.integer(value) != 0;
    case Kind::Real: return type.real(value) != 0;
    case Kind::Text: return !static_cast<const std::string*>(value)->empty();
    case Kind::Handle: return Owner::find(type.target(value));
    case Kind::List:
    case Kind::Map: return !type.items(const_cast<void*>(value)).empty();
    case Kind::Optional: {
        void* inside = insideOf(type, value);
        return inside && isSet(*type.element, inside);
    }
    case Kind::Record:
    case Kind::Vector:
    case Kind::Rotation: return true;
    }
    return false;
}

static bool isNumber(const ValueType& type) { return type.kind == Kind::Boolean || type.kind == Kind::Integer || type.kind == Kind::Real; }

double numberOf(const ValueType& type, const void* value) {
    if (type.kind == Kind::Real) return type.real(value);
    if (type.kind == Kind::Optional) {
        void* inside = insideOf(type, value);
        return inside ? numberOf(*type.element, inside) : 0;
    }
    return type.integer ? double(type.integer(value)) : 0;
}

std::string textOf(const ValueType& type, const void* value) {
    if (type.kind == Kind::Text) return *static_cast<const std::string*>(value);
    if (type.kind == Kind::Enum) return enumName(type.enumText(), type.integer(value));
    if (type.kind == Kind::Optional) {
        void* inside = insideOf(type, value);
        return inside ? textOf(*type.element, inside) : "";
    }
    if (!isNumber(type)) return "";
    char text[32];
    std::snprintf(text, sizeof text, "%g", numberOf(type, value));
    return text;
}

bool converts(const ValueType& to, const ValueType& from) {
    if (from.kind == Kind::Optional) return converts(to, *from.element) || to.kind == Kind::Boolean;
    if (to.kind == Kind::Boolean) return true;
    if (to.kind == Kind::Text) return isNumber(from) || from.kind == Kind::Enum || from.kind == Kind::Text;
    if (to.kind == Kind::Enum) return from.kind == Kind::Enum;
    if (to.kind == Kind::Vector) return from.kind == Kind::Vector && to.floats == from.floats;
    if (isNumber(to)) return isNumber(from) || from.kind == Kind::Enum;
    return to.kind == Kind::List && from.kind == Kind::List && converts(*to.element, *from.element);
}

void convert(const ValueType& to, void* target, const ValueType& from, const void* value) {
    if (to.kind == Kind::Boolean) to.setInteger(target, isSet(from, value));
    else if (to.kind == Kind::Text) *static_cast<std::string*>(target) = textOf(from, value);
    else if (to.kind == Kind::Real) to.setReal(target, numberOf(from, value));
    else if (to.kind == Kind::Integer || to.kind == Kind::Enum) to.setInteger(target, std::lround(numberOf(from, value)));
    else if (from.kind == Kind::Optional) {
        if (void* inside = insideOf(from, value)) convert(to, target, *from.element, inside);
    } else if (to.kind == Kind::Vector) {
        std::copy_n(static_cast<const float*>(value), to.floats, static_cast<float*>(target));
    } else {
        to.clear(target);
        for (auto& item : from.items(const_cast<void*>(value))) convert(*to.element, to.add(target, nullptr), *from.element, item.value);
    }
}
}  // namespace ui
