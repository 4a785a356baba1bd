/*
 * Presents a squadron as a unit of the player and as something that can be sent along a patrol, by
 * passing questions and orders on to the FighterGroupController of the same object. Apart from
 * numberOfKind no state is kept here. Both components need that controller beside them, since
 * group() requires it.
 */
#include "npc/squadrons/squadron_unit.h"

#include <algorithm>

#include "combat/battle_stage.h"
#include "engine/drawing/model_renderer.h"
#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/ship_carrier_controller.h"
#include "ships/ship_controller.h"

static const RegisterComponent<SquadronUnit> registered;
static const RegisterComponent<SquadronPatrol> registeredPatrol;

FighterGroupController& SquadronUnit::group() const { return require<FighterGroupController>(); }

std::string SquadronUnit::shownName() const {
    const std::string name = group().fighter.display.names.current();
    return numberOfKind > 1 ? name + " " + std::to_string(numberOfKind) : name;
}

std::string SquadronUnit::model() const {
    const FighterController* leader = group().leaderFighter();
    return leader ? leader->require<ModelRenderer>().model : "";
}

std::string SquadronUnit::icon() const { return group().icon; }

float SquadronUnit::hull() const {
    return group().maxHp() > 0 ? std::clamp(group().currentHp() / group().maxHp(), 0.f, 1.f) : 0;
}

std::optional<float> SquadronUnit::ammo() const {
    const int most = group().maxAmmo();
    // The cast comes before the division, as whole numbers would turn 3 of 4 into 0 instead of
    // 0.75. A group that can carry no ammunition counts as full.
    return most > 0 ? std::clamp(float(group().totalAmmo()) / float(most), 0.f, 1.f) : 1;
}

Vector3 SquadronUnit::wayToSign() const { return group().wayToSign(); }
bool SquadronUnit::isDead() const { return group().currentHp() <= 0; }
ChatterInfo::Speaker SquadronUnit::speaker() const { return group().speaker(); }
Holds& SquadronUnit::damageOff() { return group().damageOff; }

void SquadronUnit::setSelected(bool selected) {
    if (selected && BattleStage::isFought())
        BattleChatterService::play({speaker(), ChatterInfo::Situation::UnitSelect}, 0.5f);
}

bool SquadronUnit::isNear(Vector3 point, float range) const {
    return std::ranges::any_of(group().fighters(), [&](const FighterController* craft) {
        // Heights are left out of both points, so a craft far above the point may still be near
        // it. One craft within range is enough, and a group without craft is near nothing.
        return distance(craft->transform().position() * Vector3(1, 0, 1), point * Vector3(1, 0, 1)) < range;
    });
}

bool SquadronUnit::takesOrders() const {
    return PlayerUnit::takesOrders() && !group().behaviorsOff.held() && !group().docking.isComingAboard();
}
SceneObject* SquadronUnit::targetAt(Vector3 point) const { return group().targetOfOrder(point); }

void SquadronUnit::attack(SceneObject& enemy) {
    stop();
    group().attack(enemy);
}

PlayerUnit::Pursuit SquadronUnit::pursuit() const {
    // Docking is asked first, so a squadron on its way home shows its carrier even if it is
    // ordered to attack as well. The carrier must be set as long as isDocking() holds.
    if (group().docking.isDocking()) return {&group().carrierController->object(), false};
    if (group().isOrderedToAttack()) return {group().focusTarget(), !group().attackFriendlyOnly};
    return {};
}

float SquadronUnit::timeOnLongWay() const {
    const std::optional<Vector3> goal = group().moveDestinationPos();
    const bool isFarAway = goal && distance(transform().position(), *goal) > longWay;
    return isFarAway && !isDead() ? group().currentMoveDuration() : 0;
}

/// The craft cruise each for itself: whoever is in a dogfight needs to turn.
void SquadronUnit::cruise(float bonus) {
    // The choice is made anew at each call, and 0 takes back a bonus that a craft got before it
    // began to dogfight.
    for (FighterController* craft : group().fighters()) craft->haste.set(craft->isDogfighting() ? 0 : bonus);
}

FighterGroupController& SquadronPatrol::group() const { return require<FighterGroupController>(); }
Event<>* SquadronPatrol::arrivals() const { return &group().onMoveEnd; }
void SquadronPatrol::sendTo(Vector3 point) { group().moveTo(point); }
void SquadronPatrol::halt() { group().cancelMove(); }
