/*
 * Throws claws at a ship when the trap takes effect, then slows it and pulls it in. The nearest
 * hostile ship within the rope's length is chosen once, whoever set the trap off, and each claw
 * runs its own routine against it: wait its turn, fly, strike, hold. The routines ask again after
 * their waits whether the ship still exists, because it may be gone by then.
 */
#include <algorithm>

#include "battle/field/claw.h"
#include "battle/field/trap_controller.h"
#include "engine/engine.h"
#include "engine/time/game_timer.h"
#include "ships/conditions/unit_condition.h"
#include "ships/ship_controller.h"
#include "weapons/in_area.h"

/// An anchor with claws on ropes. It throws them at the nearest hostile ship, and draws that in for a while.
class GrappleTrapController : public TrapController {
public:
    /// How many claws, how far they fly, and for how many seconds they hold.
    int attackCount = 2;
    float ropeLength = 60, effectDuration = 5;
    /// How strongly each claw draws, in units a second each second, and by how much it slows the ship down.
    float force = 1.5f, penaltyMultiplier = 1;

    void fields(Fields& f) override {
        TrapController::fields(f);
        f("attackCount", attackCount);
        f("ropeLength", ropeLength);
        f("effectDuration", effectDuration);
        f("force", force);
        f("penaltyMultiplier", penaltyMultiplier);
    }

protected:
    void onApplyTrapEffect(ShipController*, Vector3) override {
        const Vector3 here = transform().position();
        std::vector<ShipController*> prey = InArea(here, ropeLength).units;
        std::erase_if(prey, [&](const ShipController* unit) {
            return unit->unitType != UnitType::Ship || !isHostile(unit->faction(), faction());
        });
        // For an empty list min_element returns the end, which must not be dereferenced.
        if (prey.empty()) return;
        auto away = [&](const ShipController* unit) { return distance(unit->transform().position(), here); };
        ShipController* nearest = *std::ranges::min_element(prey, {}, away);
        for (int i = 0; i < attackCount; ++i) seize(nearest, i);
    }

private:
    Routine seize(Handle<ShipController> unit, int turn) {
        constexpr float clawSpeed = 70, interval = 0.15f;
        // Claw 0 goes at once, claw 1 after 0.15 seconds.
        co_await seconds(interval * float(turn));
        if (!unit) co_return;
        Claw claw(object());
        // The spot is kept in the ship's own coordinates, so the claw stays on the same place of
        // the hull while the ship moves and turns.
        const Vector3 from = claw.place(), spot = unit->transform().toLocal(unit->nearestHull(transform().position()));
        // The flight time is fixed at the throw: 35 units at 70 a second take half a second.
        co_await over(*this, distance(from, unit->transform().position()) / clawSpeed, [&](float part) {
            if (unit) claw.moveTo(mix(from, unit->transform().toWorld(spot), part));
        });
        if (!unit || unit->isDeadOrDestroyed()) co_return;
        engine().effects.play("grapple_hit", {.position = claw.place(), .rotation = looking(from - claw.place())});
        engine().sound.play("Sound/missile_claw_explosion", {.position = claw.place()});
        // `held` lives until this routine ends. A penaltyMultiplier of 0.5 makes both slowdowns
        // -0.2 and leaves the extra damage at 0.2.
        const UnitCondition held(*unit, {{BuffType::ForwardSpeed, -0.4f * penaltyMultiplier},
                                         {BuffType::RotateSpeed, -0.4f * penaltyMultiplier},
                                         {BuffType::BaseDamageReceived, 0.2f}});
        const GameTimer end(clock(), effectDuration);
        while (!end.isDue(clock()) && unit && !unit->isDeadOrDestroyed() && !isAlreadyDestroyed()) {
            claw.moveTo(unit->transform().toWorld(spot));
            Vector3 way = transform().position() - unit->transform().position();
            // Within explosionRadius the pull stops, but the hold goes on.
            if (length(way) > explosionRadius) unit->shove(normalized(way) * force * float(Clock::frameSeconds));
            co_await physicsStep();
        }
    }
};
static const RegisterComponent<GrappleTrapController> registered;
