#pragma once

#include "engine/interface/look/atlas.h"

namespace ui {

/// A letter for every size: each texel of the result says how far it is from the edge of the shape, 128 on the edge and
/// more inside, up to `reach` texels either way. The result is larger by that on all sides.
Image distanceField(const Image& mask, int reach);

}  // namespace ui
