#pragma once

#include <algorithm>

/// The first item of a list with that value in a field, findBy(turrets, name, &Turret::prefabName); null when there is
/// none.
template <class List, class Value, class Field> auto* findBy(List& list, const Value& value, Field field) {
    auto found = std::ranges::find(list, value, field);
    return found == std::end(list) ? nullptr : &*found;
}
