/*
 * Holds a unit's weapons while it is disguised, and later takes the disguise off. The ejection
 * runs as a routine that throws off one panel after another. The full reveal waits for it, then
 * changes the loadouts, releases the weapons and swaps the hidden parts for the revealed ones.
 */
#include "weapons/weapon_disguise_controller.h"

#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/physics/rigid_body.h"
#include "foundation/effects/destroy_by_time.h"
#include "ships/ship_controller.h"

static const RegisterComponent<WeaponDisguiseController> registered;

void WeaponDisguiseController::fields(Fields& f) {
    f("disableWeaponsOnStart", disableWeaponsOnStart);
    f("disguisedParts", disguisedParts);
    f("hiddenParts", hiddenParts);
    f("revealedParts", revealedParts);
    f("durationPerEject", durationPerEject);
    f("forceMin", forceMin);
    f("forceMax", forceMax);
    f("ejectEffect", ejectEffect);
    f("ejectSound", ejectSound);
    f("spawnNewLoadouts", spawnNewLoadouts);
    f("newAmmoLoadout", newAmmoLoadout);
    f("newTurretLoadout", newTurretLoadout);
}

/// Nobody fires through his mask: whoever comes to fight has left it at home.
void WeaponDisguiseController::onStart() {
    if (disableWeaponsOnStart) toggleWeapons(false);
    else if (disguisedParts && require<ShipController>().faction() == Faction::Enemy) disguisedParts->destroy();
    if (revealedParts) revealedParts->setActive(false);
    if (hiddenParts) hiddenParts->setActive(true);
}

void WeaponDisguiseController::toggleWeapons(bool isEnabled) {
    auto& unit = require<ShipController>();
    for (Holds* weapons : {&unit.weaponsOff, &unit.turretsOff}) weapons->set(*this, !isEnabled);
}

Routine WeaponDisguiseController::ejectDisguises() {
    // An ejection under way is replaced. Panels already thrown off are no longer children of
    // `disguisedParts`, so the new routine takes up only the rest.
    ejection.stop();
    return ejection = throwOffPanels();
}

Routine WeaponDisguiseController::throwOffPanels() {
    const std::vector<SceneObject*> panels = disguisedParts ? disguisedParts->children() : std::vector<SceneObject*>();
    // Throwing off a panel changes the list of children, so the loop needs its own. Handles let it
    // skip panels that vanish during the waits.
    const std::vector<Handle<SceneObject>> left(panels.begin(), panels.end());
    for (Handle<SceneObject> panel : left) {
        // The first panel goes at once: five panels at 0.1 s take 0.4 s in all.
        if (panel != left.front()) co_await seconds(durationPerEject);
        if (panel) throwOff(*panel);
    }
    if (!left.empty()) onDisguiseEjected.raise();
}

/// A panel flies away from the hull, and up.
void WeaponDisguiseController::throwOff(SceneObject& panel) {
    constexpr float tumbling = 90;
    const Vector3 place = panel.transform.position(), aside = normalized(place - transform().position());
    // Beside the unit instead of below it, the panel no longer moves along with the hull.
    panel.setParent(object().parent());
    auto& body = panel.require<RigidBody>();
    // This comes before the push, because forces do not move a kinematic body.
    body.kinematic = false;
    body.push(normalized(aside + upward) * Random::real(forceMin, forceMax));
    body.setAngularVelocity(Random::onSphere(tumbling));
    if (!ejectEffect.empty()) engine().effects.play(ejectEffect, {.position = place});
    if (!ejectSound.empty()) engine().sound.play(ejectSound, {.position = place});
    if (auto* end = panel.get<DestroyByTime>()) end->setEnabled(true);
}

Routine WeaponDisguiseController::ejectDisguisesAndSpawnWeapons(std::optional<Ship> record) {
    // If the ejection reports false, weapons, loadouts and parts stay as they are.
    if (!co_await ejectDisguises()) co_return;
    if (spawnNewLoadouts) spawnWeapons(record);
    toggleWeapons(true);
    if (revealedParts) revealedParts->setActive(true);
    if (hiddenParts) hiddenParts->setActive(false);
}

/// The unit gets its weapons, but no modules are left.
void WeaponDisguiseController::spawnWeapons(const std::optional<Ship>& record) {
    auto& unit = require<ShipController>();
    const bool hasAmmo = record && !record->ammoLoadout.empty();
    unit.ship.ammoLoadout = hasAmmo ? record->ammoLoadout : newAmmoLoadout;
    // A record's turrets count even if there are none, while an empty `newTurretLoadout` leaves
    // the unit its own. Ammo differs: an empty record falls back to `newAmmoLoadout`.
    if (record) unit.ship.turretLoadout = record->turretLoadout;
    else if (!newTurretLoadout.empty()) unit.ship.turretLoadout = newTurretLoadout;
    unit.ship.abilityLoadout.clear();
    // Raised last, so that listeners find the finished loadouts.
    unit.onSetup.raise();
}
