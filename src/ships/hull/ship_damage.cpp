// What a blow does to a unit, stage by stage.

#include <algorithm>

#include "combat/battle_chatter_service.h"
#include "combat/battle_mission.h"
#include "combat/battle_news.h"
#include "combat/battle_tracking_service.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/physics/collider.h"
#include "ships/conditions/ship_veterancy_controller.h"
#include "ships/hull/armor_controller.h"
#include "ships/hull/damage.h"
#include "ships/hull/obstacle_controller.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/unit_voice.h"

using DamageType = ShipDamageResult::DamageType;

/// Seconds between two scrapes along another hull.
static constexpr double collisionInterval = 0.25;
/// The part that is left of the damage of a collision with somebody of the same side, and of that of a blast for the
/// player on normal difficulty.
static constexpr float friendlyCollision = 0.1f, blastForPlayer = 0.2f;
/// The part that an enemy takes of the damage of a rock that only drifts.
static constexpr float driftingForEnemy = 0.5f;
/// Parts of the hit points between which a hull smokes; below, it burns.
static constexpr float lowHpThreshold = 0.25f, highHpThreshold = 0.6f;

// Takes the new total, not the loss, and serves blows and mending alike. The damage level is set
// before breakApart, and onHpUpdated comes last, so its listeners already see a broken unit as
// destroyed.
void ShipController::setHitPoints(float value) {
    if (value < 0 && damageOff.held()) return;
    // One call takes at most maxSingleDmg: going from 100 to 20 with a limit of 50 leaves 50. When
    // mending, the loss is negative and the limit does not touch it.
    float loss = std::min(hitPoints - value, maxSingleDmg);
    hitPoints -= loss;
    if (sinkingOff.held()) hitPoints = std::max(hitPoints, 1.f);
    if (loss > 0 && playChatterOnDamageReceived) updateDamageChatter();

    float most = ship.getMaxHp(), left = most > 0 ? hitPoints / most : 0;
    // Both bounds belong to the middle level: exactly 60 of 100 smokes, and so does exactly 25.
    setDamageLevel(left > highHpThreshold   ? PersistentDamageLevel::None
                   : left >= lowHpThreshold ? PersistentDamageLevel::Low
                                            : PersistentDamageLevel::High);
    if (hitPoints <= 0 && !isDestroyed && running()) breakApart();
    onHpUpdated.raise(hitPoints, most);
}

// Gives what was really gained: 95 of 100 mended by 10 gives 5.
float ShipController::mend(float value) {
    const float before = hitPoints;
    setHitPoints(std::min(before + value, ship.getMaxHp()));
    return hitPoints - before;
}

static void strikeArmor(ArmorController& plates, ArmorSector& sector, const Damage& damage) {
    if (sector.isBroken()) return;
    bool broke = plates.applyDamage(sector, damage.armorDamage, true);
    auto* tracking = damage.isPlayerOwned ? BattleTrackingService::instance() : nullptr;
    if (!tracking) return;
    tracking->session.armorDamageDealt += damage.armorDamage;
    tracking->session.armorsBroken += broke;
}

// Gives what gets through, and whether the closest sector still stood when the blow came. Other
// kinds of damage, a blow without a place and a unit without armour pass unchanged.
std::pair<float, bool> ShipController::passArmor(const Damage& damage, float value) {
    bool isMissile = damage.type == DamageType::Projectile;
    ArmorController* plates =
        damage.position && (isMissile || damage.type == DamageType::Turret) ? armorController() : nullptr;
    if (!plates) return {value, false};
    ArmorSector& sector = *plates->getClosestArmorSector(*damage.position);
    bool held = !sector.isBroken();
    // A missile bursts on the plates first: those that it breaks are no help against it.
    if (isMissile) strikeArmor(*plates, sector, damage);
    // Resistance 0.5 against penetration 0.2 stops 0.8 x 0.5 = 0.4, so 100 becomes 60; penetration
    // -0.5 stops 0.75 and leaves 25. The clamp keeps armour from adding damage or turning it into
    // healing.
    if (!sector.isBroken()) value *= 1 - std::clamp((1 - damage.armorPenetration) * plates->resistance(), 0.f, 1.f);
    // A shot wears the plates only now, so the one that breaks a sector is still weakened by it.
    if (!isMissile) plates->applyDamage(sector, damage.armorDamage);
    return {value, held};
}

// Gives 0 for a blow that is refused, otherwise what is left after armour, before maxSingleDmg and
// sinkingOff bound the real loss: with a limit of 50, a blow of 120 gives 120 while the hull loses
// 50.
float ShipController::receive(const Damage& damage) {
    if (damageOff.held() || isDestroyed) return 0;
    // Only the roll is buffed: 40 at 1.5 with 10 fixed makes 70.
    float struck = damage.roll.value * buff(BuffType::BaseDamageReceived) + damage.fixedDamage;
    if (damage.type != DamageType::Pure) credit(damage, struck);
    if (auto* systems = subsystemsController(); systems && !damage.subsystemDamage.empty())
        systems->applySubsystemDamages(damage.subsystemDamage, damage.isPlayerOwned);
    auto [value, didArmorHold] = passArmor(damage, struck * damage.share);

    // Counted before the battle hears of it: this kill may be what ends it.
    const bool sinks = !sinkingOff.held() && hitPoints - std::min(value, maxSingleDmg) <= 0;
    // The test uses the same limit as setHitPoints: at 60 hit points and a limit of 50, a blow of
    // 120 is no kill.
    if (damage.isPlayerOwned && sinks) countKill();
    setHitPoints(hitPoints - value);
    if (value <= 0 || !damage.position) return value;
    // Stands in for the range when the roll had none. A shot shows its roll, so 40 weakened to 24
    // is told as 24 with a range of 40 to 40.
    float onlyChoice = damage.type == DamageType::Turret ? damage.roll.value : value;
    onDamageReceived.raise({.shipId = object().number(),
                            .position = *damage.position,
                            .damageValue = value,
                            .minDamage = damage.maxDamage > 0 ? damage.minDamage : onlyChoice,
                            .maxDamage = damage.maxDamage > 0 ? damage.maxDamage : onlyChoice,
                            .isCrit = damage.roll.isCrit,
                            .isReduced = damage.isReduced || didArmorHold,
                            .isSecondary = damage.isSecondary,
                            .sourceId = damage.sourceId,
                            .type = damage.type});
    return value;
}

/// Statistics and experience count the blow as it was struck, whatever armour makes of it. Nobody learns from the blast
/// in which he goes up.
void ShipController::credit(const Damage& damage, float value) {
    if (auto* tracking = BattleTrackingService::instance()) {
        if (isPlayerPrimaryUnit) tracking->session.damageTaken += value;
        if (damage.isPlayerOwned) tracking->session.damageDealt += value;
    }
    if (damage.sourceId && damage.type != DamageType::ShipExplosion)
        ShipVeterancyController::trackDmgDealt(*damage.sourceId, value);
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

void ShipController::onContactStay(const Contact& contact) {
    // One wait serves all neighbours: a unit wedged between two others is scraped about four times
    // a second in all, not eight. It starts only once another unit is found, so touching scenery
    // does not use it up.
    if (unitType == UnitType::Fighter || contact.own.isTrigger || !nextShipCollision.isDue(clock())) return;
    ShipController* unit = of(contact.other);
    if (!unit || unit == this) return;
    nextShipCollision = {clock(), collisionInterval};
    onShipCollisionReceived(*unit, contact.point);
}

/// A ship that runs into another one loses a part of its own hull. But a great ship shrugs off what breaks on its side:
/// the hull of the other one bounds the damage.
float ShipController::onShipCollisionReceived(ShipController& other, Vector3 place) {
    if (damageOff.held() || other.unitType == UnitType::EscapePod || other.unitType == UnitType::Fighter ||
        other.isDeadOrDestroyed())
        return 0;
    constexpr float mostOfOther = 3;
    // With 1000 hit points of its own against 200, the unit reckons with 600, not 1000. A
    // multiplier of 0.05 makes that 30 before buff and resistance.
    float value = std::min(ship.getMaxHp(), mostOfOther * other.ship.getMaxHp()) * ship.collisionDamageMultiplier *
                  buff(BuffType::CollisionDamageReceived) * (1 - std::clamp(ship.getCollisionDmgResist(), 0.f, 1.f));
    Damage damage{.type = DamageType::Collision,
                  .roll = {value},
                  .sourceId = other.object().number(),
                  .isPlayerOwned = other.isPlayerPrimaryUnit,
                  .isReduced = true};
    // Only the player's units get a place, so scrapes of others raise no onDamageReceived.
    if (isPlayerOwned()) damage.position = place;
    // Neutral units are not friends of each other and pay in full. Between friends 30 becomes 3,
    // but credit still counts the 30, since share comes after it.
    if (faction() == other.faction() && faction() != Faction::Neutral) damage.share = friendlyCollision;
    float taken = receive(damage);
    if (taken > 0 && isPlayerOwned()) {
        BattleNews::current().onPlayerStruck.raise({.isReduced = true});
        grind();
        engine().effects.play("ricochet", {.position = place, .rotation = looking(transform().position() - place)});
        const float volume = Random::real(0.1f, 0.35f);  // drawn also when unheard: no battle changes with its sounds
        if (!engine().sound.find("Sound/ship_collision"))
            engine().sound.play("Sound/ship_collision", {.volume = volume, .position = place});
    }
    return taken;
}

void ShipController::grind() {
    auto& sound = engine().sound;
    if (!sound.playing(grinding))
        grinding = sound.play("Sound/ship_scrape_loop", {.loop = true, .on = object(), .owner = *this, .fadeIn = 0.5f});
    // Each scrape puts the end off to 0.5 seconds from now, twice the interval, so the loop runs
    // through between scrapes. An old timer left running would cut it short.
    grindingEnd.stop();
    grindingEnd = after(*this, collisionInterval * 2, [this] { engine().sound.stop(grinding, 0.5f); });
}

void ShipController::onBlastTouches(Collider& other) {
    ShipController* unit = of(other);
    // A unit can have several colliders, so its number is kept and the blast tries it once, even
    // if it evades. Fighters go up without hurting anybody.
    if (!unit || unit == this || unitType == UnitType::Fighter || std::ranges::count(reachedByBlast, unit->number()))
        return;
    reachedByBlast.push_back(unit->number());
    unit->onShipExplosionReceived(*this);
}

float ShipController::onShipExplosionReceived(const ShipController& exploding) {
    // Evasion 0.3 at a buff of 1 leaves a chance of 0.7 to be hit.
    if (damageOff.held() || !Random::chance(1 - ship.evasion * buff(BuffType::Evasion))) return 0;
    bool isSpared = isPlayerOwned() && BattleMission::difficulty() == MissionDifficulty::Normal;
    float taken = receive({.type = DamageType::ShipExplosion,
                           .roll = {exploding.ship.explosionDamage() * (isSpared ? blastForPlayer : 1)},
                           .position = transform().position(),
                           .sourceId = exploding.object().number()});
    if (taken > 0 && isPlayerOwned()) BattleNews::current().onPlayerStruck.raise({});
    return taken;
}

float ShipController::onObstacleCollisionReceived(ObstacleController& rock, bool disableObstacleDmg) {
    if (damageOff.held()) return 0;
    Obstacle& obstacle = rock.obstacle;
    // Only the roll is halved for an enemy, not the percentage: a roll of 40 and 0.1 of 1000 hit
    // points make 20 + 100 = 120 before buffs.
    Damage damage{.type = DamageType::Obstacle,
                  .roll = obstacle.calculateFinalDamage(isEnemyNPC() && !rock.isAimed() ? driftingForEnemy : 1),
                  .minDamage = obstacle.minDamage,
                  .maxDamage = obstacle.maxDamage,
                  .fixedDamage = obstacle.percentDmg * ship.getMaxHp(),
                  .position = rock.transform().position(),
                  .sourceId = rock.object().number()};
    // The roll is already in `damage`, so this blow keeps its strength and later ones have only
    // the percentage.
    if (disableObstacleDmg) obstacle.disableDamage();
    return receive(damage);
}

float ShipController::onPureDamageReceived(float value, bool shakePlayerScreen, std::optional<Number> sourceId,
                                           bool isByPlayer) {
    // As fixedDamage the value escapes the buffs, and as Pure it passes armour and credit by. A
    // kill still counts when isByPlayer is set.
    float taken = receive({.type = DamageType::Pure,
                           .fixedDamage = value,
                           .position = transform().position(),
                           .sourceId = sourceId,
                           .isPlayerOwned = isByPlayer,
                           .isSecondary = true});
    if (taken > 0 && isPlayerOwned() && shakePlayerScreen)
        BattleNews::current().onPlayerStruck.raise({.isSecondary = true});
    return taken;
}

void ShipController::onSubsystemDamageReceived(const OrderedMap<SubsystemType, float>& damage, bool isByPlayer) {
    // Sent through receive so that damageOff and a destroyed unit refuse it as well. It carries no
    // hit points, so the hull loses nothing.
    receive({.type = DamageType::Pure, .isPlayerOwned = isByPlayer, .subsystemDamage = damage});
}

void ShipController::updateDamageChatter() {
    using namespace ChatterInfo;
    if (!isPlayerOwned() || (unitType != UnitType::Ship && unitType != UnitType::Fighter)) return;
    // A flagship out of view raises this alarm in addition to the common line below.
    if (isPlayerPrimaryUnit && !isOnScreen())
        BattleChatterService::play({Speaker::PlayerShip, Situation::FlagshipUnderAttack}, 1, 5);
    BattleChatterService::play({speakerOf(*this), Situation::DamageReceived}, 1, 10);
}
