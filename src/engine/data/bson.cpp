/*
 * Turns a tree of Json into BSON bytes and back. Writing recurses between `element`, which picks a
 * type code and the bytes of a value, and `document`, which strings elements together behind their
 * length. Reading mirrors that: a `Reader` moves one position, `at`, through the bytes, and its
 * methods of the same names call each other for what is nested. Whatever does not fit the form
 * ends in an exception, so no half-read tree is returned.
 */
#include "engine/data/bson.h"

#include <bit>
#include <cstring>
#include <limits>

#include "engine/data/date_time.h"

static_assert(std::endian::native == std::endian::little, "numbers are written as they lie in the memory");

namespace {

enum Type : char {
    End = 0x00,
    Real = 0x01,
    Text = 0x02,
    Object = 0x03,
    List = 0x04,
    Boolean = 0x08,
    Date = 0x09,
    Null = 0x0A,
    Integer = 0x10,
    Unsigned = 0x11,
    LongInteger = 0x12
};

template <class Number> std::string bytesOf(Number number) {
    std::string bytes(sizeof number, 0);
    std::memcpy(bytes.data(), &number, sizeof number);
    return bytes;
}

// Only a text that comes back letter for letter counts as a date. "2026-12-26T06:48:29.5Z" can be
// parsed, but would return as "...29.500Z", so it stays a text.
std::optional<DateTime::Time> dateIn(const std::string& text) {
    auto time = DateTime::fromText(text);
    return time && DateTime::toText(*time) == text ? time : std::nullopt;
}

std::string document(const Json& json);

/// The type of a value, and its bytes.
std::pair<Type, std::string> element(const Json& json) {
    switch (json.type()) {
    case Json::value_t::object: return {Object, document(json)};
    case Json::value_t::array: return {List, document(json)};
    case Json::value_t::boolean: return {Boolean, std::string(1, char(json.get<bool>()))};
    case Json::value_t::number_float: return {Real, bytesOf(json.get<double>())};
    case Json::value_t::number_integer:
    case Json::value_t::number_unsigned: {
        // Asked first, because as an int64_t such a number would turn negative.
        if (json.is_number_unsigned() && json.get<uint64_t>() > uint64_t(std::numeric_limits<int64_t>::max()))
            return {Unsigned, bytesOf(json.get<uint64_t>())};
        auto number = json.get<int64_t>();
        // Narrowing and comparing shows whether 32 bits are enough: 3000000000 becomes
        // -1294967296, differs, and is written as a LongInteger.
        if (int32_t(number) == number) return {Integer, bytesOf(int32_t(number))};
        return {LongInteger, bytesOf(number)};
    }
    case Json::value_t::string: {
        auto& text = json.get_ref<const std::string&>();
        if (auto date = dateIn(text)) return {Date, bytesOf(int64_t(date->time_since_epoch().count()))};
        // The length counts the closing zero: "abc" is written as 4, then its letters and the
        // zero.
        return {Text, bytesOf(int32_t(text.size() + 1)) + text + '\0'};
    }
    default: return {Null, ""};
    }
}

/// A list is an object whose keys are numbers.
std::string document(const Json& json) {
    std::string elements;
    for (auto& [key, value] : json.items()) {
        // A key ends at its first zero, so the rest of such a key would be read as its value.
        if (key.find('\0') != key.npos) throw std::runtime_error("BSON has no keys with a zero in them");
        auto [type, bytes] = element(value);
        elements += char(type) + key + '\0' + bytes;
    }
    // The length counts itself and the End byte, so an empty object takes 4 + 0 + 1 = 5 bytes.
    return bytesOf(int32_t(sizeof(int32_t) + elements.size() + 1)) + elements + char(End);
}

class Reader {
public:
    explicit Reader(const std::string& bytes) : bytes(bytes) {}

    Json document(bool isList, int depth) {
        if (depth > deepestJson) throw std::runtime_error("BSON nested too deep");
        size_t begin = at;
        auto size = number<int32_t>();
        Json json = isList ? Json::array() : Json::object();
        for (char type; (type = number<char>()) != End;) {
            // Without a further zero, `find` gives npos and the key becomes all that is left;
            // `take` then asks for one byte more than there is, and fails.
            std::string key = bytes.substr(at, bytes.find('\0', at) - at);
            take(key.size() + 1);
            Json value = element(type, depth);
            if (isList) json.push_back(std::move(value));
            else json[key] = std::move(value);
            if (!isList && json.size() > largestObject) throw std::runtime_error("a BSON object is too large");
        }
        // The End byte closes the loop, not the length, which is only compared afterwards. It
        // counts from its own first byte, hence `begin`.
        if (size < 0 || at - begin != size_t(size)) fail();
        return json;
    }
    bool isAtEnd() const { return at == bytes.size(); }

private:
    [[noreturn]] static void fail() { throw std::runtime_error("this is not BSON"); }

    /// Takes the next `count` bytes, and gives where they begin.
    const char* take(size_t count) {
        // Compared by subtraction, since `at + count` could wrap around; `at` never passes the
        // size, so the difference cannot.
        if (count > bytes.size() - at) fail();
        at += count;
        return &bytes[at - count];
    }
    template <class Number> Number number() {
        Number value;
        std::memcpy(&value, take(sizeof value), sizeof value);
        return value;
    }

    Json element(char type, int depth) {
        switch (type) {
        case Real: return number<double>();
        case Text: {
            auto size = number<int32_t>();
            // Even an empty text has its closing zero. This also keeps a negative size from
            // becoming a huge size_t, and `back` from meeting an empty string.
            if (size < 1) fail();
            std::string text(take(size_t(size)), size_t(size));
            if (text.back() != '\0') fail();
            text.pop_back();
            return text;
        }
        case Object: return document(false, depth + 1);
        case List: return document(true, depth + 1);
        case Boolean: return number<char>() != 0;
        case Date: return date(number<int64_t>());
        case Null: return nullptr;
        case Integer: return number<int32_t>();
        case Unsigned: return number<uint64_t>();
        case LongInteger: return number<int64_t>();
        default: fail();
        }
    }

    /// A date as saves write it; null for one that no text can tell.
    static Json date(int64_t milliseconds) {
        static const auto first = *DateTime::of(1, 1, 1, 0, 0, 0), last = *DateTime::of(9999, 12, 31, 23, 59, 59);
        DateTime::Time time{std::chrono::milliseconds(milliseconds)};
        return time < first || time > last ? Json() : Json(DateTime::toText(time));
    }

    const std::string& bytes;
    size_t at = 0;
};

}  // namespace

// The outermost document carries no type code. A list given here would come back as an object with
// the keys "0", "1" and so on.
std::string writeBson(const Json& object) { return document(object); }

Json readBson(const std::string& bytes) {
    Reader reader(bytes);
    Json json = reader.document(false, 1);
    if (!reader.isAtEnd()) throw std::runtime_error("this is not BSON alone");
    return json;
}
