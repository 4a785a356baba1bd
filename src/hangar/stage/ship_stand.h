#pragma once

#include "engine/math/colour.h"
#include "engine/scene/component.h"
#include "foundation/records/ship.h"

class ShipController;
struct Turret;

/// Shows the player's ship as it is saved, with its guns on their mounts. It neither flies nor fires here.
class ShipStand : public Component {
public:
    /// Shows another ship, or the same one after a change.
    void show(const Ship& ship);
    /// Null before the first one stands.
    ShipController* unit() const { return shown.get(); }
    Event<ShipController&> onShipSpawn;

    /// Puts a gun on a mount, only to look at it. The next call of `show`, or of this, takes it off again.
    void tryOut(const Turret& turret, int slot);
    void takeOff();
    /// Draws a line around the gun on that mount, and around no other.
    void pointOut(int slot);
    /// Shows where the guns reach: all of them, or the one on that mount.
    void showKillboxes(bool shown, int slot = -1);

    /// The effect that plays when another ship is brought in.
    std::string spawnEffect;
    /// The effect that plays when a gun is put on.
    std::string gunEffect;
    Colour outline{0, 0, 0, 0};
    void fields(Fields& f) override;

private:
    void play(const std::string& effect, SceneObject& at);

    Handle<ShipController> shown;
    std::vector<TurretInventoryItem> mounted;
    int triedOut = -1;
};
