#pragma once

#include <deque>
#include <functional>

#include "engine/drawing/drawable.h"

struct Model;

/// Reads what the first battle would have to wait for, a little each frame, while the player is still in the menus:
/// every template with its screens and hulls, every model and effect, the letters of every font, how long each sound
/// is, and the files of pictures and dialogues. Who is in a battle sooner waits for the rest before its first picture,
/// while he still sees the loading screen.
class WarmUp : public Drawable {
public:
    void onStart() override;
    void onFrame(float seconds) override;
    Bounds bounds() const override { return {}; }
    /// Nothing is seen, but the graphics card gets the models, too.
    void draw(gfx::Frame& frame) const override;

private:
    void warmUp(const SceneObject& made);

    std::deque<std::function<void()>> left;
    /// The models that were read in this frame.
    std::vector<const Model*> models;
};
