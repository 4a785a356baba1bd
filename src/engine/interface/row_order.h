#pragma once

#include "engine/interface/binding.h"

namespace ui {
/// Which items of a list are shown, in which order. It sorts and filters again only when something about it changed.
class RowOrder {
public:
    void update(const ValueType& list, void* items, const std::string& sort, const std::map<std::string, std::string>& filter,
                const Texts&);
    size_t size() const { return all ? count : shown.size(); }
    size_t operator[](size_t row) const { return all ? row : shown[row]; }

private:
    std::vector<uint32_t> shown;
    uint64_t stamp = 0;
    size_t count = 0;
    bool all = true;
};
}  // namespace ui
