#include <charconv>

#include "engine/data/json_values.h"

using Kind = ValueType::Kind;

namespace {

/// 0.1f is 0.1 for people, not 0.10000000149011612.
double shortest(float value) {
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
    Writer(JsonStyle style, const HandlePaths* paths) : compact(style == JsonStyle::Compact), paths(paths) {}

    /// `defaults` is what a reader starts from: a record inside another may begin with other values than its type's own.
    Json record(const Fields& fields, const void* object, const void* defaults) const {
        Json json = Json::object();
        for (auto& field : fields.list()) {
            if (!paths && field.type->kind == Kind::Handle) continue;
            if (compact && equalValues(*field.type, field.in(object), field.in(defaults))) continue;
            json[field.name] = write(*field.type, field.in(object), field.in(defaults));
        }
        return json;
    }

    Json write(const ValueType& type, const void* value, const void* defaults) const {
        switch (type.kind) {
        case Kind::Boolean: return type.integer(value) != 0;
        case Kind::Integer: return type.isUnsigned ? Json(uint64_t(type.integer(value))) : Json(type.integer(value));
        case Kind::Enum: return compact ? Json(type.integer(value)) : Json(enumName(type.enumText(), type.integer(value)));
        case Kind::Real: return type.isFloat ? shortest(float(type.real(value))) : type.real(value);
        case Kind::Text: return *static_cast<const std::string*>(value);
        case Kind::Vector: return floats(static_cast<const float*>(value), type.floats);
        case Kind::Rotation: return rotation(*static_cast<const Quaternion*>(value));
        case Kind::Record: return record(type.fields(), value, defaults);
        case Kind::Handle: return path(type, Owner::find(type.target(value)));
        case Kind::List:
        case Kind::Optional:
        case Kind::Map: return container(type, const_cast<void*>(value));
        }
        return nullptr;
    }

private:
    /// Angles for people; exactly for saves.
    Json rotation(Quaternion q) const {
        Vector3 angles = toAngles(q);
        float exact[] = {q.x, q.y, q.z, q.w};
        return compact ? floats(exact, 4) : floats(&angles.x, 3);
    }

    Json path(const ValueType& type, const Owner* target) const {
        return target && paths ? Json(paths->pathTo(*target, type.fits)) : Json(nullptr);
    }

    Json container(const ValueType& type, void* value) const {
        const void* fresh = type.element->fields ? type.element->fields().defaults() : nullptr;
        Json json = type.kind == Kind::List ? Json::array() : type.kind == Kind::Map ? Json::object() : Json();
        for (auto& item : type.items(value)) {
            Json element = write(*type.element, item.value, fresh);
            if (type.kind == Kind::List) json.push_back(std::move(element));
            else if (type.kind == Kind::Optional) json = std::move(element);
            else json[key(*type.key, item.key)] = std::move(element);
        }
        return json;
    }

    /// Enums by name in both styles, so that a key is never mistaken for another one's number.
    std::string key(const ValueType& type, const void* value) const {
        if (type.kind == Kind::Enum) return enumName(type.enumText(), type.integer(value));
        Json json = write(type, value, nullptr);
        return json.is_string() ? json.get<std::string>() : json.dump();
    }

    bool compact;
    const HandlePaths* paths;
};

}  // namespace

Json writeFields(const Fields& fields, const void* object, JsonStyle style, const HandlePaths* paths) {
    return Writer(style, paths).record(fields, object, fields.defaults());
}

static std::string text(const Json& json, JsonStyle style) { return json.dump(style == JsonStyle::Readable ? 2 : -1); }

std::string fieldsToJson(const Fields& fields, const void* object, JsonStyle style, const HandlePaths* paths) {
    return text(writeFields(fields, object, style, paths), style);
}

std::string valueToJson(const ValueType& type, const void* value, JsonStyle style) {
    return text(Writer(style, nullptr).write(type, value, type.fields ? type.fields().defaults() : nullptr), style);
}
