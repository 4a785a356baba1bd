#pragma once

#include "battle/field/pickup_controller.h"
#include "battle/field/ship_loot_drop_controller.h"
#include "engine/time/tween.h"

/// A crate with all that a unit has left, or that somebody has sold. It drifts like any pickup, but no ship takes it
/// and no missile breaks it: the player opens it from afar, and then its contents lie loose. It shines in the colour of
/// the rarest thing in it. One with a lock closes for good when its time is up.
class PickupBundleController : public PickupController {
public:
    void setup(std::vector<LootDrop> contents);
    /// It rattles for a moment and bursts. A locked one does not, and a second call changes nothing.
    void open();
    /// How far it has opened, from 0 to 1; nothing before it opens.
    std::optional<float> progress() const { return opened; }
    Event<PickupController&> onDropItem;

    /// It locks itself after so many seconds.
    void setAutoLockTime(float seconds);
    bool isUnlocked() const { return !lockTime || lockTimeLeft > 0; }
    /// Seconds until it locks itself; nothing for one without a lock.
    std::optional<float> autoLockRemainingTime() const;
    /// Seconds that it had for that at first.
    float autoLockTotalTime() const { return lockTime; }

    /// Seconds from the call of `open` to its bursting.
    float openDelay = 1;

    bool isTreasure() const override { return isUnlocked(); }
    void giveQuietly(ShipController& flagship) override;

    void fields(Fields& f) override;
    void onStart() override;
    void onFrame(float seconds) override;
    void onContactEnter(const Contact&) override {}

private:
    Routine burst();

    std::vector<LootDrop> drops;
    std::optional<float> opened;
    float lockTime = 0, lockTimeLeft = 0;
    Tween rattle;
};
