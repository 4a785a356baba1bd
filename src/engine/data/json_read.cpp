/*
 * Fills C++ objects from JSON or BSON, guided by the ValueType that describes each of them. Reader
 * walks the type and the JSON side by side: record() passes fields to read(), which goes back to
 * record() for records and calls itself for what stands in lists, maps and optionals. A chain of
 * Place objects on the stack follows the way down, so that an error can tell where it arose. The
 * JsonSource decides how strict the reader is: authors have to match the types, while other
 * sources may bring unknown fields and enum values.
 */
#include <algorithm>
#include <set>

#include "engine/base/nearest.h"
#include "engine/data/bson.h"
#include "engine/data/json_values.h"

using Kind = ValueType::Kind;

namespace {

/// Where the reader stands. It is spelled out only when something is wrong.
struct Place {
    // Points into the stack frame of the caller, and `name` into the JSON that is being read, so a
    // Place must not outlive the call that made it.
    const Place* outer = nullptr;
    std::string_view name = {};
    int index = -1;

    std::string text() const {
        // The outer places come first: a field "crew", its entry 2 and a field "name" there give
        // "crew", "crew[2]" and "crew[2].name". The topmost Place is empty, so no dot leads the
        // path.
        std::string before = outer ? outer->text() : "";
        if (index >= 0) return before + "[" + std::to_string(index) + "]";
        return before.empty() || name.empty() ? before + std::string(name) : before + "." + std::string(name);
    }
    [[noreturn]] void fail(const std::string& problem) const { throw DataError(text(), problem); }
    // Gives the JSON back, so that the check and the `get` after it fit in one expression and the
    // `get` never sees a wrong type.
    const Json& expect(bool right, const char* what, const Json& json) const {
        if (!right) fail(std::string("expected ") + what + ", not " + json.dump());
        return json;
    }
};

class Reader {
public:
    // Every source but Author is tolerant. Only Game also takes a missing field for a blank one;
    // with the others it keeps the value that the object already has.
    explicit Reader(const HandlePaths* paths, JsonSource source = JsonSource::Author)
        : paths(paths), tolerant(source != JsonSource::Author), leavesOut(source == JsonSource::Game) {}

    void record(const Fields& fields, void* object, const Json& json, const Place& place) const {
        place.expect(json.is_object(), "fields in { }", json);
        // The compact Writer leaves out blank fields. Without this step, a field that was blank
        // when written would come back with whatever the object held before.
        if (leavesOut)
            for (auto& field : fields.list()) makeBlank(*field.type, field.in(object));
        for (auto& [name, value] : json.items()) {
            Place inside{&place, name};
            // The Writer also puts out derived values, which have no field to go to. They are
            // skipped even for authors, so that its output can be read again.
            if (const Fields::Field* field = fields.find(name)) read(*field->type, field->in(object), value, inside);
            else if (!tolerant && !std::ranges::count(fields.listDerived(), name, &Fields::Derived::name))
                inside.fail("unknown field" + nearest(name, fields.names()));
        }
    }

    void read(const ValueType& type, void* value, const Json& json, const Place& place) const {
        // The Writer gives null for an empty text, an empty optional and a handle without a
        // target, so these pass in strict reading too. A null number or record is accepted only
        // from a tolerant source.
        if (json.is_null() && (tolerant || type.element || type.kind == Kind::Text || type.kind == Kind::Handle))
            return makeBlank(type, value);
        switch (type.kind) {
        case Kind::Boolean:
            type.setInteger(value, place.expect(json.is_boolean(), "true or false", json).get<bool>());
            break;
        case Kind::Integer: integer(type, value, json, place); break;
        // The 0 is for tolerant sources only; for authors `enumerator` throws before it gives
        // none.
        case Kind::Enum: type.setInteger(value, enumerator(type, json, place).value_or(0)); break;
        case Kind::Real: type.setReal(value, place.expect(json.is_number(), "a number", json).get<double>()); break;
        case Kind::Text:
            *static_cast<std::string*>(value) = place.expect(json.is_string(), "a text", json).get<std::string>();
            break;
        case Kind::Vector:
            if (json.is_number())
                std::fill_n(static_cast<float*>(value), type.floats, json.get<float>());  // the same on all axes
            else floats(static_cast<float*>(value), type.floats, json, place);
            break;
        case Kind::Rotation: rotation(*static_cast<Quaternion*>(value), json, place); break;
        case Kind::Record:
            // Only types with a `named` function treat "extends" in a special way; for others it
            // is a field like the rest.
            if (type.named && json.contains("extends")) extension(type, value, json, place);
            else record(type.fields(), value, json, place);
            break;
        case Kind::Handle: handle(type, value, json, place); break;
        case Kind::Written: written(type, value, json, place); break;
        case Kind::Optional: {
            if (!isKnown(*type.element, json, place)) return type.clear(value);
            // A value that is already there is read over and not replaced, so a record in an
            // optional can keep the fields that the JSON does not mention.
            const std::vector<ValueType::Item> before = type.items(value);
            read(*type.element, before.empty() ? type.add(value, nullptr) : before.front().value, json, place);
            break;
        }
        case Kind::List: {
            place.expect(json.is_array(), "a list in [ ]", json);
            type.clear(value);
            const size_t count = tolerant ? std::min(json.size(), longestList) : json.size();
            // Each entry is read completely before the next one is added, because a growing vector
            // moves its elements and the pointer from `add` would dangle.
            for (size_t i = 0; i < count; ++i) {
                Place inside{&place, {}, int(i)};
                // Asked before `add`, so that an unknown enum value leaves no empty entry behind.
                // The index in `inside` counts the JSON entries and may therefore run ahead of the
                // list.
                if (isKnown(*type.element, json[i], inside))
                    read(*type.element, type.add(value, nullptr), json[i], inside);
            }
            break;
        }
        case Kind::Map:
            place.expect(json.is_object(), "entries in { }", json);
            type.clear(value);
            for (auto& [key, entry] : json.items()) {
                Place inside{&place, key};
                if (void* added = addKey(type, value, key, inside)) read(*type.element, added, entry, inside);
            }
            break;
        }
    }

private:
    // Takes a copy of the JSON, because "extends" has to be erased before `record` sees it and
    // calls it an unknown field.
    void extension(const ValueType& type, void* value, Json json, const Place& place) const {
        std::string name = place.expect(json["extends"].is_string(), "a name", json["extends"]).get<std::string>();
        const void* base = type.named(name);
        if (!base) place.fail("there is no '" + name + "' to extend; in the same list it has to stand above");
        // The whole base is copied first, so that the fields in the JSON then overwrite it.
        type.copy(value, base);
        json.erase("extends");
        record(type.fields(), value, json, place);
    }

    static void integer(const ValueType& type, void* value, const Json& json, const Place& place) {
        place.expect(json.is_number_integer(), "a whole number", json);
        // Above INT64_MAX the conversion to int64_t would wrap: 18446744073709551615 would arrive
        // as -1 and fit a signed field.
        bool tooLarge = json.is_number_unsigned() && !type.isUnsigned && json.get<uint64_t>() > uint64_t(INT64_MAX);
        // In an unsigned field of 64 bits, -1 would survive the way there and back, so
        // `setInteger` could not notice it.
        bool negative = type.isUnsigned && !json.is_number_unsigned() && json.get<int64_t>() < 0;
        // `setInteger` stores the number and compares it with what it reads back: 70000 in an
        // unsigned field of 16 bits becomes 4464 and is refused.
        if (tooLarge || negative || !type.setInteger(value, json.get<int64_t>()))
            place.fail(json.dump() + " does not fit");
    }

    /// None for a value that this version of the game does not know.
    std::optional<int64_t> enumerator(const ValueType& type, const Json& json, const Place& place) const {
        place.expect(json.is_number_integer() || json.is_string(), "a name", json);
        // Names and codes both count, and so do their numbers: for `Pirates = 5`, "Pirates" and 5
        // give the same value.
        for (const char* names : {type.enumText(), type.enumCodes ? type.enumCodes() : ""})
            for (auto& [name, number] : enumValues(names))
                if (json.is_string() ? json == name : json == number) return number;
        if (!tolerant)
            place.fail(json.dump() + " is none of: " + (type.enumCodes ? type.enumCodes() : type.enumText()));
        return {};
    }

    // False only in tolerant reading, since `enumerator` throws otherwise. Lists, maps and
    // optionals ask here first, to drop an unknown value instead of storing 0.
    bool isKnown(const ValueType& type, const Json& json, const Place& place) const {
        return type.kind != Kind::Enum || enumerator(type, json, place);
    }

    static void floats(float* values, size_t count, const Json& json, const Place& place) {
        bool right = json.is_array() && json.size() == count &&
                     std::ranges::all_of(json, [](auto& number) { return number.is_number(); });
        place.expect(right, "numbers in [ ], one for each axis", json);
        for (size_t i = 0; i < count; ++i) values[i] = json[i].get<float>();
    }

    static void rotation(Quaternion& value, const Json& json, const Place& place) {
        float exact[4];
        Vector3 angles;
        if (json.is_array() && json.size() == 4) {
            floats(exact, 4, json, place);
            // The JSON has x, y, z, w, as the Writer puts them, but the constructor takes w first.
            value = Quaternion(exact[3], exact[0], exact[1], exact[2]);
        } else {
            floats(&angles.x, 3, json, place);
            value = fromAngles(angles);
        }
    }

    void handle(const ValueType& type, void* value, const Json& json, const Place& place) const {
        std::string path = place.expect(json.is_string(), "a path", json).get<std::string>();
        std::vector<Owner*> found = paths ? paths->at(path) : std::vector<Owner*>{};
        if (found.empty()) place.fail("no object at '" + path + "'");
        // Several owners may share a path, so the first that the handle can point to is taken. The
        // two errors tell a wrong path from a wrong type.
        auto first = std::ranges::find_if(found, type.fits);
        if (first == found.end()) place.fail("nothing of the right type at '" + path + "'");
        type.aim(value, *first);
    }

    static void written(const ValueType& type, void* value, const Json& json, const Place& place) {
        try {
            // The type gets JSON text and not the bare value, so a string arrives with its quotes.
            type.read(value, json.dump());
        } catch (const std::exception& e) {
            place.fail(e.what());
        }
    }

    void* addKey(const ValueType& type, void* map, const std::string& key, const Place& place) const {
        if (type.key->kind == Kind::Text) return type.add(map, &key);
        // `read` fills only as many bytes as the key type has, and `add` reads the same bytes from
        // the same address.
        int64_t number = 0;  // wide enough for every key that is a number or an enum
        bool isNumber = !key.empty() && key.find_first_not_of("-0123456789") == key.npos;
        // JSON keys are texts, so "12" is parsed into the number 12 first, while "Pirates" stays a
        // name. Something like "1-2" gives a discarded value, which the type check then refuses.
        Json json = isNumber ? Json::parse(key, nullptr, false) : Json(key);
        if (!isKnown(*type.key, json, place)) return nullptr;
        read(*type.key, &number, json, place);
        // Two spellings of one key, such as "Pirates" and "5", lead to the same entry, and the
        // later one is read over the earlier.
        return type.add(map, &number);
    }

    const HandlePaths* paths;
    bool tolerant, leavesOut;
};

}  // namespace

void readFields(const Fields& fields, void* object, const Json& json, const HandlePaths* paths) {
    Reader(paths).record(fields, object, json, {});
}

// Without paths, a handle can only be null; any path in the JSON fails.
void readValue(const ValueType& type, void* value, const Json& json) { Reader(nullptr).read(type, value, json, {}); }

static void named(const std::string& place, const auto& reading) {
    try {
        reading();
    } catch (const std::exception& e) {
        // The message of an inner DataError already holds its path, so the parts line up as "file:
        // crew[2]: problem".
        throw DataError(place, e.what());
    }
}

void fieldsFromJson(const Fields& fields, void* object, const std::string& text, const std::string& place,
                    const HandlePaths* paths) {
    named(place, [&] { readFields(fields, object, parseJson(text), paths); });
}

/// Before it is parsed, because a parser that asks after each entry takes the square of their number.
static void requireHarmlessJson(const std::string& text) {
    // The size of this stack is the depth. Lists have a counter too, so that each closing sign
    // removes exactly one.
    std::vector<int> fields;  // of each object that is open
    for (size_t at = 0; at < text.size(); ++at) {
        const char sign = text[at];
        // Signs within a string must not count. A backslash also skips the sign after it, so that
        // \" does not end the string.
        if (sign == '"')
            while (++at < text.size() && text[at] != '"') at += text[at] == '\\';
        else if (text.compare(at, 2, "//") == 0) at = std::min(text.find('\n', at), text.size());
        else if (text.compare(at, 2, "/*") == 0) at = std::min(text.find("*/", at + 2), text.size());
        else if (sign == '{' || sign == '[') fields.push_back(0);
        else if ((sign == '}' || sign == ']') && !fields.empty()) fields.pop_back();
        else if (sign == ':' && !fields.empty()) ++fields.back();
        // A depth of 64 passes and the 65th level throws. Likewise, an object may have 1000 colons
        // but not 1001.
        if (fields.size() > deepestJson) throw std::runtime_error("nested too deep");
        if (!fields.empty() && fields.back() > largestObject) throw std::runtime_error("an object is too large");
    }
}

void valueFromJson(const ValueType& type, void* value, const std::string& text, const std::string& place,
                   JsonSource source) {
    named(place, [&] {
        if (source != JsonSource::Author) requireHarmlessJson(text);
        Reader(nullptr, source).read(type, value, parseJson(text), {});
    });
}

void valueFromBson(const ValueType& type, void* value, const std::string& bytes, const std::string& place) {
    // Read by the rules for Game, because `valueToBson` writes in the compact style, which leaves
    // out blank fields.
    named(place, [&] { Reader(nullptr, JsonSource::Game).read(type, value, readBson(bytes), {}); });
}

/// A field that stands in an object twice is a slip of whoever wrote it.
void requireJson(const std::string& text, const std::string& place) {
    std::vector<std::set<std::string>> open;  // the fields of each object around the one that is read
    auto requireNew = [&open](int, Json::parse_event_t event, const Json& read) {
        if (event == Json::parse_event_t::object_start) open.emplace_back();
        if (event == Json::parse_event_t::object_end) open.pop_back();
        // {"a": 1, "a": 2} throws at the second key, while {"a": {"a": 1}} passes, because the
        // inner object has a set of its own.
        if (event == Json::parse_event_t::key && !open.back().insert(read.get<std::string>()).second)
            throw std::runtime_error(read.dump() + " stands there twice, and only the last one would count");
        return true;
    };
    // The result is dropped; only the exceptions of the parser and of the callback matter.
    named(place, [&] { std::ignore = Json::parse(text, requireNew, true, true); });
}
