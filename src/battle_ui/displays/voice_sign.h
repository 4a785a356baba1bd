#pragma once

#include "engine/scene/component.h"

/// Whose voice is heard in a cut-scene: his ship is framed and named, so that the player finds it again on the ice.
class VoiceSign : public Component {};
