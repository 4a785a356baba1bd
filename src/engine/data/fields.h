#pragma once

#include <functional>

#include "engine/data/value_type.h"

/// The table of a type's fields. A record, a component or the model of a screen lists each field once, and templates,
/// JSON, copies, comparisons and bindings follow:
///
///     void Ship::fields(Fields& f) {
///         f("name", name);
///         f("maxHp", maxHitPoints);               // data may know it by another name
///         f.derived("isAlive", &Ship::isAlive);
///     }
///
/// What is not listed is not copied with a template.
class Fields {
public:
    struct Field {
        const char* name;
        size_t offset;
        const ValueType* type;
        void* in(const void* object) const { return const_cast<char*>(static_cast<const char*>(object)) + offset; }
    };

    struct Derived {
        const char* name;
        const ValueType* type;
        std::function<void(const void* object, const std::function<void(const void* value)>& use)> give;
    };

    /// `example` is a fresh object of the type.
    explicit Fields(const void* example) : example(example) {}

    template <class T> void operator()(const char* name, T& member) { add(name, &member, ValueTypeOf<T>::value); }
    /// What follows from the fields: JSON tells it to other readers, and it is passed over when the record is read
    /// again.
    template <class R, class T> void derived(const char* name, T (R::*value)() const) {
        allDerived.push_back(
            {name, &ValueTypeOf<std::remove_cvref_t<T>>::value, [value](const void* object, auto& use) {
                 const std::remove_cvref_t<T> result = (static_cast<const R*>(object)->*value)();
                 use(&result);
             }});
    }

    const std::vector<Field>& list() const { return all; }
    bool isDefault(const Field& field, const void* object) const;
    const std::vector<Derived>& listDerived() const { return allDerived; }
    std::vector<std::string> names() const;
    const Field* find(const std::string& name) const;
    /// The field of that name. Throws, and says which one may be meant, when there is none.
    const Field& named(const std::string& name) const;
    /// The fields that are handles, or have some inside.
    const std::vector<Field>& withHandles() const;

private:
    void add(const char* name, const void* member, const ValueType& type);

    const void* example;
    std::vector<Field> all;
    std::vector<Derived> allDerived;
    mutable std::optional<std::vector<Field>> handles;
};

/// The one table of a record type, made when it is first asked for.
template <Record T> const Fields& fieldsOf() {
    static T example;
    static const Fields table = [] {
        Fields f(&example);
        example.fields(f);
        return f;
    }();
    return table;
}

/// The names of an enum with their numbers, in order.
const std::vector<std::pair<std::string, int64_t>>& enumValues(const char* enumText);
/// Both throw when there is no such value.
std::string enumName(const char* enumText, int64_t value);
int64_t enumValue(const char* enumText, const std::string& name);
template <class E> requires std::is_enum_v<E> std::string nameOf(E value) {
    return enumName(enumText(value), int64_t(value));
}

/// 0, false, no text, nothing inside: what a save leaves out, and what it means by that.
bool isBlank(const ValueType& type, const void* value);
void makeBlank(const ValueType& type, void* value);

bool equalValues(const ValueType& type, const void* a, const void* b);
bool equalFields(const Fields& fields, const void* a, const void* b);
void copyFields(const Fields& fields, void* to, const void* from);
/// Calls `change` for every handle inside, however deep.
void eachHandle(const Fields& fields, void* object, const std::function<void(const ValueType&, void* handle)>& change);

template <Record T> bool equal(const T& a, const T& b) { return equalFields(fieldsOf<T>(), &a, &b); }

/// What an optional holds; null when it is empty.
void* insideOf(const ValueType& optional, const void* value);
/// A value as people read it; empty for what is no single value.
std::string textOf(const ValueType& type, const void* value);
