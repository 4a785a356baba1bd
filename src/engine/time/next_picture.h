#pragma once

#include "engine/time/wait.h"

/// Waits until the next picture has been drawn. That need not be in this frame: a slow machine runs several for one
/// picture. For what the player has to see before the game does something that takes long.
Wait nextPicture();
