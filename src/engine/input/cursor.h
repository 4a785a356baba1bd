#pragma once

#include <string>

#include "engine/math/vector.h"

/// How the mouse pointer looks and how far it may go. Whoever is responsible asks for one; the window follows.
struct Cursor {
    enum Bounds { Free, Window, Locked };

    /// A picture in the resources; empty is the system's own arrow.
    std::string picture;
    /// The part of the picture that points, from the top left.
    Vector2 hotSpot{0.5f, 0.5f};
    bool visible = true;
    /// Locked, it stands still and hidden, while its movement is still told.
    Bounds bounds = Free;

    bool operator==(const Cursor&) const = default;
};
