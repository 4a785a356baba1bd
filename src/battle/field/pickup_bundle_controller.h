#pragma once

#include "battle/field/pickup_controller.h"
#include "battle/field/ship_loot_drop_controller.h"
#include "engine/time/tween.h"

/// A crate with all that a unit has left. It drifts like any pickup, but no ship takes it: the player opens it from
/// afar, and then its contents lie loose. It shines in the colour of the rarest thing in it.
class PickupBundleController : public PickupController {
public:
    void setup(std::vector<LootDrop> contents);
    /// It rattles for a moment and bursts. A second call changes nothing.
    void open();
    /// From 0 to 1 while it opens; nothing before.
    std::optional<float> progress() const { return opened; }
    Event<PickupController&> onDropItem;

    /// In seconds.
    float openDelay = 1;

    void fields(Fields& f) override;
    void onContactEnter(const Contact&) override {}

private:
    Routine burst();

    std::vector<LootDrop> drops;
    std::optional<float> opened;
    Tween rattle;
};
