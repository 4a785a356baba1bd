#pragma once

#include "combat/player_unit.h"
#include "foundation/motion/patrol.h"

class FighterGroupController;

/// A squadron that takes the player's orders.
class SquadronUnit : public PlayerUnit {
public:
    /// Tells it from others of its kind: the second one is called "Grey Herons 2".
    int numberOfKind = 1;

    std::string shownName() const override;
    std::string model() const override;
    std::string icon() const override;
    float hull() const override;
    std::optional<float> ammo() const override;
    Vector3 wayToSign() const override;
    bool isDead() const override;
    Holds& damageOff() override;
    void setSelected(bool selected) override;
    bool isNear(Vector3 point, float distance) const override;
    ChatterInfo::Speaker speaker() const override;
    bool takesOrders() const override;
    SceneObject* targetAt(Vector3 point) const override;
    void attack(SceneObject& enemy) override;
    Pursuit pursuit() const override;
    /// Only on the way to a point: whoever attacks comes at his usual speed.
    float timeOnLongWay() const override;
    void cruise(float bonus) override;

private:
    FighterGroupController& group() const;
};

/// The way of a squadron: the player's orders, and the routes of missions.
class SquadronPatrol : public Patrol {
private:
    FighterGroupController& group() const;
    Event<>* arrivals() const override;
    void sendTo(Vector3 point) override;
    void halt() override;
};
