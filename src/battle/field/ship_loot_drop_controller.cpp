/*
 * Decides what a ship will leave behind and drops it when her secondary explosion starts. The loot
 * is rolled in setup, long before it may be needed, and waits in a list until the loss, when it
 * falls out piece by piece or goes into one bundle. Either way the list is emptied, so the same
 * loot cannot drop twice.
 */
#include "battle/field/ship_loot_drop_controller.h"

#include "battle/field/pickup_bundle_controller.h"
#include "battle/field/pickup_controller.h"
#include "combat/battle_tracking_service.h"
#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/physics/collider.h"
#include "foundation/scenes/scene_loading_service.h"
#include "ships/ship_controller.h"

static const RegisterComponent<ShipLootDropController> registered;

/// Seconds in which nobody can take what has just fallen out of a wreck, and how far it scatters.
static constexpr float untouchable = 1.5f, scatter = 4;

void ShipLootDropController::onCreate() {
    object()
        .getInParents<ShipController>(Which::All)
        ->onSecondaryExplosionStart.subscribe(*this, &ShipLootDropController::onUnitLost);
}

void ShipLootDropController::onStart() {
    // A loadout that was set up earlier takes precedence over the one in the ship's record.
    if (!loadout) setup(object().getInParents<ShipController>(Which::All)->ship.lootLoadout);
}

void ShipLootDropController::setup(const Loot& loot) {
    loadout = SceneLoadingService::isOutlawsOneShotContext()
                  ? loot
                  : replaceItemDropsWithMoney(loot, Loot::OneShotItemToMoneyChance);
    // A new setup replaces the earlier rolls instead of adding to them.
    rolled.clear();
    for (auto& [name, item] : loadout->items)
        for (int i = 0; i < item.count; ++i) {
            // Copies are rolled one by one: a count of 3 at a chance of 0.5 gives anything from
            // none to three. Names without a template are passed over.
            if (!Random::chance(item.chance) || !engine().templates.find(name)) continue;
            rolled.push_back({name});
            if (name == Loot::turretPickup)
                rolled.back().rarity = Loot::Turret::rollRarity(item.minRarity.value_or(ItemRarity::Common));
        }
}

void ShipLootDropController::onUnitLost() {
    // A ship can be lost before her start has run; without this call the loadout read below might
    // be empty.
    onStart();
    if (!loadout->dropOnDeath) return;
    onDropAllItems.raise();
    if (loadout->dropAsBundle) dropAllItemsAsBundle();
    else dropAllItems();
}

Loot ShipLootDropController::replaceItemDropsWithMoney(const Loot& loot, float chance) {
    Loot result = loot;
    int replaced = 0;
    // The chance is rolled once per entry, and erase returns 1 however large the entry's count is,
    // so a turret entry of 3 adds just 1 to the money.
    for (const char* item : {Loot::turretPickup, Loot::modulePickup})
        if (result.items.contains(item) && Random::chance(chance)) replaced += result.items.erase(item);
    if (!replaced) return result;
    logInfo("ShipLootDropController - replaced " + std::to_string(replaced) + " items with money!");
    // Has to be asked before the next line, since the index operator creates a missing entry. Only
    // a new entry gets a chance of 1; an existing one keeps its own.
    bool hadMoney = result.items.contains(Loot::moneyPickup);
    Loot::Item& money = result.items[Loot::moneyPickup];
    if (!hadMoney) money.chance = 1;
    money.count += replaced;
    money.minRarity.reset();
    return result;
}

void ShipLootDropController::dropAllItems() {
    // All pieces are in the scene before the first event is raised.
    for (PickupController* pickup : dropAllItems(transform().position(), std::exchange(rolled, {})))
        onDropItem.raise(*pickup);
}

void ShipLootDropController::dropAllItemsAsBundle() {
    if (rolled.empty()) return;
    scene()
        .instantiate("pickup_bundle", {.position = transform().position()})
        .require<PickupBundleController>()
        .setup(std::exchange(rolled, {}));
}

std::vector<PickupController*> ShipLootDropController::dropAllItems(Vector3 point, const std::vector<LootDrop>& drops) {
    std::vector<PickupController*> dropped;
    for (const LootDrop& drop : drops) {
        Vector2 aside = Random::inCircle(scatter);
        SceneObject& object =
            Engine::current().scene().instantiate(drop.pickup, {.position = point + Vector3{aside.x, 0, aside.y}});
        auto& pickup = object.require<PickupController>();
        // Set before the tracking event below, so that its listeners see the rolled rarity.
        pickup.rarity = drop.rarity;
        auto& hull = object.require<Collider>();
        hull.setEnabled(false);
        after(hull, untouchable, [&hull] { hull.setEnabled(true); });
        if (auto* tracking = BattleTrackingService::instance()) tracking->onItemDropped.raise(pickup);
        dropped.push_back(&pickup);
    }
    return dropped;
}
