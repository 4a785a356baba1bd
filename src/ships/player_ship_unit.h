#pragma once

#include "combat/player_unit.h"
#include "ships/conditions/ship_buff_controller.h"

class ShipController;

/// A ship that takes the player's orders.
class PlayerShipUnit : public PlayerUnit {
public:
    /// The component of that ship, which gets it now when it has none.
    static PlayerShipUnit& of(ShipController& ship);

    std::string shownName() const override;
    std::string model() const override;
    float hull() const override;
    bool isDead() const override;
    bool isFlagship() const override;
    bool isShip() const override { return true; }
    Holds& damageOff() override;
    bool canBeSelected() const override { return isFlagship() || isLent; }
    /// A mission lends it to the player for a task of its own: he selects it like a squadron.
    bool isLent = false;
    /// A player without a target gets the nearest enemy with it.
    void setSelected(bool selected) override;
    bool isNear(Vector3 point, float distance) const override;
    std::vector<const SceneObject*> company() const override;
    bool takesOrders() const override;
    float timeOnLongWay() const override;
    void cruise(float bonus) override;

private:
    ShipController& ship() const;

    StatBuff haste;
    bool isCruising = false;
};
