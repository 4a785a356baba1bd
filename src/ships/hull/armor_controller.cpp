/*
 * Keeps the hit points of a ship's four sides and shows blows to them on a ring around the hull.
 * `setup` has to fill the sides first, as until then all of them count as broken. A hit then goes
 * through `getClosestArmorSector` to `applyDamage`, which wears the side down, calls `breakOff`
 * the first time it breaks, starts a light routine and reports the change. Each side has at most
 * one such routine, and it draws through `showRing`.
 */
#include "ships/hull/armor_controller.h"

#include <algorithm>

#include "combat/battle_chatter_service.h"
#include "engine/data/enum_values.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/engine.h"
#include "ships/ship_controller.h"

static const RegisterComponent<ArmorController> registered;

/// What a ship of the player's gains in speed and turning for each broken side.
static constexpr float buffPerBrokenArmor = 0.075f;
static const Vector4 brokenColour{1, 0.35f, 0.38f, 1}, wholeColour{0.45f, 0.82f, 0.96f, 1};
/// A ring that was struck lights up and sinks, and after a while glows once more. In seconds.
static constexpr float litOpacity = 0.5f, firstFade = 50 / 60.f, secondGlowAfter = 1.5f, secondFade = 1;
static constexpr int flickers = 10;
static constexpr double flickerSeconds = 0.5;
/// In radii of the ship: how far out the ring lies, and how wide it is on the strongest side.
static constexpr float ringRadius = 1.15f, ringWidth = 0.09f;

float ArmorController::resistance() const {
    return std::clamp(ship().ship.getArmorDmgResist() * ship().buff(BuffType::ArmorDmgResist), 0.f, 1.f);
}

// Refills the hit points but leaves `hasBroken` and `brokenPaid` alone: a side that breaks again
// after a refill has no second break effect and brings no second gain in speed.
void ArmorController::setup() {
    const Ship& record = ship().ship;
    float share = ship().buff(BuffType::ArmorHpMax);
    // The values stand in the order of `ArmorSide`.
    const PerValue<ArmorSide, float> most{record.getArmorMaxHpForward(), record.getArmorMaxHpBack(),
                                          record.getArmorMaxHpLeft(), record.getArmorMaxHpRight()};
    for (ArmorSide side : valuesOf<ArmorSide>()) {
        sectors[side] = {side, most[side] * share, most[side] * share};
        // Told side by side, so a listener to the first event still finds the old values in the
        // later sides.
        onArmorHpUpdated.raise(sectors[side]);
    }
    if (ShipBuffController* store = ship().buffController())
        store->changed.subscribe(*this, [this](BuffType type) {
            if (type == BuffType::ArmorHpMax || type == BuffType::ArmorDmgResist) setup();
        });
}

static constexpr PerValue<ArmorSide, Vector3> directions{forward, -forward, -rightward, rightward};

// The middle of that side's face of the hull's box, in the world.
Vector3 ArmorController::placeOf(const ArmorSector& sector) const {
    return ship().transform().toWorld(directions[sector.side] * ship().extent());
}

/// Of equally near sides it gives the first.
ArmorSector* ArmorController::getClosestArmorSector(Vector3 point) {
    // Measured in the ship's own space to the middles of the faces, not to the faces themselves.
    // With half sizes of 10, 2 and 40, a hit at (9, 0, 25) is 25 from the middle of the right face
    // but 17.5 from that of the front, and so strikes the front.
    Vector3 half = ship().extent(), local = ship().transform().toLocal(point);
    return &*std::ranges::min_element(
        sectors, {}, [&](const ArmorSector& sector) { return distance(directions[sector.side] * half, local); });
}

bool ArmorController::applyDamage(ArmorSector& sector, float damage, bool showIndicator, bool spawnBreakEffect) {
    // A broken side takes nothing more, so true comes only from the blow that broke it.
    if (sector.isBroken()) return false;
    // What exceeds the hit points is lost here: 50 on a side with 30 left gives 0.
    sector.currentHitPoints = std::clamp(sector.currentHitPoints - damage, 0.f, sector.maxHitPoints);
    Plate& plate = plates[sector.side];
    // The exchange runs only once the side is broken; a lighter blow must not set the flag.
    bool breaksOff = sector.isBroken() && !std::exchange(plate.hasBroken, true);
    if (breaksOff) breakOff(sector, spawnBreakEffect);
    if ((breaksOff || showIndicator) && running()) {
        // The old light has to end first, or two routines would set the same ring in turn.
        plate.light.stop();
        plate.light = breaksOff ? flicker(sector.side) : glow(sector.side);
    }
    onArmorHpUpdated.raise(sector);
    return sector.isBroken();
}

void ArmorController::breakOff(const ArmorSector& sector, bool spawnBreakEffect) {
    if (spawnBreakEffect) {
        Vector3 place = placeOf(sector);
        engine().effects.play("armour_break",
                              {.position = place, .rotation = looking(place - ship().transform().position())});
        engine().sound.play("Sound/armor_break", {.position = place});
    }
    if (ship().isPlayerPrimaryUnit)
        BattleChatterService::play({ChatterInfo::Speaker::PlayerShip, ChatterInfo::Situation::OwnArmorDestroyed}, 1, 5);
    ShipBuffController* store = ship().buffController();
    // Counts all broken sides, also those that never had armour. If a ship has none at the back,
    // the first side to break pays for two, 0.15. Sides that broke while the ship was not the
    // player's are made up for in the same way.
    int unpaid = int(std::ranges::count_if(sectors, &ArmorSector::isBroken)) - brokenPaid;
    if (!store || !ship().isPlayerOwned() || unpaid <= 0) return;
    brokenPaid += unpaid;
    for (BuffType type : {BuffType::ForwardSpeed, BuffType::RotateSpeed})
        store->applyBuff(type, buffPerBrokenArmor * float(unpaid), BuffUpdateMethod::Add);
}

Routine ArmorController::glow(ArmorSide side) {
    auto fade = [this, side](float part) { showRing(side, litOpacity * (1 - part)); };
    // Lights the ring at once, at 0.5. It fades in 0.83 seconds, stays dark for 0.67, and glows
    // again from 1.5 to 2.5 seconds after the blow.
    fade(0);
    co_await over(*this, firstFade, fade);
    co_await seconds(secondGlowAfter - firstFade);
    co_await over(*this, secondFade, fade);
}

Routine ArmorController::flicker(ArmorSide side) {
    // `part` is cut into 20 slices of 25 milliseconds, dark and lit by turns. At 1 the result is
    // even, so the ring ends dark.
    co_await over(*this, flickerSeconds,
                  [this, side](float part) { showRing(side, int(part * flickers * 2) % 2 ? litOpacity : 0); });
}

/// An arc beside the ship, thicker where it has more armour.
void ArmorController::showRing(ArmorSide side, float opacity) {
    Handle<RingRenderer>& ring = plates[side].ring;
    if (!ring)
        ring = scene()
                   .instantiate("armor_ring", {.rotation = looking(directions[side]), .parent = &object()})
                   .get<RingRenderer>();
    const ArmorSector& sector = sectors[side];
    // A side without armour never shows, which also keeps the two divisions below from dividing by
    // zero.
    ring->setEnabled(opacity > 0 && sector.maxHitPoints > 0);
    if (!ring->enabled()) return;
    float strongest = std::ranges::max(sectors, {}, &ArmorSector::maxHitPoints).maxHitPoints;
    ring->radius = ship().radius() * ringRadius;
    // At a radius of 10, a side with half the armour of the strongest gets a width of 0.45 instead
    // of 0.9.
    ring->width = ship().radius() * ringWidth * sector.maxHitPoints / strongest;
    ring->colour = glm::mix(brokenColour, wholeColour, sector.currentHitPoints / sector.maxHitPoints);
    // Comes after the mix, which sets the opacity to 1.
    ring->colour.a = opacity;
}

float ArmorController::indicatorOpacity(ArmorSide side) const {
    const Handle<RingRenderer>& ring = plates[side].ring;
    // A ring that is switched off keeps its last opacity, so that alone would not do.
    return ring && ring->enabled() ? ring->colour.a : 0;
}

void ArmorController::onDisable() {
    for (Plate& plate : plates) {
        plate.light.stop();
        // A light stopped halfway would leave its ring glowing.
        if (plate.ring) plate.ring->setEnabled(false);
    }
}
