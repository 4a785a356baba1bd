#pragma once

#include <concepts>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/owner.h"
#include "engine/data/ordered_map.h"
#include "engine/math/vector.h"

/// Declares an enum whose values have names in data: NAMED_ENUM(Side, Player, Pirates = 5, Nobody);
/// It stands in a header, outside of classes. Values that data never calls by number, languages for example, have
/// codes:
///     inline const char* enumCodes(DisplayLanguage) { return "en, zh_cn"; }
#define NAMED_ENUM(Type, ...)        \
    enum class Type { __VA_ARGS__ }; \
    constexpr const char* enumText(Type) { return #__VA_ARGS__; }

class Fields;

template <class T>
concept Record = requires(T& record, Fields& f) { record.fields(f); };
template <Record T> const Fields& fieldsOf();

/// A type with a JSON form of its own, such as a colour that people write as "FF8B42". It is given that text, and gives
/// it back.
template <class T>
concept Written = requires(T& value, const std::string& json) {
    value.read(json);
    { value.written() } -> std::same_as<std::string>;
};

/// How the generic code sees a value of one C++ type: what kind it is, and the few functions that reach into that kind.
struct ValueType {
    enum class Kind {
        Boolean,
        Integer,
        Enum,
        Real,
        Text,
        Vector,
        Rotation,
        List,
        Optional,
        Map,
        Record,
        Handle,
        Written
    };
    /// One thing in a list, map or optional. Only a map's has a key.
    struct Item {
        const void* key;
        void* value;
    };

    Kind kind{};
    void (*copy)(void* to, const void* from) = nullptr;

    // Numbers and enums. `setInteger` gives false when the number does not fit.
    int64_t (*integer)(const void*) = nullptr;
    bool (*setInteger)(void*, int64_t) = nullptr;
    bool isUnsigned = false;  // of 64 bits
    const char* (*enumText)() = nullptr;
    const char* (*enumCodes)() = nullptr;
    double (*real)(const void*) = nullptr;
    void (*setReal)(void*, double) = nullptr;
    bool isFloat = false;
    int floats = 0;  // of a vector

    // Lists, maps and optionals.
    const ValueType* key = nullptr;
    const ValueType* element = nullptr;
    void (*clear)(void*) = nullptr;
    void* (*add)(void*, const void* key) = nullptr;
    std::vector<Item> (*items)(void*) = nullptr;

    const Fields& (*fields)() = nullptr;
    /// For records that have names, from which others may start in data: {"extends": "hawk", "level": 5}. Their type
    /// has a static function `named(name)`, which gives null when there is none.
    const void* (*named)(const std::string& name) = nullptr;

    Number (*target)(const void*) = nullptr;
    /// Whether a handle of this type could lead to that owner.
    bool (*fits)(Owner*) = nullptr;
    void (*aim)(void*, Owner*) = nullptr;

    void (*read)(void*, const std::string& json) = nullptr;
    std::string (*written)(const void*) = nullptr;
    const void* (*fresh)() = nullptr;
};

template <class M> struct ValueTypeOf {
    static const ValueType value;
};

template <class M> inline constexpr bool isHandle = false;
template <class T> inline constexpr bool isHandle<Handle<T>> = true;
template <class M> inline constexpr bool isList = false;
template <class T> inline constexpr bool isList<std::vector<T>> = true;
template <class M> inline constexpr bool isOptional = false;
template <class T> inline constexpr bool isOptional<std::optional<T>> = true;
template <class M> inline constexpr bool isMap = requires { typename M::mapped_type; };

template <class M> constexpr ValueType describe() {
    using Kind = ValueType::Kind;
    ValueType type;
    type.copy = [](void* to, const void* from) { *static_cast<M*>(to) = *static_cast<const M*>(from); };
    if constexpr (std::is_integral_v<M> || std::is_enum_v<M>) {
        type.kind = std::is_same_v<M, bool> ? Kind::Boolean : std::is_enum_v<M> ? Kind::Enum : Kind::Integer;
        type.isUnsigned = std::is_unsigned_v<M> && sizeof(M) == 8;
        type.integer = [](const void* v) { return int64_t(*static_cast<const M*>(v)); };
        type.setInteger = [](void* v, int64_t i) { return int64_t(*static_cast<M*>(v) = M(i)) == i; };
        if constexpr (std::is_enum_v<M>) type.enumText = [] { return enumText(M{}); };
        if constexpr (requires { enumCodes(M{}); }) type.enumCodes = [] { return enumCodes(M{}); };
    } else if constexpr (std::is_floating_point_v<M>) {
        type.kind = Kind::Real;
        type.isFloat = std::is_same_v<M, float>;
        type.real = [](const void* v) { return double(*static_cast<const M*>(v)); };
        type.setReal = [](void* v, double d) { *static_cast<M*>(v) = M(d); };
    } else if constexpr (std::is_same_v<M, std::string>) {
        type.kind = Kind::Text;
    } else if constexpr (std::is_same_v<M, Vector2> || std::is_same_v<M, Vector3> || std::is_same_v<M, Vector4>) {
        type.kind = Kind::Vector;
        type.floats = M::length();
    } else if constexpr (std::is_same_v<M, Quaternion>) {
        type.kind = Kind::Rotation;
    } else if constexpr (Written<M>) {
        type.kind = Kind::Written;
        if constexpr (std::is_base_of_v<Vector4, M>) type.floats = 4;  // of a colour, to animate it
        type.read = [](void* v, const std::string& json) { static_cast<M*>(v)->read(json); };
        type.written = [](const void* v) { return static_cast<const M*>(v)->written(); };
        type.fresh = []() -> const void* {
            static const M value;
            return &value;
        };
    } else if constexpr (isHandle<M>) {
        type.kind = Kind::Handle;
        type.target = [](const void* v) { return static_cast<const M*>(v)->number(); };
        using Target = std::remove_reference_t<decltype(*M())>;
        type.fits = [](Owner* owner) { return dynamic_cast<Target*>(owner) != nullptr; };
        type.aim = [](void* v, Owner* owner) { *static_cast<M*>(v) = dynamic_cast<Target*>(owner); };
    } else if constexpr (isList<M>) {
        static_assert(!std::is_same_v<typename M::value_type, bool>,
                      "a list of bool has no elements to point at; use int");
        type.kind = Kind::List;
        type.element = &ValueTypeOf<typename M::value_type>::value;
        type.clear = [](void* list) { static_cast<M*>(list)->clear(); };
        type.add = [](void* list, const void*) -> void* { return &static_cast<M*>(list)->emplace_back(); };
        type.items = [](void* list) {
            std::vector<ValueType::Item> items;
            for (auto& value : *static_cast<M*>(list)) items.push_back({nullptr, &value});
            return items;
        };
    } else if constexpr (isMap<M>) {
        type.kind = Kind::Map;
        type.key = &ValueTypeOf<typename M::key_type>::value;
        type.element = &ValueTypeOf<typename M::mapped_type>::value;
        type.clear = [](void* map) { static_cast<M*>(map)->clear(); };
        type.add = [](void* map, const void* key) -> void* {
            return &(*static_cast<M*>(map))[*static_cast<const typename M::key_type*>(key)];
        };
        type.items = [](void* map) {
            std::vector<ValueType::Item> items;
            for (auto& [key, value] : *static_cast<M*>(map)) items.push_back({&key, &value});
            return items;
        };
    } else if constexpr (isOptional<M>) {
        type.kind = Kind::Optional;
        type.element = &ValueTypeOf<typename M::value_type>::value;
        type.clear = [](void* optional) { static_cast<M*>(optional)->reset(); };
        type.add = [](void* optional, const void*) -> void* { return &static_cast<M*>(optional)->emplace(); };
        type.items = [](void* optional) {
            auto& value = *static_cast<M*>(optional);
            return value ? std::vector<ValueType::Item>{{nullptr, &*value}} : std::vector<ValueType::Item>{};
        };
    } else {
        static_assert(Record<M>,
                      "a field is a number, text, enum, vector, handle, a type with fields(), or a list, map or "
                      "optional of these");
        type.kind = Kind::Record;
        type.fields = fieldsOf<M>;
        if constexpr (requires { M::named(""); })
            type.named = [](const std::string& name) -> const void* { return M::named(name); };
    }
    return type;
}

template <class M> constinit const ValueType ValueTypeOf<M>::value = describe<M>();

// The everyday types are compiled once, in fields.cpp, and not again in every file that lists fields.
#define EVERYDAY_TYPES(declare)                                                                                      \
    declare(bool) declare(int) declare(int64_t) declare(float) declare(double) declare(std::string) declare(Vector3) \
        declare(Quaternion) declare(std::vector<int>) declare(std::vector<float>) declare(std::vector<std::string>)  \
            declare(std::vector<Vector3>) declare(std::optional<int>) declare(std::optional<float>)                  \
                declare(std::optional<std::string>)
#define DECLARE_EXTERN(...) extern template struct ValueTypeOf<__VA_ARGS__>;
EVERYDAY_TYPES(DECLARE_EXTERN)
#undef DECLARE_EXTERN
