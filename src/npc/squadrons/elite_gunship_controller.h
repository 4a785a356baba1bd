#pragma once

#include "npc/squadrons/gunship_controller.h"

/// The best gunship. A second gun looks astern, and with full power a railgun fires as well. Its tubes are behind
/// shutters: a missile waits until they have opened.
class EliteGunshipController : public GunshipController {
public:
    /// While anybody holds this, its railgun is manned.
    Holds railgunOn;
    /// Null when its template has none.
    Handle<TurretController> backGun, railgun;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;

protected:
    void setupWeapons() override;
    void onFired(ShipController& target) override;

private:
    Routine openShutters(Handle<ShipController> target, bool isVolley);

    Routine shutters;
};
