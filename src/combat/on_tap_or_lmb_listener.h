#pragma once

#include "engine/scene/component.h"
#include "engine/time/event.h"

/// Makes a button of something in the world: a click or a tap on the collider of its object comes here, and fires
/// nothing.
class OnTapOrLMBListener : public Component {
public:
    /// What the player reads over it, for as long as it can be pressed.
    std::string words;
    Event<> onTapOrLMB;
};
