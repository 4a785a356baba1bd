#pragma once

#include <vector>

#include "engine/math/vector.h"

struct Model;

/// The corners of the hull around a model at rest. Worked out once for each, which takes a moment.
const std::vector<Vector3>& hullOf(const Model& model);
