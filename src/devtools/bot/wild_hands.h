#pragma once

#include "engine/scene/component.h"

/// Somebody who has read nothing: clicks anywhere, presses any key, skips, pauses and goes on. Put beside a BotPlayer,
/// it spoils that one's play at the worst moments, and still no story may hang. It never leaves a battle.
class WildHands : public Component {
public:
    void onStart() override { fidget(); }

private:
    Routine fidget();
    Routine press(std::string key);
};
