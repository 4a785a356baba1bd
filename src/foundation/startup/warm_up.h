#pragma once

#include <deque>
#include <functional>

#include "engine/scene/component.h"

/// Reads what the first battle would have to wait for, a little each frame, while the player is still in the menus:
/// every template with its screens and hulls, every model, the letters of every font, and how long each sound is.
class WarmUp : public Component {
public:
    void onStart() override;
    void onFrame(float seconds) override;

private:
    void warmUp(const SceneObject& made);

    std::deque<std::function<void()>> left;
};
