// What a blow does to a unit, stage by stage.

#include <algorithm>

#include "battle/battle_chatter_service.h"
#include "battle/battle_screen.h"
#include "battle/battle_tracking_service.h"
#include "battle/mission_config_service.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/physics/collider.h"
#include "ships/armor_controller.h"
#include "ships/damage.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_subsystems_controller.h"
#include "ships/ship_veterancy_controller.h"

using DamageType = ShipDamageResult::DamageType;

/// Between two scrapes along another hull, in seconds.
static constexpr double collisionInterval = 0.25;
/// What is left of a collision with somebody of the same side, and of a blast for the player on normal difficulty.
static constexpr float friendlyCollision = 0.1f, blastForPlayer = 0.2f;
/// Parts of the hit points between which a hull smokes; below, it burns.
static constexpr float lowHpThreshold = 0.25f, highHpThreshold = 0.6f;

// Both receive and onPureDamageReceived end here, so the cap on a single loss, the look of the
// hull and the start of its end are the same for every blow that they deal.
void ShipController::setHitPoints(float value) {
    if (value < 0 && damageOff.held()) return;
    // The cap binds losses only, since healing makes the loss negative. With 100 hit points and a
    // cap of 30, a new value of 20 leaves 70, while 120 gives the full 120. Setting 0 therefore
    // sinks the unit only if the cap allows so large a loss.
    float loss = std::min(hitPoints - value, maxSingleDmg);
    hitPoints -= loss;
    if (loss > 0) updateDamageChatter();

    // A unit without a maximum counts as 0 here, which avoids the division and shows the worst
    // level. Of 1000 hit points, 601 show no harm, 600 down to 250 are low, and 249 is high.
    float most = ship.getMaxHp(), left = most > 0 ? hitPoints / most : 0;
    setDamageLevel(left > highHpThreshold   ? PersistentDamageLevel::None
                   : left >= lowHpThreshold ? PersistentDamageLevel::Low
                                            : PersistentDamageLevel::High);
    onHpUpdated.raise(hitPoints, most);
    // Listeners have heard the last value by now. The flag keeps a further blow to a wreck from
    // starting its end a second time.
    if (hitPoints <= 0 && !isDestroyed) breakApart();
}

// A sector that is already broken is left alone, so its breaking enters the statistics once and
// later hits on it add no armour damage.
static void strikeArmor(ArmorController& plates, ArmorSector& sector, const Damage& damage) {
    if (sector.isBroken()) return;
    bool broke = plates.applyDamage(sector, damage.armorDamage, true);
    auto* tracking = damage.isPlayerOwned ? BattleTrackingService::instance() : nullptr;
    if (!tracking) return;
    tracking->session.armorDamageDealt += damage.armorDamage;
    tracking->session.armorsBroken += broke;
}

// The order matters: the blow is credited at full strength, then rooms, armour and share follow,
// and only what is left reaches the hull.
float ShipController::receive(const Damage& damage) {
    if (damageOff.held() || isDestroyed) return 0;
    float value = damage.roll.value * buff(BuffType::BaseDamageReceived);
    credit(damage);

    // Rooms take their own listed damage, which neither the armour nor the share below lessens.
    if (auto* systems = subsystemsController(); systems && !damage.subsystemDamage.empty())
        systems->applySubsystemDamages(damage.subsystemDamage, damage.isPlayerOwned);

    bool isReduced = damage.isReduced;
    // Without a place there is no sector to choose, so armour does not help. Collisions and blasts
    // come without one.
    ArmorController* plates = damage.position ? armorController() : nullptr;
    if (ArmorSector* sector = plates ? plates->getClosestArmorSector(*damage.position) : nullptr) {
        // Noted before anything strikes the plates, so a missile that breaks them is still
        // reported as reduced.
        isReduced |= !sector->isBroken();
        // A missile bursts on the plates first: those that it breaks are no help against it.
        bool isMissile = damage.type == DamageType::Projectile;
        if (isMissile) strikeArmor(*plates, *sector, damage);
        // With penetration 0.25 and resistance 0.4 the plates stop 0.75 * 0.4 = 0.3, and 100
        // becomes 70. The clamp keeps penetration above 1 from adding damage and a high resistance
        // from turning the blow into healing.
        if (!sector->isBroken()) value *= 1 - std::clamp((1 - damage.armorPenetration) * plates->resistance(), 0.f, 1.f);
        // The plates suffer after they have helped, so a shot that breaks them is still weakened
        // by them.
        if (!isMissile) plates->applyDamage(*sector, damage.armorDamage);
    }
    value *= damage.share;

    // Counted before the battle hears of it: this kill may be what ends it.
    if (damage.isPlayerOwned && hitPoints - std::min(value, maxSingleDmg) <= 0) countKill();
    // The kill test above applies the same cap as this call: with 50 hit points, a blow of 80 and
    // a cap of 30, 20 remain and no kill is counted.
    setHitPoints(hitPoints - value);
    // A blow without a place is not announced here; the collision and blast methods raise the
    // event themselves.
    if (value > 0 && damage.position) {
        // A blow without a range reports its roll as both bounds. The bounds are those before
        // armour, unlike the value beside them.
        float least = damage.maxDamage > 0 ? damage.minDamage : damage.roll.value,
              most = damage.maxDamage > 0 ? damage.maxDamage : damage.roll.value;
        onDamageReceived.raise({object().number(), *damage.position, value, least, most, damage.roll.isCrit, isReduced, damage.isSecondary,
                                damage.sourceId, damage.type});
    }
    return value;
}

/// Statistics and experience count the blow as it was struck, whatever armour makes of it.
void ShipController::credit(const Damage& damage) {
    // The share is left out: a scrape of 200 between friends counts as 200, though the hull is
    // charged 20.
    float value = damage.roll.value * buff(BuffType::BaseDamageReceived);
    if (auto* tracking = BattleTrackingService::instance()) {
        if (isPlayerPrimaryUnit) tracking->session.damageTaken += value;
        if (damage.isPlayerOwned) tracking->session.damageDealt += value;
    }
    if (damage.sourceId) ShipVeterancyController::trackDmgDealt(*damage.sourceId, value);
}

void ShipController::countKill() {
    auto* tracking = BattleTrackingService::instance();
    if (!tracking || !isEnemyNPC()) return;
    BattleSession& session = tracking->session;
    switch (unitType) {
    case UnitType::Structure: ++session.structureKills; break;
    case UnitType::EscapePod: ++session.escapePodKills; break;
    case UnitType::Fighter: ++session.enemyFighterKills; break;
    case UnitType::Ship: ++session.enemyShipKills; break;
    }
}

// ---- Hulls and blasts ----

void ShipController::onContactStay(const Contact& contact) {
    // Contact lasts over many steps, so the timer thins it out to at most four scrapes a second,
    // for all neighbours together.
    if (unitType == UnitType::Fighter || clock().gameSeconds < nextShipCollision || contact.own.isTrigger || contact.other.isTrigger)
        return;
    auto* unit = contact.other.object().getInParents<ShipController>();
    if (!unit || unit == this) return;
    nextShipCollision = clock().gameSeconds + collisionInterval;
    onShipCollisionReceived(*unit, contact.point);
}

float ShipController::onShipCollisionReceived(ShipController& other, Vector3 place) {
    if (damageOff.held() || other.unitType == UnitType::EscapePod || other.unitType == UnitType::Fighter || other.isDeadOrDestroyed())
        return 0;
    // The cost follows from this unit's own hull, not from the size or speed of the other. With
    // 1000 hit points, a multiplier of 0.02, a buff of 1 and a resistance of 0.5 it is 10.
    float value = ship.getMaxHp() * ship.collisionDamageMultiplier * buff(BuffType::CollisionDamageReceived) *
                  (1 - std::clamp(ship.getCollisionDmgResist(), 0.f, 1.f));
    Damage damage{.type = DamageType::Collision,
                  .roll = {value},
                  .sourceId = other.object().number(),
                  .isPlayerOwned = other.isPlayerPrimaryUnit,
                  .isReduced = true};
    // The player's units and his allies form one side. Neutral units belong to neither, so they
    // pay in full even among themselves.
    auto isOurs = [](const ShipController& unit) { return unit.isPlayerOwned() || unit.isFriendlyNPC(); };
    if ((isEnemyNPC() && other.isEnemyNPC()) || (isOurs(*this) && isOurs(other))) {
        dampenBodyForces();
        damage.share = friendlyCollision;
    }
    float taken = receive(damage);
    if (taken > 0 && isPlayerOwned()) {
        BattleScreen::current().showBlow(false, true);
        grind();
        engine().effects.play("ricochet", {.position = place, .rotation = looking(transform().position() - place)});
        if (!engine().sound.find("Sound/ship_collision"))
            engine().sound.play("Sound/ship_collision", {.volume = Random::real(0.1f, 0.35f), .position = place});
        onDamageReceived.raise({object().number(), place, taken, taken, taken, false, true, false, damage.sourceId, DamageType::Collision});
    }
    return taken;
}

void ShipController::grind() {
    auto& sound = engine().sound;
    if (!sound.playing(grinding))
        grinding = sound.play("Sound/ship_scrape_loop", {.loop = true, .on = object(), .owner = *this, .fadeIn = 0.5f});
    grindingEnd.stop();
    // Each scrape puts off the end of the loop by two intervals, 0.5 seconds, so the sound does
    // not break off between scrapes that follow at 0.25.
    grindingEnd = after(*this, collisionInterval * 2, [this] { engine().sound.stop(grinding, 0.5f); });
}

float ShipController::onShipExplosionReceived(const ShipController& exploding) {
    // Evasion is all or nothing: 0.2 with a buff of 1.5 leaves a chance of 0.7 to be hit, and then
    // by the whole blast.
    if (damageOff.held() || !DamageUtils::getRandomBool(1 - ship.evasion * buff(BuffType::Evasion))) return 0;
    auto* mission = MissionConfigService::instance();
    bool isSpared = isPlayerOwned() && mission && mission->missionConfig.difficulty == MissionDifficulty::Normal;
    // The reduction goes into the roll, not the share, so the statistics count the smaller blow
    // too: 500 becomes 100.
    float taken =
        receive({.type = DamageType::ShipExplosion, .roll = {exploding.ship.explosionDamage() * (isSpared ? blastForPlayer : 1)}});
    if (taken <= 0) return taken;
    if (isPlayerOwned()) BattleScreen::current().showBlow(false, false);
    onDamageReceived.raise({object().number(), transform().position(), taken, taken, taken, false, false, false,
                            exploding.object().number(), DamageType::ShipExplosion});
    return taken;
}

float ShipController::onPureDamageReceived(float value, bool shakePlayerScreen, std::optional<Number> sourceId) {
    if (damageOff.held() || isDestroyed) return 0;
    setHitPoints(hitPoints - value);
    // Healing has changed the hit points by now, but is not announced as damage.
    if (value <= 0) return value;
    if (isPlayerOwned() && shakePlayerScreen) BattleScreen::current().showBlow(true, false);
    onDamageReceived.raise(
        {object().number(), transform().position(), value, value, value, false, false, true, sourceId, DamageType::Pure});
    return value;
}

void ShipController::updateDamageChatter() {
    using namespace ChatterInfo;
    if (!isPlayerOwned() || (unitType != UnitType::Ship && unitType != UnitType::Fighter)) return;
    if (isPlayerPrimaryUnit && !isOnScreen()) BattleChatterService::play({Speaker::PlayerShip, Situation::FlagshipUnderAttack}, 1, 5);
    BattleChatterService::play({unitType == UnitType::Fighter ? Speaker::FighterGroup : Speaker::PlayerShip, Situation::DamageReceived}, 1,
                               10);
}
