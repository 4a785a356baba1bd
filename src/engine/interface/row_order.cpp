/*
 * Maps the rows on the screen to indices in a list. With neither sort key nor filter, or with an
 * empty list, a row is its own index and `shown` is not used. Otherwise update() computes a stamp
 * from the values in play, and filters and sorts again only when it differs from the last one.
 */
#include "engine/interface/row_order.h"

#include <algorithm>

namespace ui {
static std::string lower(std::string s) {
    for (char& c : s) c = char(c >= 'A' && c <= 'Z' ? c + 32 : c);
    return s;
}

void RowOrder::update(const ValueType& list, void* items, const std::string& sort, const std::map<std::string, std::string>& filter,
                      const Texts& texts) {
    auto each = items ? list.items(items) : std::vector<ValueType::Item>();
    count = each.size();
    if ((all = (sort.empty() && filter.empty()) || !count)) return;

    const Fields& fields = list.element->fields();
    const auto value = [&](size_t i, const Fields::Field& f) { return f.in(each[i].value); };
    const bool falling = sort.starts_with('-');
    // `falling` counts as 0 or 1 here, so "-price" loses its sign and "price" stays whole.
    const Fields::Field* by = sort.empty() ? nullptr : &fieldNamed(fields, sort.substr(falling));
    struct Wish {
        const Fields::Field* field;
        std::string wanted;
    };
    std::vector<Wish> wishes;
    for (const auto& [name, wanted] : filter)
        if (!wanted.empty()) wishes.push_back({&fieldNamed(fields, name), lower(texts.of(wanted))});

    // Of the items, only the fields used for sorting or filtering go into the stamp; a change in
    // another field costs no new sorting.
    uint64_t now = count + texts.version * 977 + std::hash<std::string>()(sort);
    for (const Wish& w : wishes) now = now * 31 + std::hash<std::string>()(w.wanted);
    for (size_t i = 0; i < count; ++i) {
        if (by) now = now * 31 + stampOf(*by->type, value(i, *by));
        for (const Wish& w : wishes) now = now * 31 + stampOf(*w.field->type, value(i, *w.field));
    }
    if (now == stamp) return;
    stamp = now;

    shown.clear();
    for (size_t i = 0; i < count; ++i)
        if (std::all_of(wishes.begin(), wishes.end(), [&](const Wish& w) {
                const std::string is = lower(texts.of(textOf(*w.field->type, value(i, *w.field))));
                // A text only has to contain what is wanted; other kinds must equal it, so "1"
                // does not keep "10".
                return w.field->type->kind == ValueType::Kind::Text ? is.find(w.wanted) != std::string::npos : is == w.wanted;
            }))
            shown.push_back(uint32_t(i));
    if (!by) return;
    const bool words = by->type->kind == ValueType::Kind::Text;
    const auto less = [&](size_t a, size_t b) {
        return words ? texts.of(textOf(*by->type, value(a, *by))) < texts.of(textOf(*by->type, value(b, *by)))
                     : numberOf(*by->type, value(a, *by)) < numberOf(*by->type, value(b, *by));
    };
    std::sort(shown.begin(), shown.end(), [&](uint32_t a, uint32_t b) {
        // Falling order swaps the arguments instead of reversing the result, so equal items still
        // stand by rising index.
        if (falling ? less(b, a) : less(a, b)) return true;
        return !(falling ? less(a, b) : less(b, a)) && a < b;  // equal ones keep their order
    });
}
}  // namespace ui
