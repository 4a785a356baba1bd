#pragma once

#include "engine/data/fields.h"

/// Each value of a named enum, in the order in which they are written there.
template <class E> requires std::is_enum_v<E> const std::vector<E>& valuesOf() {
    static const std::vector<E> values = [] {
        std::vector<E> all;
        for (auto& [name, value] : enumValues(enumText(E()))) all.push_back(E(value));
        return all;
    }();
    return values;
}
