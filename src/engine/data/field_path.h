#pragma once

#include "engine/data/fields.h"

/// The way to a value inside a record, "captain.level": what a widget binds to. It is found once, by the tables of
/// fields; then it is a few additions.
class FieldPath {
public:
    /// Throws, and says which name may be meant, when there is no such value.
    FieldPath(const ValueType& record, std::string_view names);

    const ValueType& type() const { return *end; }
    /// Null when an optional on the way is empty.
    void* in(const void* record) const;

private:
    struct Step {
        const ValueType* optional;
        size_t offset;
    };
    std::vector<Step> steps;
    const ValueType* end;
};
