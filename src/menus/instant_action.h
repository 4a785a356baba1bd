#pragma once

class Engine;

/// A battle at once, for players who do not want to choose.
namespace InstantAction {
void start(Engine& engine);
}
