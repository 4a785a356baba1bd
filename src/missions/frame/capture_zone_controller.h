#pragma once

#include "engine/scene/component.h"
#include "ships/faction.h"

class ShipController;

/// A buoy on the ice that serves whoever keeps more ships around it. The larger side draws it over, however large it
/// is; while both are equal nothing happens. Left alone, one that is half taken goes back to whoever has it. Fighters,
/// boats and structures do not count, nor does a long ship that only reaches in. The first squadron that waits there in
/// vain is told so; friends who take no orders keep it busy, but draw it to nobody. The player hears when one of his is
/// being taken, and reads it when he does not see the buoy.
///
/// It shows all of that on the ice and on the chart.
class CaptureZoneController : public Component {
public:
    /// Neutral until somebody has it for the first time.
    Faction owner() const { return side; }
    Event<Faction> onOwnerChanged;
    /// How far it is taken: 1 is all the player's, -1 all the enemy's.
    float progress() const { return taken; }
    /// Whether somebody who comes down there, and needs so much room, would be in the ring of one.
    static bool isAnyAt(Scene& scene, Vector3 point, float room);
    /// Whether it is on its way from one side to the other.
    bool isContested() const;
    /// Whether there are ships, but neither side has more of them.
    bool isEquallyContested() const;
    /// Whether that side has it, and nobody is taking it away.
    bool isHeldBy(Faction who) const { return side == who && !isContested() && !isEquallyContested(); }

    /// What it is called on the chart: "A".
    std::string label;
    float radius = 50;
    /// The part of the way from neutral to taken that it goes in a second.
    float progressChangeRate = 0.15f;
    /// A line leads to each ship that counts.
    bool enableConnectors = false;

    void fields(Fields& f) override;
    void onStart() override;
    void onFrame(float seconds) override;

private:
    void look();
    int count(Faction who) const;
    void drift(float seconds);
    void warn();
    void takeOver(Faction who);
    void showState();

    std::vector<Handle<ShipController>> shipsInZone;
    Faction side = Faction::Neutral;
    float taken = 0;
    bool hasRefused = false;
};
