#pragma once

#include <optional>
#include <span>
#include <string>

#include "combat/battle_chatter_service.h"
#include "engine/base/holds.h"
#include "engine/scene/component.h"

/// Something that takes the player's orders: one of his ships, or a squadron. It stands on the unit's object, beside
/// the patrol that its orders go through.
class PlayerUnit : public Component {
public:
    virtual std::string shownName() const = 0;
    /// The model that is its picture.
    virtual std::string model() const = 0;
    /// An icon that stands for it instead; mostly none.
    virtual std::string icon() const { return {}; }
    /// What is left of its hull, from 0 to 1.
    virtual float hull() const = 0;
    /// What is left to fire, from 0 to 1; nothing for those that show it elsewhere.
    virtual std::optional<float> ammo() const { return {}; }
    /// That of its row, and of the key that selects it; 0 before it has any.
    int numberInList = 0;
    /// From its place to that of its sign.
    virtual Vector3 wayToSign() const { return {}; }
    virtual bool isDead() const = 0;
    virtual bool isFlagship() const { return false; }
    /// Whether it is a ship, and no squadron. A ship may be selected like a squadron.
    virtual bool isShip() const { return false; }
    /// Whoever holds this makes it invulnerable.
    virtual Holds& damageOff() = 0;

    /// While it is selected, the screen's controls are its own. Further ships are only steered, unless a
    /// mission lends them for a task of their own.
    virtual bool canBeSelected() const { return true; }
    virtual void setSelected(bool /*selected*/) {}
    /// Whether a point of the ice lies within so many units of its hull.
    virtual bool isNear(Vector3 point, float distance) const = 0;
    /// Whom and what its player should see around it: opponents, friends, and what he may gather after a fight.
    virtual std::vector<const SceneObject*> company() const { return {}; }
    /// Who speaks for it on the radio.
    virtual ChatterInfo::Speaker speaker() const { return ChatterInfo::Speaker::PlayerShip; }

    /// While anybody holds this, it refuses orders, and goes on with what it does.
    Holds ordersOff;
    virtual bool takesOrders() const { return !isDead() && !ordersOff.held(); }
    /// The waypoints before it.
    std::span<const Vector3> way() const;
    void go(const std::vector<Vector3>& waypoints);
    /// It stops, and forgets its waypoints.
    void stop();

    /// For how many seconds it has been on a long way, with engines that could do more: then it cruises. 0 otherwise.
    virtual float timeOnLongWay() const { return 0; }
    /// A way is long when its end is so many units away.
    static constexpr float longWay = 75;
    /// It is faster by so many times its own speed: 1 doubles that, and 0 ends the cruise.
    virtual void cruise(float /*bonus*/) {}

    // Attacks by order. Ships know none: they fire at the player's target by themselves.

    /// Whom an order to this point of the ice would attack; null when it would only send the unit there.
    virtual SceneObject* targetAt(Vector3 /*point*/) const { return nullptr; }
    virtual void attack(SceneObject& /*enemy*/) {}
    /// Whom it follows, to attack or to land. While there is somebody, a line to him is seen instead of its way.
    struct Pursuit {
        SceneObject* whom = nullptr;
        bool isAttack = false;
    };
    virtual Pursuit pursuit() const { return {}; }
};
