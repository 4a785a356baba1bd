#pragma once

#include "engine/scene/component.h"
#include "engine/time/game_timer.h"
#include "ships/faction.h"

class Collider;
class FighterGroupController;
class ShipController;

/// Commands a squadron that is not the player's. By turns it sends it at somebody for a while, and then to some place
/// around him, where it pauses.
class NPCFighterGroupController : public Component {
public:
    /// Whom it goes for now; null when there is nobody.
    SceneObject* moveTarget() const { return target.get(); }
    Event<SceneObject*> onMoveTargetChanged;
    bool isAttacking() const;

    /// Where the squadron has to stay, if anywhere. Otherwise it is the field of all computer-controlled ships.
    Handle<Collider> moveBoundary;
    /// How likely it goes for the player's ship instead of a nearer one.
    float playerFocusPriority = 1;
    /// How likely it goes for ships instead of squadrons.
    float shipFocusPriority = 1;
    /// How likely it begins to attack, each time that it could.
    float aggression = 0.5f;
    /// The places to which it moves are so many units from its target.
    float minDistFromMoveTarget = 100;
    /// Seconds for which it attacks: drawn between these.
    float attackOrderDurationMin = 3, attackOrderDurationMax = 7.5f;
    /// Seconds from one move to the next: drawn between these.
    float moveOrderDurationMin = 3, moveOrderDurationMax = 8;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;

private:
    FighterGroupController& group() const;
    void chooseTargets();
    void chooseMoveTarget();
    void move();
    bool isWithinReach(const SceneObject& other) const;

    Handle<ShipController> ship;
    /// The side of that ship when it was chosen.
    Faction sideOfShip = Faction::Neutral;
    Handle<FighterGroupController> squadron;
    Handle<SceneObject> target;
    GameTimer nextTargetCheck, attackStop, nextMoveOrder;
};
