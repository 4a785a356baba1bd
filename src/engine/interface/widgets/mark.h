#pragma once

#include "engine/interface/widgets/widget.h"

class SceneObject;

namespace ui {

/// Where the object of a mark has to be for the mark to be there.
NAMED_ENUM(Sight, InSight, Beyond);

/// "mark": a label, a bar or a pointer that follows an object of the world. Marks find their places in the order in
/// which they are painted: each stands whole on the screen, under no panel, on none of those before it, and as near to
/// its first place as that allows. Without room it is hidden. With "sight": "Beyond" it stands at the edge of the
/// screen while its object is outside; its part "Arrow" shows the way, and its part "Beside" stands on the inner side
/// of it, where there is room for that, too.
class Mark : public Widget {
public:
    Mark() { isHidden = true; }
    void fields(Fields& f) override;
    void drawAll(Painter& painter, State inherited) override;

    Handle<SceneObject> mark;
    /// How far over the object's middle it points, in units of the world.
    float above = 0;
    /// The way from the object to where it points, besides `above`. Without an object, this is the point of the world
    /// at which it stands.
    Vector3 offset;
    /// It stands exactly there, such as brackets: it makes way for no other mark, and they only for its icons and
    /// buttons.
    bool free = false;
    float scale = 1;
    Sight sight = Sight::InSight;

private:
    /// Its place is found when the picture is drawn, and stays its own until the next one.
    Box anchored(const Box&) override { return box; }
    /// Finds a place over a point that is in sight. False when there is no room.
    bool standOver(Vector2 point);
    /// The marks and panels that touch a box.
    std::vector<Box> takenIn(const Box& room) const;
    /// Finds a place at the edge of the screen, on the way to a point beyond it. False when there is no room.
    bool standAtEdge(Vector2 point);
    void pointTo(Vector2 way);

    Box wanted;
    /// The axis along which it slides at the edge of the screen.
    int across = 0;
    /// From its first place to the one that it has found.
    Vector2 shift;
    /// How far it still is from the place that it has found, after a jump.
    Vector2 behind;
    /// When it was last drawn, on the clock of whoever watches: it also glides between two frames.
    double drawnAt = 0;
    /// How far its parts hang over its edges.
    Box hem{};
};

/// The panels that hide marks.
void collectPanels(const Widget& widget, std::vector<Box>& panels);

}  // namespace ui
