/*
 * Keeps the hit points of a unit's rooms and turns their state into trouble, sparks or a boost.
 * Blows from applySubsystemDamages and the repair that onFrame starts once a second meet in
 * change, where a room that crosses a bound swaps its condition and effects and tells the
 * listeners. focus picks one room: a whole one is boosted, a hurt one is mended faster. setup
 * fills the rooms again and renews or drops the focus.
 */
#include "ships/hull/ship_subsystems_controller.h"

#include <algorithm>

#include "combat/battle_news.h"
#include "combat/battle_tracking_service.h"
#include "engine/engine.h"
#include "ships/ship_controller.h"

static const RegisterComponent<ShipSubsystemsController> registered;

using enum SubsystemType;

// Both bounds count as Damaged: of 100 hit points, 66 is Functional, 65 and 20 are Damaged, 19 is
// Broken.
SubsystemState SubsystemHitpoints::state() const {
    return ratio() > 0.65f   ? SubsystemState::Functional
           : ratio() >= 0.2f ? SubsystemState::Damaged
                             : SubsystemState::Broken;
}

StatusEffect troubleOf(SubsystemType type, SubsystemState state) {
    if (state == SubsystemState::Functional) return StatusEffect::None;
    const bool isImpaired = state == SubsystemState::Damaged;
    switch (type) {
    case None: break;
    case Engines: return isImpaired ? StatusEffect::ImpairMovement : StatusEffect::DisableMovement;
    case Reactor: return isImpaired ? StatusEffect::ImpairPower : StatusEffect::DisablePower;
    case Weapons: return isImpaired ? StatusEffect::ImpairWeapons : StatusEffect::DisableWeapons;
    case Operations: return isImpaired ? StatusEffect::ImpairOps : StatusEffect::DisableOps;
    }
    return StatusEffect::None;
}

void ShipSubsystemsController::setup() {
    auto most = ship().ship.subsystemsMaxHp();
    for (SubsystemType type : allSubsystems) setSubsystemHp({{type, most[type]}});
    // isBoosted is asked before focus clears the boost, which is then worked out anew.
    focus(isBoosted(focusedRoom) ? focusedRoom : None);  // one that was only mended is whole now
}

void ShipSubsystemsController::setSubsystemHp(const OrderedMap<SubsystemType, int>& most) {
    // The fresh Room takes the place of the old trouble and sparks too, without onStateChanged.
    for (auto [type, max] : most)
        if (type != None) rooms[type] = {.hp = {float(max), float(max)}};
}

void ShipSubsystemsController::applySubsystemDamages(const OrderedMap<SubsystemType, float>& damages, bool isByPlayer) {
    auto* tracking = isByPlayer ? BattleTrackingService::instance() : nullptr;
    for (auto& [type, damage] : damages) {
        if (type == None) continue;
        SubsystemState before = state(type);
        change(type, -damage);
        SubsystemState now = state(type);
        // Help from outside also takes the trouble away that a half mended room would still have.
        if (now < before) rooms[type].trouble = nullptr;
        if (!tracking) continue;
        tracking->session.subsystemDamageDealt += damage;
        // A room that goes from Functional straight to Broken counts as disabled, not as impaired
        // too.
        tracking->session.subsystemsDisabled += before != SubsystemState::Broken && now == SubsystemState::Broken;
        tracking->session.subsystemsImpaired += before == SubsystemState::Functional && now == SubsystemState::Damaged;
    }
    onDamaged.raise();
}

void ShipSubsystemsController::change(SubsystemType type, float by) {
    Room& room = rooms[type];
    if (room.hp.max <= 0) return;
    SubsystemState before = room.hp.state();
    room.hp.current = std::clamp(room.hp.current + by, 0.f, room.hp.max);
    SubsystemState now = room.hp.state();
    // Within one state only the number moves: 60 to 50 of 100 tells nobody, 70 to 60 does.
    if (now == before) return;
    // The old condition goes first. Assigning alone would build the new one while the old still
    // weighs on the unit.
    room.trouble = nullptr;
    if (now != SubsystemState::Functional) room.trouble = std::make_unique<UnitCondition>(ship(), troubleOf(type, now));
    if (now > before) BattleNews::current().onSubsystemWorse.raise(ship(), type, now);
    showTrouble(type);
    onStateChanged.raise(type, before, now);
}

void ShipSubsystemsController::showTrouble(SubsystemType type) {
    // Where the rooms lie, from the stern to the bow, in halves of the hull.
    static constexpr PerValue<SubsystemType, float> places{0.f, -0.7f, -0.3f, 0.5f, 0.1f};
    // With an extent of 20 along the hull, a place of 0.5 lies 10 units from the middle towards
    // the bow.
    const Vector3 extent = ship().extent();
    const fx::Setting above{.position = {0, 0, places[type] * extent.z}, .on = ship().object(), .extent = extent};
    const SubsystemState now = state(type);
    LastingEffect& sparks = rooms[type].sparks;
    sparks = {};
    if (now == SubsystemState::Functional) return;
    // Played on top of the lasting effect below, and not kept in the room.
    if (now == SubsystemState::Broken) engine().effects.play("subsystem_out", above);
    sparks = LastingEffect(
        engine().effects.play(now == SubsystemState::Broken ? "subsystem_broken" : "subsystem_damaged", above));
}

/// A boost is the room's trouble turned round, but for the modules of a driven reactor, which run hot all the same.
static UnitCondition::Changes boostOf(SubsystemType type, float rate) {
    auto changes = UnitCondition::changesOf(troubleOf(type, SubsystemState::Damaged));
    // The negative factors turn a loss into a gain: -0.4 times -0.65 at rate 1 gives 0.26. The two
    // reloads are set outright instead of scaled, and other stats keep the amount that the trouble
    // has.
    for (auto& [stat, amount] : changes) switch (stat) {
        case BuffType::ForwardSpeed:
        case BuffType::RotateSpeed: amount *= -0.65f * rate; break;
        case BuffType::ApRegen: amount *= -rate; break;
        case BuffType::WeaponSpeed: amount *= -0.25f * rate; break;
        case BuffType::TurretDamage:
        case BuffType::TurretRange:
        case BuffType::TurretAccuracy: amount *= -0.5f * rate; break;
        case BuffType::WeaponReload: amount = -0.35f * rate; break;
        case BuffType::TurretReload: amount = -0.2f * rate; break;
        default: break;
        }
    return changes;
}

void ShipSubsystemsController::focus(SubsystemType type) {
    boost.clear();
    focusedRoom = type;
    // A room that is not whole keeps the focus without a boost, and repair favours it.
    if (type == None || of(type).current < of(type).max) return;
    for (auto [stat, amount] : boostOf(type, ship().ship.getSubsystemsBoost() * superBoostMultiplier))
        boost.emplace_back(ship().buffController(), stat).set(amount);
}

void ShipSubsystemsController::onFrame(float) {
    // The beat runs on while repairOff is held, so lost seconds are not made up.
    if (ship().isDeadOrDestroyed() || !nextRepair.every(1, clock())) return;
    if (!repairOff.held()) repair();
}

void ShipSubsystemsController::repair() {
    // The rate is a part of the maximum for each second: 0.02 of 200 gives 4, and a focus
    // multiplier of 2 would make it 8.
    float rate = ship().ship.getSubsystemsRepair() * ship().buff(BuffType::SubsystemRepair);
    for (SubsystemType type : allSubsystems) {
        const SubsystemHitpoints& room = of(type);
        if (room.current < room.max)
            change(type, room.max * rate * (type == focusedRoom && !isBoosted(type) ? repairFocusMultiplier : 1));
    }
}
