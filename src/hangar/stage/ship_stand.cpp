/*
 * Keeps the ship on the stand in step with its saved record. show() spawns a new object only when
 * the prefab name changes, and otherwise sets up the one that stands there. The guns are spawned
 * anew only for another ship, or when the loadout differs from the one kept in `mounted`. A gun on
 * trial is remembered by its slot in triedOut and taken off before the next is shown. A ship has
 * to stand before tryOut(), pointOut() or showKillboxes() is called.
 */
#include "hangar/stage/ship_stand.h"

#include <algorithm>

#include "engine/drawing/model_renderer.h"
#include "engine/effects/effect_player.h"
#include "engine/scene/scene.h"
#include "foundation/records/turret.h"
#include "ships/ship_controller.h"
#include "weapons/turrets/ship_turrets_manager.h"
#include "weapons/turrets/turret_effects.h"

static const RegisterComponent<ShipStand> registered;

void ShipStand::fields(Fields& f) {
    f("spawnEffect", spawnEffect);
    f("gunEffect", gunEffect);
    f("outline", outline);
}

void ShipStand::show(const Ship& ship) {
    takeOff();
    bool isAnother = !shown || shown->ship.prefabName != ship.prefabName;
    if (isAnother) {
        if (shown) shown->object().destroy();
        shown = scene().instantiate(ship.prefabName, {.parent = &object()}).require<ShipController>();
    }
    shown->setup(ship);
    if (isAnother) shown->convertToHangarMode();
    // Compares mount by mount, in order: two different guns that change places count as a change,
    // while a difference in other fields of an item does not.
    auto isSame = [](auto& a, auto& b) { return a.itemId == b.itemId && a.prefabName == b.prefabName; };
    if (isAnother || !std::ranges::equal(mounted, ship.turretLoadout, isSame))
        shown->require<ShipTurretsManager>().spawnTurrets();
    mounted = ship.turretLoadout;
    if (!isAnother) return;
    play(spawnEffect, object());
    onShipSpawn.raise(*shown);
}

void ShipStand::play(const std::string& effect, SceneObject& at) {
    if (effect.empty()) return;
    // Created inactive, so that the player has its effect and settings before it wakes.
    auto& player = scene().create(effect, {.parent = &at, .active = false}).add<EffectPlayer>();
    player.effect = effect;
    player.destroysObject = true;
    player.object().setActive(true);
}

void ShipStand::tryOut(const Turret& turret, int slot) {
    takeOff();
    shown->require<ShipTurretsManager>().spawnTurret(turret, slot);
    play(gunEffect, *shown->turretSpawns().at(size_t(slot)));
    triedOut = slot;
}

void ShipStand::takeOff() {
    // The slot is cleared as it is read, so a second call in a row does nothing.
    int slot = std::exchange(triedOut, -1);
    if (shown && slot >= 0) shown->require<ShipTurretsManager>().refreshTurretSpawn(slot);
}

void ShipStand::pointOut(int slot) {
    auto& mounts = shown->turretSpawns();
    for (size_t i = 0; i < mounts.size(); ++i)
        if (auto* gun = mounts[i]->getInChildren<ModelRenderer>())
            gun->outline = int(i) == slot ? outline : Colour(0, 0, 0, 0);
}

void ShipStand::showKillboxes(bool isShown, int slot) {
    constexpr float arcStrength = 4;  // here nothing else lies on the ice
    auto& mounts = shown->turretSpawns();
    for (size_t i = 0; i < mounts.size(); ++i)
        if (auto* gun = mounts[i]->getInChildren<TurretEffects>()) {
            gun->arcStrength = arcStrength;
            // When isShown is false, the arcs of all guns go off, whatever the slot. With slot 2,
            // mount 2 shows its arc and the others lose theirs.
            gun->visualizeFiringArc(isShown && (slot < 0 || int(i) == slot));
        }
}
