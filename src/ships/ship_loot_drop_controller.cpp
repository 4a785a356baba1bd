/*
 * Decides what a unit leaves behind and scatters it around the wreck. The loot table is rolled
 * once into a list of template names, either by a call to setup before the start or from the
 * unit's own record at the start. The secondary explosion then only spawns that list. Outside
 * one-shot runs the table first goes through the replacement by money, so the rolls see the
 * changed table.
 */
#include "ships/ship_loot_drop_controller.h"

#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/physics/collider.h"
#include "foundation/scenes/scene_loading_service.h"
#include "foundation/timing/timing_extensions.h"
#include "ships/pickup_controller.h"
#include "ships/ship_controller.h"

static const RegisterComponent<ShipLootDropController> registered;

/// Seconds in which nobody can take what has just fallen out of a wreck, and how far it scatters.
static constexpr float untouchable = 1.5f, scatter = 4;

void ShipLootDropController::onStart() {
    auto& unit = *object().getInParents<ShipController>(Which::All);
    // A table that was given before the start wins: isSet keeps the record from replacing it and
    // rolling again.
    if (!isSet) setup(unit.ship.lootLoadout);
    unit.onSecondaryExplosionStart.subscribe(*this, [this] {
        if (loadout.dropOnDeath) dropAllItems();
    });
}

void ShipLootDropController::setup(const Loot& loot) {
    isSet = true;
    loadout = SceneLoadingService::isOutlawsOneShotContext() ? loot : replaceItemDropsWithMoney(loot, Loot::OneShotItemToMoneyChance);
    pickups.clear();
    for (auto& [name, item] : loadout.items)
        for (int i = 0; i < item.count; ++i)
            if (Random::chance(item.chance)) pickups.push_back(name);
}

Loot ShipLootDropController::replaceItemDropsWithMoney(const Loot& loot, float chance) {
    Loot result = loot;
    int replaced = 0;
    for (const char* item : {Loot::turretPickup, Loot::modulePickup})
        if (result.items.contains(item) && Random::chance(chance)) replaced += result.items.erase(item);
    if (!replaced) return result;
    bool hadMoney = result.items.contains(Loot::moneyPickup);
    // The subscript creates the entry when the table has no money, so its presence has to be
    // checked before. Only a new entry gets chance 1, an old one keeps its own; with both kinds
    // erased, the count grows by 2.
    Loot::Item& money = result.items[Loot::moneyPickup];
    if (!hadMoney) money.chance = 1;
    money.count += replaced;
    money.minRarity.reset();
    return result;
}

void ShipLootDropController::dropAllItems() {
    // The list is emptied before the loop runs, so a second call drops nothing.
    for (const std::string& name : std::exchange(pickups, {})) {
        if (!engine().templates.find(name)) {
            logWarning("no pickup " + name);
            continue;
        }
        Vector2 aside = Random::inCircle(scatter);
        SceneObject& pickup = scene().instantiate(name, {.position = transform().position() + Vector3{aside.x, 0, aside.y}});
        if (auto* item = pickup.get<PickupController>(); item && item->kind == PickupKind::Turret)
            item->rarity = Loot::Turret::rollRarity(loadout.items[name].minRarity.value_or(ItemRarity::Common));
        if (Collider* hull = pickup.get<Collider>()) {
            hull->setEnabled(false);
            TimingExtensions::postDelayed(*hull, [hull] { hull->setEnabled(true); }, untouchable);
        }
        onDropItem.raise(pickup);
    }
}
