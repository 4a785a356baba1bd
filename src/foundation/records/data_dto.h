#pragma once

#include "engine/data/fields.h"

/// A list of records as files hold it, in the catalogue and in saves: {"ships": [...]}.
template <class T> struct DataDto {
    std::vector<T> list;
    void fields(Fields& f) { f(T::listName, list); }
};
