#pragma once

#include "battle_ui/double_tap.h"
#include "engine/interface/ui_controller.h"

/// What a pointer is about. These are names of colours in the theme, too.
NAMED_ENUM(PointerKind, Enemy, Primary, Secondary);

/// The ways to one place of the battle.
struct Pointer {
    /// Whom it follows. Without anybody it leads to `place`.
    Handle<SceneObject> target;
    Vector3 place;
    PointerKind kind = PointerKind::Enemy;
    bool isTarget = false;
    /// It has no arrow at the edge of the screen.
    bool isOnlyOnRing = false;
    /// The size of the arrow on the ring.
    float size = 12;
    /// How far it is stands beside its arrow at the edge of the screen.
    bool isMeasured = true;
    /// What the place is called on the chart, as it stands beside the arrow at the edge of the screen: "A".
    std::string name;

    /// There is an arrow at the edge of the screen.
    bool isAtEdge = false;
    /// How far it is, as it stands beside the arrow at the edge of the screen.
    std::string distance;
    /// There is an arrow on the ring.
    bool isOnRing = false;
    /// Where the arrow on the ring stands, from the ring's middle.
    Vector3 offset;
    /// How the arrow on the ring is turned on the screen, in degrees clockwise from above.
    float angle = 0;
    void fields(Fields& f);

    Vector3 point() const;
};

struct PointerModel {
    Handle<SceneObject> centre;
    std::vector<Pointer> pointers;
    /// The key of what a resting mouse or finger is told about an arrow at the edge of the screen.
    std::string tip;
    /// Counts the times that the player was made to look.
    int flickers = 0;
    void fields(Fields& f);
};

/// Shows the selected unit the way to something: small arrows on a ring around it for what is on the screen, and arrows
/// at the edge of the screen for everything else. A right click on one at the edge sends the unit to what it points at,
/// as it does on the ice. Those who derive from it say what is pointed at, and what a double tap on such an arrow does.
class PointerController : public UIController<PointerModel> {
public:
    /// The radius of the ring, in units of the world. Nothing points at what is inside.
    float radius = 35;
    /// While anybody holds this, there are no arrows on the ring.
    Holds worldIndicatorsOff;
    /// While anybody holds this, there are no arrows at the edge of the screen.
    Holds screenIndicatorsOff;
    /// Arrows on the ring also lead to what is near, or off the screen.
    bool alwaysShowWorldIndicators = false;
    /// All arrows blink for a moment.
    void flickerAllIndicators() { ++model.flickers; }
    /// The one whose arrow at the edge of the screen the mouse rests on; null when there is none.
    const Pointer* underMouse() const;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;

protected:
    /// The tip is the key of a text: "tip_pointer_place" has one for mice and one for fingers.
    explicit PointerController(std::string tip);
    virtual std::vector<Pointer> wanted() = 0;
    virtual void choose(const Pointer& pointer) = 0;

private:
    void place(Pointer& pointer, const View& view) const;
    float ringRadius(const View& view, Vector3 way) const;
    void onIndicatorPressed(const Pointer& pointer);

    DoubleTap presses{0.5};
};
