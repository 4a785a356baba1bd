#pragma once

#include <string>

#include "engine/interface/look/atlas.h"

struct Model;

namespace ui {

/// A model as seen from above, with its nose up or to the right, in light from the upper left: how the interface shows
/// ships.
Image paintModel(const Model& model, glm::ivec2 size, bool noseRight);

}  // namespace ui
