#pragma once

#include "engine/interface/templates/binding.h"

namespace ui {

/// How a list is shown: which of its items, in which order, and between which headers. It works that out again only
/// when something about it changed.
class RowOrder {
public:
    struct Wishes {
        const std::string &sort, &section;
        const std::map<std::string, std::string>& filter;
    };
    /// A row or, at the beginning of a section, a header; both with an item of the list.
    struct Line {
        uint32_t item;
        bool isHeader = false;
        /// How many headers stand before it.
        uint32_t headers = 0;
    };
    void update(const ValueType& list, void* items, const Wishes& wishes, const Texts& texts);
    size_t size() const { return lines.size(); }
    const Line& operator[](size_t index) const { return lines[index]; }

    /// The items of the list as they were then.
    std::vector<ValueType::Item> items;

private:
    std::vector<Line> lines;
    uint64_t stamp = 0;
};

}  // namespace ui
