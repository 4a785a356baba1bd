#pragma once

#include <ostream>

#include "engine/data/fields.h"

/// What a test expected and got of an enum is told by name, and not as bytes.
template <class E> requires requires { enumText(E()); } void PrintTo(const E& value, std::ostream* out) {
    *out << nameOf(value);
}
namespace Outlaws {
using ::PrintTo;
}
