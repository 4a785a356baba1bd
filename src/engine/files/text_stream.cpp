#include "engine/files/text_stream.h"

#include <cstdint>
#include <stdexcept>
#include <string_view>

using namespace std::string_view_literals;

/// The header record: the first object is the root, there are no headers, version 1.0.
static constexpr std::string_view header = "\0\1\0\0\0\xff\xff\xff\xff\1\0\0\0\0\0\0\0"sv;
/// Begins a text, which is object number 1.
static constexpr std::string_view textRecord = "\6\1\0\0\0"sv;
static constexpr char endRecord = 11;

std::string toTextStream(const std::string& text) {
    std::string bytes(header);
    bytes += textRecord;
    size_t length = text.size();  // seven bits a byte, the lowest first
    for (; length > 127; length >>= 7) bytes += char(length | 128);
    return bytes + char(length) + text + endRecord;
}

std::string fromTextStream(const std::string& bytes) {
    std::string begin = std::string(header) + std::string(textRecord);
    bool more = bytes.starts_with(begin);
    bool right = more;
    size_t at = begin.size();
    uint64_t length = 0;
    for (int shift = 0; more && at < bytes.size() && shift < 35; shift += 7) {
        length |= uint64_t(bytes[at] & 127) << shift;
        more = bytes[at++] & 128;
    }
    if (!right || more || at + length + 1 != bytes.size() || bytes.back() != endRecord)
        throw std::runtime_error("this is not a stream of one text");
    return bytes.substr(at, length);
}
