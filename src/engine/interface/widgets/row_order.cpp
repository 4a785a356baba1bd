/*
 * Turns the items of a list into a flat row of lines: filtered, sorted and gathered under headers.
 * Each update() fetches the items and makes a stamp of what the order depends on; with the same
 * stamp as last time, the lines stay as they are. Otherwise it builds them anew. Lines and sorting
 * work with indices into the items, so both belong to the same update.
 */
#include "engine/interface/widgets/row_order.h"

#include <algorithm>
#include <utility>

#include "engine/base/letters.h"
#include "engine/interface/values.h"

namespace ui {

using Field = Fields::Field;

namespace {

/// The fields by which a list is sorted, divided and filtered; null for none.
struct Wished {
    Wished(const ValueType& list, const RowOrder::Wishes& wishes, const Texts& texts)
        : isFalling(wishes.sort.starts_with('-')),
          sort(field(list, wishes.sort.substr(isFalling))),
          section(field(list, wishes.section)) {
        // An empty wish filters nothing. The others are translated and put in lower case here, as
        // passes() does with the values.
        for (auto& [name, wanted] : wishes.filter)
            if (!wanted.empty()) filter.emplace_back(field(list, name), lowerCase(texts.of(wanted)));
    }
    static const Field* field(const ValueType& list, const std::string& name) {
        return name.empty() ? nullptr : &list.element->fields().named(name);
    }

    // Has to stay before sort, whose initialiser reads it: members are set in the order of their
    // declaration.
    bool isFalling;
    const Field *sort, *section;
    /// Fields, with what each has to be or, in a text, to contain.
    std::vector<std::pair<const Field*, std::string>> filter;
};

}  // namespace

/// A stamp of all that the order depends on.
static uint64_t stampOf(const std::vector<ValueType::Item>& items, const Wished& wished, const RowOrder::Wishes& wishes,
                        const Texts& texts) {
    uint64_t stamp = 7;
    // Multiplying first makes the order count: 2 then 3 gives 6792, 3 then 2 gives 6822. Overflow
    // just wraps around.
    auto add = [&](uint64_t part) { stamp = stamp * 31 + part; };
    add(items.size());
    // Words are compared as translated, so other texts can mean another order.
    add(texts.version);
    add(std::hash<std::string>()(wishes.sort + '/' + wishes.section));
    for (auto& [name, wanted] : wished.filter) add(std::hash<std::string>()(wanted));
    for (auto& item : items) {
        // Only fields that sort, divide or filter count; a change in any other leaves the lines
        // alone.
        for (const Field* f : {wished.sort, wished.section})
            if (f) add(stampOf(*f->type, f->in(item.value)));
        for (auto& [f, wanted] : wished.filter) add(stampOf(*f->type, f->in(item.value)));
    }
    return stamp;
}

void RowOrder::update(const ValueType& list, void* data, const Wishes& wishes, const Texts& texts) {
    items = data ? list.items(data) : std::vector<ValueType::Item>();
    const Wished wished(list, wishes, texts);
    if (const uint64_t now = stampOf(items, wished, wishes, texts); std::exchange(stamp, now) == now) return;

    auto wordOf = [&](uint32_t i, const Field& f) { return texts.of(textOf(*f.type, f.in(items[i].value))); };
    auto passes = [&](uint32_t i) {
        // A text has to contain the wish, anything else has to equal it: "1" does not find the
        // number 10. Without filters every item passes.
        return std::ranges::all_of(wished.filter, [&](auto& wish) {
            const std::string is = lowerCase(wordOf(i, *wish.first));
            const bool isText = wish.first->type->kind == ValueType::Kind::Text;
            return isText ? is.find(wish.second) != is.npos : is == wish.second;
        });
    };
    auto comesBefore = [&](uint32_t a, uint32_t b) {
        const Field& sort = *wished.sort;
        auto numberOf = [&](uint32_t i) { return ui::numberOf(*sort.type, sort.in(items[i].value)); };
        const bool isText = sort.type->kind == ValueType::Kind::Text;
        const std::partial_ordering order =
            isText ? std::partial_ordering(wordOf(a, sort) <=> wordOf(b, sort)) : numberOf(a) <=> numberOf(b);
        // The sort is not stable by itself; the index keeps equal items in the order of the list,
        // in falling order too.
        if (order == 0) return a < b;
        return wished.isFalling ? order > 0 : order < 0;
    };
    std::vector<uint32_t> shown;
    for (uint32_t i = 0; i < items.size(); ++i)
        if (passes(i)) shown.push_back(i);
    if (wished.sort) std::ranges::sort(shown, comesBefore);

    // Sections stand in the order in which they appear.
    std::vector<std::pair<std::string, std::vector<uint32_t>>> sections;
    for (uint32_t i : shown) {
        const std::string name = wished.section ? wordOf(i, *wished.section) : "";
        auto found = std::ranges::find(sections, name, [](auto& s) { return s.first; });
        // insert() may move the whole vector, so its own result has to replace the old iterator.
        if (found == sections.end()) found = sections.insert(found, {name, {}});
        found->second.push_back(i);
    }
    lines.clear();
    uint32_t headers = 0;
    for (auto& [name, members] : sections) {
        // A header borrows the first item of its section, which always has one. It counts the
        // headers before it, its rows count it as well: sections of two rows and one row give 0,
        // 1, 1, 1, 2. List::top() relies on this.
        if (wished.section) lines.push_back({members[0], true, headers++});
        for (uint32_t i : members) lines.push_back({i, false, headers});
    }
}

}  // namespace ui
