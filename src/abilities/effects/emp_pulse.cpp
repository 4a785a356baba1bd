/*
 * Strikes each given ship in turn: room damage if there is any, a shove away from the middle, then
 * a stun, and for the player's primary unit also a notice and dark displays. The stun and the
 * darkness are routines that hold their state in locals for as long as they wait.
 */
#include "abilities/effects/emp_pulse.h"

#include "combat/battle_news.h"
#include "combat/battle_view.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "ships/ship_controller.h"

/// In the middle of the pulse: the push in units a second, the spin in degrees a second.
static constexpr float strongestPush = 9, strongestSpin = 14;

/// Each pulse holds the ship for itself, so that each of several ends by itself.
static Routine stun(ShipController& unit, float duration) {
    // The stun is tied to this local, which lives until the wait below is over.
    const Scope outage;
    unit.stun(outage);
    int arcs = unit.engine().effects.play("emp_stunned", {.on = unit.object(), .extent = unit.extent()});
    co_await seconds(duration);
    unit.engine().effects.stop(arcs);
}

static Routine darken(ShipController&, float duration) {
    Hold dark(BattleView::current().displaysOff);
    co_await seconds(duration);
}

void EmpPulse::push(ShipController& unit) const {
    Vector3 way = unit.transform().position() - position;
    way.y = 0;
    // Falls evenly from 1 in the middle to 0 at the radius: 10 units off with a radius of 40 gives
    // 0.75, so a push of 6.75 and a spin of 10.5 either way. The clamp keeps ships beyond the
    // radius from being pulled in.
    float strength = std::clamp(1 - length(way) / radius, 0.f, 1.f);
    unit.shove(normalized(way) * strongestPush * strength,
               {0, strongestSpin * strength * (Random::chance(0.5f) ? 1.f : -1.f), 0});
}

void EmpPulse::show() const {
    constexpr float effectReach = 22;
    Engine& engine = Engine::current();
    engine.effects.play("emp_blast", {.position = position, .scale = radius / effectReach});
    engine.sound.play("Sound/emp_blast", {.position = position});
}

void EmpPulse::strike(const std::vector<ShipController*>& units) const {
    for (ShipController* unit : units) {
        if (maxSubsystemDamage > 0)
            unit->onSubsystemDamageReceived(
                DamageUtils::calculateSubsystemDamage(minSubsystemDamage, maxSubsystemDamage, {}, 1), isPlayerOwned);
        push(*unit);
        stun(*unit, disableTime);
        if (!unit->isPlayerPrimaryUnit) continue;
        unit->engine().effects.play("emp_blast_aboard", {.on = unit->object()});
        BattleNews::current().onNotice.raise(unit->weaponsOff.held() ? "msg_blackout_unarmed" : "msg_blackout",
                                             disableTime);
        if (blackout > 0) darken(*unit, blackout);
    }
}
