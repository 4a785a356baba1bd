/*
 * Handles values whose type is known only at run time, by way of their ValueType: compares,
 * copies, blanks and prints them, and finds the handles in them. The functions choose by kind and
 * recurse into what lies inside, reaching the fields of a record by offsets that were measured on
 * an example object. That example also supplies the defaults, so it must outlive its table. Names
 * of enums are parsed from their source text and kept.
 */
#include "engine/data/fields.h"

#include <algorithm>
#include <charconv>
#include <sstream>
#include <unordered_map>

#include "engine/base/nearest.h"

// Takes any number of arguments, so that a type with a comma in it, such as a map, arrives whole.
#define DEFINE_HERE(...) template struct ValueTypeOf<__VA_ARGS__>;
EVERYDAY_TYPES(DEFINE_HERE)

using Kind = ValueType::Kind;

// The offset is the distance from the example to its member, so `fields` must be run on the very
// object that the table was made with, as `fieldsOf` does. The name is kept as a pointer and must
// live as long as the table.
void Fields::add(const char* name, const void* member, const ValueType& type) {
    all.push_back({name, size_t(static_cast<const char*>(member) - static_cast<const char*>(example)), &type});
}

const Fields::Field* Fields::find(const std::string& name) const {
    auto found = std::ranges::find_if(all, [&](const Field& field) { return name == field.name; });
    return found == all.end() ? nullptr : &*found;
}

// Not the same as `isBlank`: a field that starts at 5 in the example is at its default with 5, and
// blank with 0.
bool Fields::isDefault(const Field& field, const void* object) const {
    return equalValues(*field.type, field.in(object), field.in(example));
}

const Fields::Field& Fields::named(const std::string& name) const {
    if (const Field* field = find(name)) return *field;
    throw std::runtime_error("unknown field '" + name + "'" + nearest(name, names()));
}

std::vector<std::string> Fields::names() const {
    std::vector<std::string> names;
    for (auto& field : all) names.push_back(field.name);
    return names;
}

// Judges the type and not a value, so a list of handles counts even while it is empty. `seen`
// holds the types on the way down; one that is met again is already being examined further up, and
// answering false there ends the recursion.
static bool canHoldHandles(const ValueType& type, std::vector<const ValueType*> seen = {}) {
    if (type.kind == Kind::Handle) return true;
    if (std::ranges::find(seen, &type) != seen.end()) return false;  // a record in itself
    seen.push_back(&type);
    if (type.element) return canHoldHandles(*type.element, seen);
    return type.fields &&
           std::ranges::any_of(type.fields().list(), [&](auto& field) { return canHoldHandles(*field.type, seen); });
}

// Worked out at the first call and then kept: a field added later would be missing from it.
const std::vector<Fields::Field>& Fields::withHandles() const {
    if (!handles) {
        handles.emplace();
        std::ranges::copy_if(all, std::back_inserter(*handles),
                             [](const Field& field) { return canHoldHandles(*field.type); });
    }
    return *handles;
}

/// Read once from the text of the enum as it stands in the source: "Small, Large = 5, Huge".
const std::vector<std::pair<std::string, int64_t>>& enumValues(const char* enumText) {
    // The key is the address of the text, not its letters, so that text must stay where it is.
    // References into this map remain valid when other enums are added.
    static std::unordered_map<const char*, std::vector<std::pair<std::string, int64_t>>> known;
    auto& values = known[enumText];
    if (!values.empty()) return values;
    std::istringstream text(enumText);
    int64_t value = 0;
    // Counts on from the last number, as C++ does: "Small, Large = 5, Huge" gives 0, 5 and 6. Base
    // 0 lets a number be written as 0x10 as well.
    for (std::string entry; std::getline(text, entry, ','); ++value) {
        size_t equals = entry.find('=');
        if (equals != std::string::npos) value = std::stoll(entry.substr(equals + 1), nullptr, 0);
        std::string name = entry.substr(0, equals);
        std::erase(name, ' ');
        values.emplace_back(name, value);
    }
    return values;
}

// When two names share a number, the one written first is given.
std::string enumName(const char* enumText, int64_t value) {
    for (auto& [name, v] : enumValues(enumText))
        if (v == value) return name;
    throw std::runtime_error(std::to_string(value) + " is none of: " + enumText);
}

int64_t enumValue(const char* enumText, const std::string& name) {
    for (auto& [n, value] : enumValues(enumText))
        if (n == name) return value;
    throw std::runtime_error("'" + name + "' is none of: " + enumText);
}

// A record is blank when all its fields are, whatever their defaults. A rotation is blank when it
// equals a default Quaternion, and a Written value when its text is that of a fresh one.
bool isBlank(const ValueType& type, const void* value) {
    switch (type.kind) {
    case Kind::Boolean:
    case Kind::Integer:
    case Kind::Enum: return type.integer(value) == 0;
    case Kind::Real: return type.real(value) == 0;
    case Kind::Text: return static_cast<const std::string*>(value)->empty();
    case Kind::Vector:
        return std::all_of(static_cast<const float*>(value), static_cast<const float*>(value) + type.floats,
                           std::logical_not());
    case Kind::Rotation: return *static_cast<const Quaternion*>(value) == Quaternion();
    case Kind::Record:
        return std::ranges::all_of(type.fields().list(),
                                   [&](auto& field) { return isBlank(*field.type, field.in(value)); });
    case Kind::Handle: return !Owner::find(type.target(value));
    case Kind::Written: return type.written(value) == type.written(type.fresh());
    case Kind::List:
    case Kind::Optional:
    case Kind::Map: return type.items(const_cast<void*>(value)).empty();
    }
    return false;
}

// Must match `isBlank` kind by kind, or a value that a save left out would come back as something
// else.
void makeBlank(const ValueType& type, void* value) {
    switch (type.kind) {
    case Kind::Boolean:
    case Kind::Integer:
    case Kind::Enum: type.setInteger(value, 0); break;
    case Kind::Real: type.setReal(value, 0); break;
    case Kind::Text: static_cast<std::string*>(value)->clear(); break;
    case Kind::Vector: std::fill_n(static_cast<float*>(value), type.floats, 0.f); break;
    case Kind::Rotation: *static_cast<Quaternion*>(value) = Quaternion(); break;
    case Kind::Record:
        for (auto& field : type.fields().list()) makeBlank(*field.type, field.in(value));
        break;
    case Kind::Handle: type.aim(value, nullptr); break;
    case Kind::Written: type.copy(value, type.fresh()); break;
    case Kind::List:
    case Kind::Optional:
    case Kind::Map: type.clear(value); break;
    }
}

bool equalFields(const Fields& fields, const void* a, const void* b) {
    return std::ranges::all_of(fields.list(),
                               [&](auto& field) { return equalValues(*field.type, field.in(a), field.in(b)); });
}

// Compares in order, and for maps the keys too. Different counts are unequal, so an empty optional
// differs from one that holds a blank value.
static bool equalItems(const ValueType& type, const void* a, const void* b) {
    auto left = type.items(const_cast<void*>(a)), right = type.items(const_cast<void*>(b));
    return std::ranges::equal(left, right, [&](auto& l, auto& r) {
        return (!type.key || equalValues(*type.key, l.key, r.key)) && equalValues(*type.element, l.value, r.value);
    });
}

bool equalValues(const ValueType& type, const void* a, const void* b) {
    switch (type.kind) {
    case Kind::Boolean:
    case Kind::Integer:
    case Kind::Enum: return type.integer(a) == type.integer(b);
    case Kind::Real: return type.real(a) == type.real(b);
    case Kind::Text: return *static_cast<const std::string*>(a) == *static_cast<const std::string*>(b);
    case Kind::Vector:
        return std::equal(static_cast<const float*>(a), static_cast<const float*>(a) + type.floats,
                          static_cast<const float*>(b));
    case Kind::Rotation: return *static_cast<const Quaternion*>(a) == *static_cast<const Quaternion*>(b);
    case Kind::Record: return equalFields(type.fields(), a, b);
    // Compares what the handles lead to, so two that both lead to nothing are equal.
    case Kind::Handle: return Owner::find(type.target(a)) == Owner::find(type.target(b));
    case Kind::Written: return type.written(a) == type.written(b);
    case Kind::List:
    case Kind::Optional:
    case Kind::Map: return equalItems(type, a, b);
    }
    return false;
}

void copyFields(const Fields& fields, void* to, const void* from) {
    for (auto& field : fields.list()) field.type->copy(field.in(to), field.in(from));
}

// Passes on the address of each handle, so that `change` can aim it anew in place. Records go back
// through `eachHandle`, which skips the fields that cannot hold any.
static void eachHandleIn(const ValueType& type, void* value,
                         const std::function<void(const ValueType&, void*)>& change) {
    if (type.kind == Kind::Handle) change(type, value);
    else if (type.fields) eachHandle(type.fields(), value, change);
    else if (type.element)
        for (auto& item : type.items(value)) eachHandleIn(*type.element, item.value, change);
}

void eachHandle(const Fields& fields, void* object, const std::function<void(const ValueType&, void*)>& change) {
    for (auto& field : fields.withHandles()) eachHandleIn(*field.type, field.in(object), change);
}

// An optional shows itself as a list of no item or one.
void* insideOf(const ValueType& optional, const void* value) {
    auto items = optional.items(const_cast<void*>(value));
    return items.empty() ? nullptr : items[0].value;
}

std::string textOf(const ValueType& type, const void* value) {
    char digits[32];
    switch (type.kind) {
    case Kind::Boolean: return type.integer(value) ? "true" : "false";
    case Kind::Integer: return std::to_string(type.integer(value));
    case Kind::Enum: return enumName(type.enumText(), type.integer(value));
    case Kind::Text: return *static_cast<const std::string*>(value);
    case Kind::Real:
        // Shortened to a float first, so that 0.1f reads "0.1" and not "0.10000000149011612".
        // `to_chars` writes no closing zero; its `ptr` marks the end.
        return std::string(digits, std::to_chars(digits, digits + sizeof digits, float(type.real(value))).ptr);
    case Kind::Optional: {
        void* inside = insideOf(type, value);
        return inside ? textOf(*type.element, inside) : "";
    }
    default: return "";
    }
}
