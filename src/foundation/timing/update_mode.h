#pragma once

#include "engine/data/value_type.h"

/// Which hook drives a component that may go by any of them.
NAMED_ENUM(UpdateMode, Frame, LateFrame, PhysicsStep);
