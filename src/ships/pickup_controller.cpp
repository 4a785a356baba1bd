/*
 * Lets a pickup drift over the ice and hands its content to the first living ship that touches it.
 * onContactEnter sorts out triggers, wrecks and units of other types, then marks the pickup as
 * taken, calls give, raises onPickupConsumed and destroys the object, in that order. give draws
 * one amount and chooses the effect by kind. Turrets and modules go both into the mission's
 * rewards, when a mission runs, and into the player's saved items.
 */
#include "ships/pickup_controller.h"

#include "battle/battle_chatter_service.h"
#include "battle/battle_tracking_service.h"
#include "battle/mission_config_service.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/physics/collider.h"
#include "foundation/defaults_service.h"
#include "foundation/records/ability.h"
#include "foundation/records/owned_items.h"
#include "foundation/records/turret.h"
#include "foundation/saves/prefs_service.h"
#include "ships/ship_aux_power_controller.h"
#include "ships/ship_controller.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<PickupController> registered;

/// So often, once a second, a repair kit mends the hull.
static constexpr int repairSteps = 10;

void PickupController::fields(Fields& f) {
    f("kind", kind), f("minAmount", minAmount), f("maxAmount", maxAmount), f("rarity", rarity), f("pickup", pickup), f("sound", sound);
}

void PickupController::onStart() {
    drift = Vector3{Random::real(-1, 1), 0, Random::real(-1, 1)} * pickup.initialSpeed;
    // The two axes are drawn apart, so a diagonal is longer than either: an initialSpeed of 2 can
    // give almost 2.83. Whatever exceeds maxSpeed is shortened to it and keeps its direction.
    if (length(drift) > pickup.maxSpeed) drift = normalized(drift) * pickup.maxSpeed;
    spin = {pickup.getRandomSpinValue(), pickup.getRandomSpinValue(), pickup.getRandomSpinValue()};
}

/// What fell above or below the ice settles on it.
void PickupController::onPhysicsStep(float seconds) {
    Vector3 place = transform().position() + drift * seconds;
    // The goal shares x and z with the new place, so only the height is drawn towards 0 and the
    // drift goes on unhindered.
    transform().setPosition(follow(place, {place.x, 0, place.z}, sinking, 1, seconds));
    transform().setRotation(fromAngles(spin * seconds) * transform().rotation());
}

void PickupController::onContactEnter(const Contact& contact) {
    auto* unit = contact.other.isTrigger ? nullptr : contact.other.object().getInParents<ShipController>();
    if (!running() || isTaken || !unit || unit->unitType != UnitType::Ship || unit->isDeadOrDestroyed()) return;
    // Set before anything is given, so that a further contact, such as one with another collider
    // of the same ship, gives nothing again.
    isTaken = true;
    if (!sound.empty()) engine().sound.play("Sound/" + sound, {.position = transform().position()});
    give(*unit);
    onPickupConsumed.raise(*unit);
    if (unit->isPlayerPrimaryUnit) {
        if (auto* tracking = BattleTrackingService::instance()) ++tracking->session.pickupsCollected;
        BattleChatterService::playAny(ChatterInfo::Situation::ItemPickedUp);
    }
    object().destroy();
}

/// All of one kind come as one reward.
static void reward(ResourceType type, int amount) {
    auto* mission = MissionConfigService::instance();
    if (!mission || amount <= 0) return;
    auto& rewards = mission->missionConfig.rewards;
    auto known = std::ranges::find(rewards, type, &Reward::type);
    // Both ends grow by the same amount: a known reward of 100 to 200 becomes 130 to 230 after a
    // find of 30.
    if (known == rewards.end()) rewards.emplace_back(type, amount, 1.f, true, true);
    else known->minAmount += amount, known->maxAmount += amount;
}

/// A new one of a kind of the catalogue, for the hangar.
template <class Item> static Item fresh(const Item& kind) {
    Item item = kind;
    item.shipPrefabName.clear();
    // The new id comes before the copy into the rewards, so the reward and the item returned for
    // the hangar carry the same one.
    item.itemId = newItemId();
    item.display.isNew = true;
    if (auto* mission = MissionConfigService::instance()) mission->missionConfig.rewards.push_back(Reward::item(item));
    return item;
}

// The first step comes before the first wait, and the conditions are asked again before each one.
// An amount of 5 thus mends at most 50 hit points, and less when the hull is full or the ship dies
// first.
static Routine repair(ShipController& unit, float perSecond) {
    for (int i = 0; i < repairSteps && !unit.isDeadOrDestroyed() && unit.currentHitPoints() < unit.ship.getMaxHp(); ++i) {
        unit.setHitPoints(std::min(unit.currentHitPoints() + perSecond, unit.ship.getMaxHp()));
        co_await seconds(1);
    }
}

void PickupController::give(ShipController& unit) {
    int amount = Random::whole(minAmount, maxAmount);
    switch (kind) {
    case PickupKind::Money: return reward(ResourceType::MoneyBonus, amount);
    case PickupKind::UpgradeKit: return reward(ResourceType::UpgradeKit, amount);
    case PickupKind::Health: repair(unit, float(amount)); return;
    case PickupKind::Energy:
        if (auto* power = unit.apController(); power && unit.isPlayerOwned()) power->addAp(float(amount));
        return;
    case PickupKind::Ammo: {
        auto* weapons = unit.isPlayerPrimaryUnit ? PlayerWeaponController::instance() : unit.get<BaseWeaponController>();
        WeaponMagazine* weapon = weapons ? weapons->getCurrentWeapon() : nullptr;
        if (!weapon) return;
        int cost = weapon->projectile.display.cost;
        // For the player's ships the amount is a value to be spent on rounds: 100 at a cost of 30
        // gives 3, and the rest is lost. A cost of 0 gives none. Other ships get the amount itself
        // as rounds.
        weapon->currentAmmoCount += !unit.isPlayerOwned() ? amount : cost > 0 ? amount / cost : 0;
        return;
    }
    case PickupKind::Turret: {
        if (!unit.isPlayerOwned()) return;
        Turret turret = Random::pick(DefaultsService::defaultTurrets());
        // Set on the copy before fresh is called, so that the mission's reward shows this rarity,
        // too.
        turret.display.rarity = rarity;
        PrefsService::addToOwnedTurrets(fresh(turret));
        return;
    }
    case PickupKind::Module: {
        if (!unit.isPlayerOwned()) return;
        std::vector<Ability> modules = DefaultsService::defaultAbilities();
        // Unique modules are struck from a local list before the draw, and nothing is given when
        // no other is left.
        std::erase_if(modules, [](const Ability& module) { return module.isUnique; });
        if (!modules.empty()) PrefsService::addToOwnedAbilities(fresh(Random::pick(modules)));
        return;
    }
    case PickupKind::EscapePod:
        if (auto* tracking = BattleTrackingService::instance()) ++tracking->session.escapePodsCaptured;
        if (unit.isPlayerOwned()) BattleChatterService::playAny(ChatterInfo::Situation::EscapePodPickedUp);
        return;
    }
}
