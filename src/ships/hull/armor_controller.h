#pragma once

#include "engine/data/per_value.h"
#include "ships/ship_part.h"

class RingRenderer;

NAMED_ENUM(ArmorSide, Forward, Back, Left, Right);

/// The plates on one side of a ship.
struct ArmorSector {
    ArmorSide side = ArmorSide::Forward;
    float currentHitPoints = 0, maxHitPoints = 0;

    /// Whether it has no hit points left. A side that never had any counts as broken, too.
    bool isBroken() const { return currentHitPoints <= 0; }
};

/// A ship's armour: four sides, each with hit points of its own. What strikes a side that still holds does less to the
/// hull, and wears that side down; a broken one is gone for good, and makes a ship of the player's lighter and so
/// faster.
class ArmorController : public ShipPart {
public:
    /// Full armour as the unit's record has it, also where it was broken. Every buff of the armour does this, too.
    void setup();
    /// The side nearest to a point of the world, whole or not.
    ArmorSector* getClosestArmorSector(Vector3 point);
    PerValue<ArmorSide, ArmorSector> sectors;
    /// Part of the damage that a side takes off while it holds: 0 to 1.
    float resistance() const;

    /// Wears a side down. True when this broke it.
    bool applyDamage(ArmorSector& sector, float damage, bool showIndicator = false, bool spawnBreakEffect = true);
    /// After every change of a side's hit points.
    Event<const ArmorSector&> onArmorHpUpdated;

    /// How brightly that side's part of the ring around the ship shows, 0 to 1.
    float indicatorOpacity(ArmorSide side) const;

    void onDisable() override;

private:
    /// What belongs to a side whatever its hit points are.
    struct Plate {
        Handle<RingRenderer> ring;
        Routine light;
        bool hasBroken = false;
    };
    Vector3 placeOf(const ArmorSector& sector) const;
    void breakOff(const ArmorSector& sector, bool spawnBreakEffect);
    Routine glow(ArmorSide side);
    Routine flicker(ArmorSide side);
    void showRing(ArmorSide side, float opacity);

    PerValue<ArmorSide, Plate> plates;
    /// Broken sides for which the ship has got its speed.
    int brokenPaid = 0;
};
