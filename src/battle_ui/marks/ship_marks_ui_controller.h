#pragma once

#include "battle_ui/unit_looks.h"
#include "engine/interface/ui_controller.h"
#include "engine/time/game_timer.h"
#include "foundation/scenes/services.h"

enum class SubsystemState;

/// A name and a bar over a ship.
struct ShipMark {
    Handle<SceneObject> ship;
    std::string name;
    float hull = 1;
    /// How far it stands below the ship's middle on the screen, in units of the interface: upwards is negative.
    float height = 0;
    /// It stands below the ship, because above her lies somebody else, who is not to be taken for her.
    bool isBelow = false;
    /// An enemy who cannot be hurt at the moment counts as nobody's: such as one who still comes down.
    UnitLooks::Side side = UnitLooks::Side::Enemy;
    bool isTarget = false;
    /// An objective is about it.
    bool isObjective = false;
    void fields(Fields& f);
};

/// A room of a ship has just got worse.
struct TroubleSign {
    Handle<SceneObject> ship;
    std::string text;
    bool isDisabled = false;
    /// How far it stands below the ship's middle on the screen, in units of the interface: upwards is negative.
    float height = 0;

    Handle<ShipController> unit;
    SubsystemType room = SubsystemType::None;
    /// When the sign is gone.
    GameTimer end;
    void fields(Fields& f) {
        f("ship", ship);
        f("text", text);
        f("isDisabled", isDisabled);
        f("height", height);
    }
};

struct ShipMarksModel {
    std::vector<ShipMark> marks;
    std::vector<TroubleSign> signs;
    void fields(Fields& f) {
        f("marks", marks);
        f("signs", signs);
    }
};

/// What is written beside the ships of a battle: over all but the flagship a name and how much hull is left, and for a
/// few seconds a sign for each room that fails. Whom an objective is about has its sign beside the name.
class ShipMarksUIController : public UIController<ShipMarksModel>, public SceneService<ShipMarksUIController> {
public:
    ShipMarksUIController() : UIController("BattleShipMarks") {}

    /// A second failure of the same room takes the place of the first.
    void showSubsystemIndicator(const ShipController& unit, SubsystemType room, SubsystemState state);

    void onStart() override;
    void onFrame(float seconds) override;

private:
    void mark(size_t index, const ShipController& unit);
    bool isOnNeighbour(const ShipController& unit, bool isBelow, float margin) const;
    void placeSigns();

    /// All units that are seen in this frame.
    std::vector<const ShipController*> hulls;
};
