/*
 * Moves a box of fire across the field and burns the flagship while one of its solid hulls touches
 * that box. Each frame the wall advances first and contact is tested afterwards, so the burn, the
 * flames around the ship and the hazard display all follow its new place. Burns raise a glow that
 * fades once the ship is out; `heat` holds its strength and changes through setHeat alone.
 */
#include "battle/field/solar_flare_hazard_controller.h"

#include <algorithm>

#include "combat/battle_environment_service.h"
#include "combat/battle_mission.h"
#include "combat/battle_view.h"
#include "combat/player_input.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/physics/collider.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<SolarFlareHazardController> registered;

static constexpr const char *look = "flare_heat", *burnSound = "Sound/hazard_solar_flare_hit";

void SolarFlareHazardController::fields(Fields& f) {
    f("fire", fire);
    f("sea", sea);
    f("deathWallSpeedMultiplier", deathWallSpeedMultiplier);
    f("damageInterval", damageInterval);
    f("wallDmg", wallDmg);
    f("tintChange", tintChange);
}

void SolarFlareHazardController::onStart() {
    constexpr float beyondTheField = 50;
    const auto* field = BattleEnvironmentService::instance();
    // With a field of 100 the wall starts 150 units from the middle and looks back at it; without
    // a battle environment it starts at 50.
    const Vector2 side = Random::onCircle((field ? field->playerMoveField : 0) + beyondTheField);
    transform().jumpTo({side.x, 0, side.y}, looking({-side.x, 0, -side.y}));
    if (fire) fire->setActive(true);  // before the jump, it would leave flames in the middle
    if (BattleMission::difficulty() != MissionDifficulty::Hard) return;
    constexpr float hardSpeed = 1.5f, hardInterval = 0.5f;
    // Both factors work on what the template says: the defaults become 0.075 of top speed and
    // 0.125 seconds.
    deathWallSpeedMultiplier *= hardSpeed;
    damageInterval *= hardInterval;
}

void SolarFlareHazardController::dieDown() {
    isOut = true;
    // Only the children go dark. onFrame still runs, finds the ship outside and starts the fade.
    for (SceneObject* part : object().children()) part->setActive(false);
}

bool SolarFlareHazardController::reaches(Vector3 place, float room) const {
    const auto& wall = require<BoxCollider>();
    // Only depth counts, not width. With the front at 50, a place at 60 is 10 before it: reached
    // with a room of 20, not with 5.
    return !isOut && transform().toLocal(place).z - wall.centre.z - wall.size.z / 2 < room;
}

void SolarFlareHazardController::onFrame(float seconds) {
    ShipController* flagship = ShipInstanceManager::flagship();
    const bool isAlive = flagship && !flagship->isDeadOrDestroyed();
    if (isAlive && !isOut && isPlayerInputEnabled()) advance(*flagship, seconds);
    const bool isInside = isAlive && !isOut && touches(*flagship);
    BattleView::current().hazards.set(*this, isInside);
    if (isInside && nextBurn.every(damageInterval, clock())) burn(*flagship);
    if (sea && isAlive) sea->setActive(isInside);  // a wreck goes on burning
    // True only in the frame in which contact ends, be it by escape, death or dieDown.
    if (std::exchange(wasInside, isInside) && !isInside)
        fade.start(*this, heat, 0.f, {.seconds = 0.5}, [this](float strength) { setHeat(strength); });
}

/// The fire is seen where the player is.
void SolarFlareHazardController::advance(const ShipController& flagship, float seconds) {
    transform().move(transform().forward() * flagship.ship.getMaxForwardSpeed() * deathWallSpeedMultiplier * seconds);
    if (!fire) return;
    constexpr float seaReach = 85;  // none of it burns before the front
    const Vector3 ship = transform().toLocal(flagship.transform().position());
    const float front = fire->transform.localPose().position.z;
    fire->transform.setLocalPosition({ship.x, 0, front});
    // With the front at 100, a ship at 50 has the flames at 15, and one at -20 has them at -20.
    if (sea) sea->transform.setLocalPosition({ship.x, 0, std::min(ship.z, front - seaReach)});
}

bool SolarFlareHazardController::touches(const ShipController& unit) const {
    const auto hulls = unit.object().allInChildren<Collider>();
    return std::ranges::any_of(
        hulls, [&](const Collider* hull) { return !hull->isTrigger && require<BoxCollider>().touches(*hull); });
}

void SolarFlareHazardController::burn(ShipController& flagship) {
    // A fade still running would pull the glow down again after the next line.
    fade.stop();
    setHeat(std::min(heat + tintChange, 1.f));
    if (!engine().sound.find(burnSound)) engine().sound.play(burnSound, {.on = flagship.object()});
    // Counts from full hit points, not from those left: by default 1% every quarter of a second.
    flagship.onPureDamageReceived(flagship.ship.getMaxHp() * wallDmg);
}

void SolarFlareHazardController::setHeat(float strength) {
    heat = strength;
    engine().drawing.looks[look].set(*this, strength > 0, strength);
}

void SolarFlareHazardController::onDisable() { setHeat(0); }
