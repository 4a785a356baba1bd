#include "engine/interface/widgets/row_order.h"

#include <algorithm>
#include <numeric>

#include "engine/base/letters.h"
#include "engine/interface/values.h"

namespace ui {

void RowOrder::update(const ValueType& list, void* data, const Wishes& wishes, const Texts& texts) {
    items = data ? list.items(data) : std::vector<ValueType::Item>();

    using Field = Fields::Field;
    auto field = [&](const std::string& name) { return name.empty() ? nullptr : &list.element->fields().named(name); };
    bool isFalling = wishes.sort.starts_with('-');
    const Field *sort = field(wishes.sort.substr(isFalling)), *section = field(wishes.section);
    std::vector<std::pair<const Field*, std::string>> filter;
    for (auto& [name, wanted] : wishes.filter)
        if (!wanted.empty()) filter.emplace_back(field(name), lowerCase(texts.of(wanted)));

    uint64_t now = 7;
    auto add = [&](uint64_t part) { now = now * 31 + part; };
    add(items.size());
    add(texts.version);
    add(std::hash<std::string>()(wishes.sort + '/' + wishes.section));
    for (auto& [name, wanted] : filter) add(std::hash<std::string>()(wanted));
    for (auto& item : items) {
        for (const Field* f : {sort, section})
            if (f) add(stampOf(*f->type, f->in(item.value)));
        for (auto& [f, wanted] : filter) add(stampOf(*f->type, f->in(item.value)));
    }
    if (now == stamp) return;
    stamp = now;

    auto wordOf = [&](uint32_t i, const Field& f) { return texts.of(textOf(*f.type, f.in(items[i].value))); };
    std::vector<uint32_t> shown(items.size());
    std::iota(shown.begin(), shown.end(), 0);
    std::erase_if(shown, [&](uint32_t i) {
        return std::ranges::any_of(filter, [&](auto& wish) {
            std::string is = lowerCase(wordOf(i, *wish.first));
            return wish.first->type->kind == ValueType::Kind::Text ? is.find(wish.second) == is.npos
                                                                   : is != wish.second;
        });
    });
    if (sort) {
        auto numberOf = [&](uint32_t i) { return ui::numberOf(*sort->type, sort->in(items[i].value)); };
        bool isText = sort->type->kind == ValueType::Kind::Text;
        std::ranges::sort(shown, [&](uint32_t a, uint32_t b) {
            std::partial_ordering order = numberOf(a) <=> numberOf(b);
            if (isText) order = wordOf(a, *sort) <=> wordOf(b, *sort);
            if (order == 0) return a < b;
            return isFalling ? order > 0 : order < 0;
        });
    }
    std::vector<std::pair<std::string, std::vector<uint32_t>>> sections;  // in the order in which they appear
    for (uint32_t i : shown) {
        std::string name = section ? wordOf(i, *section) : "";
        auto found = std::ranges::find(sections, name, [](auto& s) { return s.first; });
        if (found == sections.end()) found = sections.insert(found, {name, {}});
        found->second.push_back(i);
    }
    lines.clear();
    uint32_t headers = 0;
    for (auto& [name, members] : sections) {
        if (section) lines.push_back({members[0], true, headers++});
        for (uint32_t i : members) lines.push_back({i, false, headers});
    }
}

}  // namespace ui
