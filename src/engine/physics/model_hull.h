#pragma once

#include <vector>

#include "engine/math/vector.h"

struct Model;

/// A few dozen points that stand for the hull of a model at rest. Worked out once for each, which takes a moment.
const std::vector<Vector3>& hullOf(const Model& model);
