#pragma once

#include "engine/data/fields.h"

namespace ui {

/// The data that a widget and its children see. Names that are missing here are looked up further out.
struct DataScope {
    const ValueType* type = nullptr;
    void* data = nullptr;
    const DataScope* outer = nullptr;
};

}  // namespace ui
