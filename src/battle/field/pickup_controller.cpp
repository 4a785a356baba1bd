/*
 * Lets loose things drift over the battlefield and turns contact with a ship into a gain. A
 * contact is sifted first: a missile may wear the thing down, and a ship must be fit and willing
 * to take it. The gain then depends on the kind: money, kits, turrets and modules go into the
 * mission's rewards, while hull, energy and ammunition go to the ship itself. What giving returns
 * decides whether the thing vanishes with a sound or breaks up with an explosion. Once it is gone,
 * a flag keeps it from being taken or removed again.
 */
#include "battle/field/pickup_controller.h"

#include "combat/battle_chatter_service.h"
#include "combat/battle_mission.h"
#include "combat/battle_news.h"
#include "combat/battle_stage.h"
#include "combat/battle_tracking_service.h"
#include "engine/base/log.h"
#include "engine/effects/effect_player.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/physics/collider.h"
#include "foundation/defaults_service.h"
#include "foundation/effects/projectile_debug_utils.h"
#include "foundation/helpers/string_extensions.h"
#include "foundation/records/ability.h"
#include "foundation/records/turret.h"
#include "ships/conditions/ship_aux_power_controller.h"
#include "ships/ship_controller.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<PickupController> registered;

/// How often a repair kit mends the hull, once a second.
static constexpr int repairSteps = 10;
/// How long one reads what was taken, and each step of a repair.
static constexpr float signSeconds = 2, repairSignSeconds = 0.65f;

void PickupController::fields(Fields& f) {
    BreakableController::fields(f);
    f("kind", kind);
    f("minAmount", minAmount);
    f("maxAmount", maxAmount);
    f("rarity", rarity);
    f("prefabNameDropList", prefabNameDropList);
    f("pickup", pickup);
    f("sound", sound);
    f("colour", colour);
    f("icon", icon);
    f("isPlayerOnly", isPlayerOnly);
    f("isLeftByAllies", isLeftByAllies);
    f("debug", debug);
}

Vector3 PickupController::light() const {
    return (rarity == ItemRarity::Common ? colour : Colour(ItemRarityExtensions::getColorHex(rarity))).light();
}

void PickupController::onStart() {
    hitPoints = pickup.maxHitPoints;
    if (auto* shine = object().getInChildren<EffectPlayer>()) shine->tint = light();
    drift = Vector3{Random::real(-1, 1), 0, Random::real(-1, 1)} * pickup.initialSpeed;
    // Both axes are drawn apart, so the length can exceed initialSpeed: at 2, a draw of (1, 1)
    // gives about 2.83. The cap works on the length and keeps the direction.
    if (length(drift) > pickup.maxSpeed) drift = normalized(drift) * pickup.maxSpeed;
    spin = {pickup.getRandomSpinValue(), pickup.getRandomSpinValue(), pickup.getRandomSpinValue()};
}

/// What fell above or below the ice settles on it.
void PickupController::onPhysicsStep(float seconds) {
    if (debug) ProjectileDebugUtils::drawDrift(*this, drift);
    // A claw sets the place of what it holds, and drifting would pull against it.
    if (grabbed.held() || isGone) return;
    Vector3 place = transform().position() + drift * seconds;
    // The goal differs from the place only in height, so x and z keep their drift while y is eased
    // towards 0.
    transform().setPosition(follow(place, {place.x, 0, place.z}, sinking, 1, seconds));
    transform().setRotation(fromAngles(spin * seconds) * transform().rotation());
}

bool PickupController::needsRepairs(const ShipController& unit, float coming) {
    // Repairs already promised count as done: a hull at 80 of 100 with 20 due needs no other kit.
    return unit.currentHitPoints() + unit.repairsDue + coming < unit.ship.getMaxHp();
}

/// The player's people and his allies leave a repair kit for later.
bool PickupController::isOfUseTo(const ShipController& unit) const {
    if (unit.isEnemyNPC()) return true;
    if (kind == PickupKind::Health && !needsRepairs(unit)) return false;
    return unit.isPlayerOwned() || !isLeftByAllies;
}

/// Nobody is aboard a ship that has given up, to take anything.
bool PickupController::canBeTakenBy(const ShipController& unit) const {
    return unit.unitType == UnitType::Ship && !unit.isDeadOrDestroyed() && unit.behaviorsEnabled() && isOfUseTo(unit);
}

/// Once the battle is over its sums are made: a ship on its way out passes by.
void PickupController::onContactEnter(const Contact& contact) {
    if (!running() || isGone || BattleStage::isOver()) return;
    if (auto* missile = contact.other.get<ProjectileController>()) return takeHit(*missile);
    auto* unit = ShipController::of(contact.other);
    if (!unit || !canBeTakenBy(*unit)) return;
    logInfo(title() + " - onConsumePickup " + object().name + " by " + unit->object().name);
    // There are three answers: words for a sign, an empty string when it is taken without one, and
    // no value when the unit got nothing from it. The thing is used up in each case.
    std::optional<std::string> words = give(*unit);
    if (words) {
        if (!sound.empty()) engine().sound.play("Sound/" + sound, {.position = transform().position()});
        engine().effects.play("pickup_taken", {.position = transform().position(), .tint = light()});
        if (!words->empty()) BattleNews::current().onSign.raise(unit->transform().position(), *words, signSeconds);
    }
    if (unit->isPlayerPrimaryUnit) {
        if (auto* tracking = BattleTrackingService::instance()) ++tracking->session.pickupsCollected;
        BattleChatterService::playAny(ChatterInfo::Situation::ItemPickedUp);
    }
    // Listeners hear of it before the thing is removed; the one that an escape pod adds withdraws
    // the ship here.
    onPickupConsumed.raise(*unit);
    onDestroyPickup(!words);
}

bool PickupController::isTreasure() const {
    using enum PickupKind;
    return kind == Money || kind == UpgradeKit || kind == Turret || kind == Module;
}

// This is the least that a kit can give, with minAmount for each of the 10 steps: 5 makes 50.
float PickupController::hullMended() const { return kind == PickupKind::Health ? float(repairSteps * minAmount) : 0; }

void PickupController::giveQuietly(ShipController& flagship) {
    // No repair routine runs here; the whole sum is only noted as due. Kinds that are neither hull
    // nor treasure, such as energy, are passed over.
    if (kind == PickupKind::Health) flagship.repairsDue += hullMended();
    else if (isTreasure()) give(flagship, true);
}

/// A missile wears a pickup down by striking it. Its blast alone does nothing. Those of the player fly past: he wants
/// to have what lies there.
void PickupController::takeHit(ProjectileController& missile) {
    if (missile.isPlayerOwned() || isPaidFor || damageOff.held() || grabbed.held() || missile.isDeadOrDestroyed())
        return;
    // The missile's remaining hit points are its blow: a thing with 30 survives two missiles of 10
    // and breaks on the third. The missile is spent either way.
    hitPoints -= missile.currentHitPoints();
    missile.onDestroyProjectile();
    if (hitPoints <= 0) onDestroyPickup(true);
}

void PickupController::onDestroyPickup(bool withEffect) {
    // Only the first call counts, so a later silent removal does not cut off an explosion that is
    // under way.
    if (std::exchange(isGone, true)) return;
    if (!withEffect) return object().destroy();
    triggerExplosion();
    if (auto* hull = get<Collider>()) hull->setEnabled(false);
    if (auto* shine = object().getInChildren<EffectPlayer>()) shine->stop();
    object().destroyAfter(explosionDelay() + explosionDuration);
}

/// All rewards of one kind come as one, apart from what the mission pays for a victory alone.
static void reward(ResourceType type, int amount) {
    auto* mission = BattleMission::instance();
    if (!mission || amount <= 0) return;
    auto& rewards = mission->missionConfig.rewards;
    auto known =
        std::ranges::find_if(rewards, [&](const Reward& one) { return one.type == type && one.ignoreMultipliers; });
    // emplace_back returns the new entry itself, so the reference holds even if the vector had to
    // move. Both bounds grow alike: in a fresh entry, 200 and then 300 make a minimum and a
    // maximum of 500.
    Reward& sum = known != rewards.end() ? *known : rewards.emplace_back(type, 0, 1.f, true, true);
    sum.minAmount += amount;
    sum.maxAmount += amount;
}

/// An item that was taken comes to the hangar when the battle has ended, like money: a battle that is fought again
/// gives it once.
template <class Item> static void stow(const Item& item, ItemRarity rarity, bool isQuiet) {
    if (auto* mission = BattleMission::instance()) mission->missionConfig.rewards.push_back(item.asReward());
    if (!isQuiet) BattleNews::current().onItemFound.raise(item.display.names.current(), rarity, item.display.iconPath);
}

/// It ends with a whole hull, or with the battle, which gives all that is still due.
static Routine repair(ShipController& unit, float perSecond) {
    int sparks = unit.engine().effects.play("repair_sparks", {.on = unit.object(), .extent = unit.extent()});
    float left = repairSteps * perSecond;
    // The full sum is announced first and then moved step by step from due to mended. If the
    // repair stops early, the rest is struck off below: at 5 a second 50 are due, and a hull that
    // is whole after 3 steps leaves 35 to take back.
    unit.repairsDue += left;
    auto isNeeded = [&unit] {
        return !unit.isDeadOrDestroyed() && unit.currentHitPoints() < unit.ship.getMaxHp() && !BattleStage::isOver();
    };
    for (; left > 0 && isNeeded(); left -= perSecond) {
        unit.repairsDue -= perSecond;
        unit.mend(perSecond);
        BattleNews::current().onSign.raise(unit.transform().position(), "+" + std::to_string(int(perSecond)) + " HP",
                                           repairSignSeconds);
        co_await seconds(1);
    }
    unit.repairsDue -= left;
    unit.engine().effects.stop(sparks);
}

static std::string text(const char* key) { return DefaultsService::getDefaultString(key); }

static std::string giveAmmo(ShipController& unit, int supply) {
    auto* weapons = unit.isPlayerPrimaryUnit ? PlayerWeaponController::instance() : unit.get<BaseWeaponController>();
    WeaponMagazine* weapon = weapons ? weapons->getCurrentWeapon() : nullptr;
    if (!weapon) return "";
    // For the player's units the amount is a budget: 100 at a cost of 30 gives 3 rounds and the
    // rest is lost, while a cost of 0 gives none instead of a division by zero. Others get the
    // amount itself as rounds.
    int cost = weapon->projectile.display.cost, rounds = !unit.isPlayerOwned() ? supply : cost > 0 ? supply / cost : 0;
    weapon->currentAmmoCount += rounds;
    if (!unit.isPlayerOwned()) unit.ship.ammoLoadout[weapon->projectile.prefabName].ammoCount += rounds;
    return unit.isPlayerOwned() ? "+" + std::to_string(rounds) + " " + text("pickup_label_ammo") : "";
}

/// Draws one of the kinds that the list names; none when the catalogue has none of them.
template <class Item> static std::optional<Item> draw(std::vector<Item> kinds, const std::vector<std::string>& list) {
    // An empty list stands for the whole catalogue, not for nothing.
    if (!list.empty())
        std::erase_if(kinds, [&](const Item& kind) { return !std::ranges::count(list, kind.prefabName); });
    return kinds.empty() ? std::nullopt : std::optional(Random::pick(kinds));
}

static std::string giveTurret(ItemRarity rarity, const std::vector<std::string>& list, bool isQuiet) {
    std::vector<Turret> kinds = DefaultsService::defaultTurrets();
    for (Turret& kind : kinds) kind = kind.getAtRarity(rarity);
    std::optional<Turret> turret = draw(std::move(kinds), list);
    if (!turret) return "";
    stow(*turret, rarity, isQuiet);
    return "+1 <color=" + ItemRarityExtensions::getColorHex(rarity) + "><b>" + turret->display.names.current() +
           "</b> " + text("item_label_turret") + "</color>";
}

static std::string giveModule(const std::vector<std::string>& list, bool isQuiet) {
    std::vector<Ability> kinds = DefaultsService::defaultAbilities();
    // Unique modules are struck out before the list is looked at, so naming one there does not
    // bring it back. A list of nothing else gives no module.
    std::erase_if(kinds, [](const Ability& kind) { return kind.isUnique; });
    std::optional<Ability> module = draw(std::move(kinds), list);
    if (!module) return "";
    stow(*module, ItemRarity::Common, isQuiet);
    return "+1 <b>" + module->display.names.current() + "</b> " + text("item_label_module");
}

std::optional<std::string> PickupController::give(ShipController& unit, bool isQuiet) {
    // Drawn once, so that the sum credited and the sum on the sign agree.
    int amount = Random::whole(minAmount, maxAmount);
    const std::string more = "+" + std::to_string(amount);
    switch (kind) {
    case PickupKind::Money:
        reward(ResourceType::MoneyBonus, amount);
        return amount > 0 ? "+" + StringExtensions::formatAsCurrency(amount) : "";
    case PickupKind::UpgradeKit:
        reward(ResourceType::UpgradeKit, amount);
        return more + " " + StringExtensions::upgradeKitsFor(amount);
    case PickupKind::Health:
        // An enemy can come here with a whole hull, as isOfUseTo asks it nothing about repairs.
        // The kit then breaks up unused.
        if (unit.currentHitPoints() >= unit.ship.getMaxHp()) return {};
        repair(unit, float(amount));
        return "";
    case PickupKind::Energy:
        if (!unit.apController() || !unit.isPlayerOwned()) return {};
        // A cell holds what it says, however well the reactor works.
        unit.apController()->setCurrentAp(unit.apController()->currentAp() + float(amount));
        return DefaultsService::getDefaultString("title_ap_amount", {more});
    case PickupKind::Ammo: return giveAmmo(unit, amount);
    // A unit that is not the player's uses a turret or module up and gets nothing, for only the
    // player has a hangar to fill.
    case PickupKind::Turret: return unit.isPlayerOwned() ? giveTurret(rarity, prefabNameDropList, isQuiet) : "";
    case PickupKind::Module: return unit.isPlayerOwned() ? giveModule(prefabNameDropList, isQuiet) : "";
    case PickupKind::EscapePod:
        // A pod that another unit takes is gone too, but it is not counted as captured.
        if (!unit.isPlayerOwned()) return "";
        if (auto* tracking = BattleTrackingService::instance()) ++tracking->session.escapePodsCaptured;
        BattleChatterService::playAny(ChatterInfo::Situation::EscapePodPickedUp);
        return "+1 " + text("title_escape_pod");
    case PickupKind::Errand: return "";
    }
    return "";
}
