#pragma once

#include <array>

#include "abilities/ship_buff_controller.h"

class RingRenderer;
class ShipController;

NAMED_ENUM(ArmorSide, Forward, Back, Left, Right);

/// The plates on one side of a ship.
struct ArmorSector {
    ArmorSide side = ArmorSide::Forward;
    float currentHitPoints = 0, maxHitPoints = 0;
    /// How brightly its part of the ring around the ship shows, 0 to 1.
    float indicatorOpacity = 0;

    /// One that never had any counts as broken, too.
    bool isBroken() const { return currentHitPoints <= 0; }
};

/// A ship's armour: four sides, each with hit points of its own. What strikes a side that still holds does less to the hull,
/// and wears that side down; a broken one is gone for good, and makes a ship of the player's lighter and so faster.
class ArmorController : public Component {
public:
    /// The side nearest to a point of the world; null without armour.
    ArmorSector* getClosestArmorSector(Vector3 point);
    std::array<ArmorSector, 4> sectors;
    /// Part of the damage that a side takes off while it holds: 0 to 1.
    float resistance() const;

    /// Wears a side down. True when this broke it.
    bool applyDamage(ArmorSector& sector, float damage, bool showIndicator = false, bool spawnBreakEffect = true);
    /// After every change of a side's hit points.
    Event<const ArmorSector&> onArmorHpUpdated;

    std::string breakEffect = "armour_break";

    void fields(Fields& f) override { f("breakEffect", breakEffect); }
    void onStart() override;
    void onFrame(float seconds) override;

private:
    /// Full armour, also where it was broken: so it is at the start, and after every change of what it can have.
    void refill();
    void makeRings();
    Vector3 placeOf(const ArmorSector& sector) const;
    Routine flicker(ArmorSide side);
    ShipController& ship() const;

    std::array<StatBuff, 2> lighter;
    int brokenPaid = 0;
    std::array<Handle<RingRenderer>, 4> rings;
};
