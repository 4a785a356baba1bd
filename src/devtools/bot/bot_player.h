#pragma once

#include "engine/scene/component.h"

class ShipController;

/// Plays the flagship of whatever battle is on, with nothing but a player's orders: fly there, fire there, leave. It is
/// a plain player: it keeps moving around the nearest enemy, fetches what floats nearby, and fires every second or two
/// at where the enemy will be, as well as one can by eye. Put it on any object:
///
///     game.scenes.lasting().create("bot").add<BotPlayer>();
class BotPlayer : public Component {
public:
    /// With neither it leaves the battle to the guns.
    bool moves = true, fires = true;

    void fields(Fields& f) override {
        f("moves", moves);
        f("fires", fires);
    }
    void onFrame(float seconds) override;

private:
    void steer(ShipController& flagship, const ShipController* enemy);
    Vector3 nextPointAround(const ShipController& flagship, const ShipController& enemy);
    void fireAt(const ShipController& flagship, const ShipController& enemy);

    /// On the game's clock.
    double nextOrder = 0, nextShot = 0, lastSawEnemy = 0;
};
