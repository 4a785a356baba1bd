/*
 * Makes the text that is shown while numbers run from an old text to a new one. counted() walks
 * through the new text, copies words and tags as they are, and puts a value in between for each
 * number. Numbers are paired by their order in the two texts, not by the words around them.
 */
#include <algorithm>
#include <cctype>

#include "engine/interface/values.h"
#include "engine/interface/widgets/label.h"

namespace ui {

namespace {
struct Number {
    double value = 0;
    // For "1,250.5" length is 7, with comma and point, while digits is 4, those before the point.
    size_t length = 0, digits = 0;
    int decimals = 0;
    bool isGrouped = false;
};
}  // namespace

/// The number that begins here: "1,250.5". Its length is 0 when there is none.
static Number numberAt(const std::string& text, size_t at) {
    auto isDigit = [&](size_t i) { return i < text.size() && std::isdigit(static_cast<unsigned char>(text[i])); };
    Number number;
    std::string digits;
    size_t end = at;
    // A point or comma belongs to the number only between digits, so the full stop in "15." stays
    // text.
    for (; isDigit(end) || (!digits.empty() && (text[end] == '.' || text[end] == ',') && isDigit(end + 1)); ++end) {
        if (text[end] == ',') number.isGrouped = true;
        else digits += text[end];
    }
    if (digits.empty()) return number;
    size_t point = std::min(digits.find('.'), digits.size());
    number.value = std::stod(digits);
    number.length = end - at;
    number.digits = point;
    number.decimals = int(digits.size() - std::min(point + 1, digits.size()));
    return number;
}

/// The place behind the tag that begins here; numbers in tags stay.
static size_t afterTag(const std::string& text, size_t at) {
    // A tag that is never closed reaches to the end of the text.
    return text[at] == '<' ? std::min(text.find('>', at), text.size() - 1) + 1 : at;
}

/// "8 / 15": the second number says how many there can be, and is no result to wait for.
static bool isLimit(const std::string& text, size_t at) {
    const size_t before = at ? text.find_last_not_of(' ', at - 1) : std::string::npos;
    return before != std::string::npos && text[before] == '/';
}

std::string counted(const std::string& from, const std::string& to, float part) {
    std::string now;
    size_t old = 0;
    for (size_t i = 0; i < to.size();) {
        size_t behind = afterTag(to, i);
        Number target = numberAt(to, i);
        if (behind > i || !target.length) {
            behind = std::max(behind, i + 1);
            now += to.substr(i, behind - i);
            i = behind;
            continue;
        }
        Number start;
        while (old < from.size() && !(start = numberAt(from, old)).length) old = std::max(afterTag(from, old), old + 1);
        old += start.length;
        // Without a partner in the old text a number starts at 0, but a limit stands still.
        if (!start.length && isLimit(to, i)) start = target;
        // "007" keeps its three digits on the way; "0.5" has one before the point and is not
        // padded.
        bool isPadded = to[i] == '0' && target.digits > 1;
        std::string format = (target.isGrouped ? "," : "") + std::string(isPadded ? target.digits : 1, '0');
        if (target.decimals) format += '.' + std::string(size_t(target.decimals), '0');
        now += formatted(start.value + (target.value - start.value) * double(part), format);
        i += target.length;
    }
    return now;
}

}  // namespace ui
