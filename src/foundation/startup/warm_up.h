#pragma once

#include <deque>
#include <functional>

#include "engine/scene/component.h"

/// Reads what the first battle would have to wait for, a little each frame, while the player is still in the menus:
/// every template, every model, and the letters of every font.
class WarmUp : public Component {
public:
    void onStart() override;
    void onFrame(float seconds) override;

private:
    std::deque<std::function<void()>> left;
};
