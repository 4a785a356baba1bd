/*
 * Turns C++ objects into JSON, and that into text or BSON, guided by the same type descriptions
 * that the reader uses. Writer goes down through record(), write() and container(), which call
 * each other for nested values. The style decides what is written: Compact drops blank fields and
 * prefers numbers to names, Brief drops fields that have their default and all derived values, and
 * any other style writes both. The handle paths are optional; without them no handle can be
 * written as a path.
 */
#include <charconv>

#include "engine/data/bson.h"
#include "engine/data/json_values.h"

using Kind = ValueType::Kind;

namespace {

/// 0.1f is 0.1 for people, not 0.10000000149011612.
double shortest(float value) {
    // `to_chars` finds the shortest digits that still mean this float, and reading them as a
    // double gives the number that prints the same way. It adds no terminator, so `end` marks
    // where the digits stop.
    char text[32];
    auto end = std::to_chars(text, text + sizeof text, value).ptr;
    double result = value;
    std::from_chars(text, end, result);
    return result;
}

Json floats(const float* values, int count) {
    Json list = Json::array();
    for (int i = 0; i < count; ++i) list.push_back(shortest(values[i]));
    return list;
}

class Writer {
public:
    Writer(JsonStyle style, const HandlePaths* paths)
        : compact(style == JsonStyle::Compact), brief(style == JsonStyle::Brief), paths(paths) {}

    Json record(const Fields& fields, const void* object) const {
        Json json = Json::object();
        for (auto& field : fields.list()) {
            const bool isKnown = brief && fields.isDefault(field, object);
            // Without paths a handle field is left out altogether, instead of being written as
            // null as if it had no target.
            if (!isKnown && (paths || field.type->kind != Kind::Handle))
                add(json, field.name, *field.type, field.in(object));
        }
        if (brief) return json;
        // `give` shows the value only to this callback, so it is written right there.
        for (auto& derived : fields.listDerived())
            derived.give(object, [&](const void* value) { add(json, derived.name, *derived.type, value); });
        return json;
    }

    Json write(const ValueType& type, const void* value) const {
        switch (type.kind) {
        case Kind::Boolean: return type.integer(value) != 0;
        // `integer` gives an int64_t, in which the upper half of the unsigned range is negative.
        // The cast back keeps 18446744073709551615 from being written as -1.
        case Kind::Integer: return type.isUnsigned ? Json(uint64_t(type.integer(value))) : Json(type.integer(value));
        // Enums with codes are written by code even in the compact style, because data never calls
        // them by number.
        case Kind::Enum: return type.enumCodes || !compact ? Json(name(type, value)) : Json(type.integer(value));
        case Kind::Real: return type.isFloat ? shortest(float(type.real(value))) : type.real(value);
        case Kind::Text: return text(*static_cast<const std::string*>(value));
        case Kind::Vector: return floats(static_cast<const float*>(value), type.floats);
        case Kind::Rotation: return rotation(*static_cast<const Quaternion*>(value));
        case Kind::Record: return record(type.fields(), value);
        case Kind::Handle: return path(type, Owner::find(type.target(value)));
        // `written` gives JSON text, so it is parsed to become part of the tree and not a string
        // with quotes in it.
        case Kind::Written: return Json::parse(type.written(value));
        case Kind::List:
        case Kind::Optional:
        // `items` wants a mutable pointer because the reader shares it; here the items are only
        // read.
        case Kind::Map: return container(type, const_cast<void*>(value));
        }
        return nullptr;
    }

private:
    void add(Json& json, const char* name, const ValueType& type, const void* value) const {
        // Only fields and derived values can be left out like this. Entries of a list stay even
        // when blank, or those after them would move up.
        if (!compact || !isBlank(type, value)) json[name] = write(type, value);
    }

    static Json text(const std::string& text) { return text.empty() ? Json() : Json(text); }

    static std::string name(const ValueType& type, const void* value) {
        return enumName(type.enumCodes ? type.enumCodes() : type.enumText(), type.integer(value));
    }

    /// A rotation is written as angles for people, and exactly for saves.
    Json rotation(Quaternion q) const {
        Vector3 angles = toAngles(q);
        // The order has to match the one in which the reader takes four numbers; it tells the
        // exact form from angles by their count.
        float exact[] = {q.x, q.y, q.z, q.w};
        return compact ? floats(exact, 4) : floats(&angles.x, 3);
    }

    Json path(const ValueType& type, const Owner* target) const {
        // In a list or map, a handle without a target or without paths becomes null and so keeps
        // its place.
        return target && paths ? Json(paths->pathTo(*target, type.fits)) : Json(nullptr);
    }

    Json container(const ValueType& type, void* value) const {
        // An optional starts as null and stays so when it has no item.
        Json json = type.kind == Kind::List ? Json::array() : type.kind == Kind::Map ? Json::object() : Json();
        for (auto& item : type.items(value)) {
            Json element = write(*type.element, item.value);
            if (type.kind == Kind::List) json.push_back(std::move(element));
            else if (type.kind == Kind::Optional) json = std::move(element);
            else json[key(*type.key, item.key)] = std::move(element);
        }
        return json;
    }

    /// Enums by name in both styles, so that a key is never mistaken for another one's number.
    std::string key(const ValueType& type, const void* value) const {
        if (type.kind == Kind::Enum) return name(type, value);
        // A text is used as it is, since `write` would turn an empty one into null and `dump`
        // would add quotes. A number such as 12 becomes "12", which the reader parses again.
        return type.kind == Kind::Text ? *static_cast<const std::string*>(value) : write(type, value).dump();
    }

    bool compact, brief;
    const HandlePaths* paths;
};

}  // namespace

Json writeFields(const Fields& fields, const void* object, JsonStyle style, const HandlePaths* paths) {
    return Writer(style, paths).record(fields, object);
}

/// What is no text at all, a name cut in the middle of a letter for example, must not keep a save from being written.
static std::string text(const Json& json, JsonStyle style) {
    // An indent of -1 puts everything on one line. By default `dump` throws on bytes that are not
    // UTF-8; here they are replaced.
    return json.dump(style == JsonStyle::Compact ? -1 : 2, ' ', false, Json::error_handler_t::replace);
}

std::string fieldsToJson(const Fields& fields, const void* object, JsonStyle style, const HandlePaths* paths) {
    return text(writeFields(fields, object, style, paths), style);
}

std::string valueToJson(const ValueType& type, const void* value, JsonStyle style) {
    return text(Writer(style, nullptr).write(type, value), style);
}

std::string valueToBson(const ValueType& type, const void* value) {
    return writeBson(Writer(JsonStyle::Compact, nullptr).write(type, value));
}
