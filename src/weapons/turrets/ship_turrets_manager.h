#pragma once

#include <memory>

#include "engine/scene/component.h"

class RingRenderer;
class TargetScan;
class TurretController;
struct Turret;
struct TurretInventoryItem;

/// The guns of a unit: one on each mount, as its record has them. It also shows how far they reach, and where.
///
/// They rest while the unit's `turretsOff` is held, and ask its buffs themselves, so none misses a change by coming
/// later.
class ShipTurretsManager : public Component {
public:
    /// Sets up all guns anew, from the unit's record or from another loadout. What is more than the unit has mounts for
    /// is left out.
    void spawnTurrets();
    void spawnTurrets(const std::vector<TurretInventoryItem>& loadout);
    /// Sets up a gun instead of what stands in that slot. A slot that the unit does not have throws.
    TurretController& spawnTurret(const Turret& turret, int slot);
    /// Sets up one slot anew from the unit's record; null when that leaves it empty.
    TurretController* refreshTurretSpawn(int slot);
    void removeTurret(int slot);
    void removeAllTurrets();
    /// A new gun is ready: whoever changes the records of this unit's guns does it here.
    Event<TurretController&> onTurretSpawned;

    /// All its guns, in the order of the slots.
    std::vector<TurretController*> currentTurretControllers() const;
    /// The longest range in the records of its guns, without buffs; 0 without guns.
    float maxTurretRange() const;

    /// Draws the zone of each gun.
    void visualizeKillboxes(bool shown);
    /// Draws a ring at the longest range.
    void visualizeMaxRange(bool shown);
    /// The radius of that ring at the moment.
    float ringRadius() const;

    void onCreate() override;
    void onStart() override;

private:
    SceneObject& mount(int slot) const;
    TurretController* fill(int slot, const TurretInventoryItem& item);
    Routine showRing();

    std::shared_ptr<TargetScan> scan;
    bool hasSpawned = false, showsKillboxes = false;
    Handle<RingRenderer> ring;
    Routine ringUpdate;
};
