/*
 * Turns the state of the battle into the model that its screen shows. Each frame it drops the
 * signs that have run out, then makes sure of a target, and only then fills marks, target,
 * flagship and missiles, because the marks compare each unit with that target. Troubles and
 * support points go straight into the model when they are reported, while blows wait in a counter
 * for the next frame. The choice of missile runs both ways: a change in the model is passed on to
 * the weapons.
 */
#include "battle_ui/battle_ui_controller.h"

#include <algorithm>

#include "battle/battle_tracking_service.h"
#include "battle/mission_config_service.h"
#include "engine/cameras/virtual_camera.h"
#include "engine/drawing/model_renderer.h"
#include "engine/models/model.h"
#include "foundation/cameras/virtual_camera_extensions.h"
#include "foundation/constants.h"
#include "foundation/defaults_service.h"
#include "ships/armor_controller.h"
#include "ships/ship_aux_power_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_subsystems_controller.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<BattleUIController> registered;

using namespace battle_model;

static constexpr float mostSupportPoints = 5;
static constexpr float signSeconds = 3, signSpacing = 4.5f;

BattleUIController::BattleUIController() : UIController("Battle") {
    screen.on("ability", [](const battle_model::Ability&) {});  // no ship has abilities yet, so no button is shown
}

void BattleUIController::onStart() { install(); }

// A negative amount takes points away. The sum stays within 0 and 5, so 4.5 and 1 more make 5, and
// the rest is lost.
void BattleUIController::addSupportPoints(float points) { model.support = std::clamp(model.support + points, 0.f, mostSupportPoints); }

void BattleUIController::targetClosestEnemyTo(Vector3 point) {
    auto* mission = MissionConfigService::instance();
    // Without a mission there is no target at all, not the old one.
    aimedAt = mission ? mission->shipManager().findClosestEnemyShip(point) : nullptr;
}

void BattleUIController::targetNext() {
    auto* mission = MissionConfigService::instance();
    if (!mission) return;
    // The search starts from the present target, not from the player, and from the origin when
    // there is none.
    auto enemies = mission->shipManager().findEnemyShipsByDistance(aimedAt ? aimedAt->transform().position() : Vector3());
    // The present target is an enemy too and lies at distance 0, so it has to go before the first
    // one is taken. If nobody else is left, it stays the target.
    std::erase(enemies, aimedAt.get());
    if (!enemies.empty()) aimedAt = enemies.front();
}

void BattleUIController::showBlow(bool isSecondary, bool) {
    // Only counted here; showFlagship copies the total into the model, even if no camera is live
    // to shake.
    ++blows;
    if (auto* camera = engine().cameras.live())
        VirtualCameraExtensions::shakeFrom(*camera, isSecondary ? 0.15f : 0.5f, 40, isSecondary ? 0.3f : 0.8f);
}

void BattleUIController::showExplosion() {
    if (auto* camera = engine().cameras.live()) VirtualCameraExtensions::shakeFrom(*camera, 0.5f, 100, 5);
}

// ---- What is shown ----

static Side sideOf(const ShipController& unit) {
    // Ownership is asked first, so a unit of the player is Ours whatever the later questions would
    // say.
    return unit.isPlayerOwned() ? Side::Ours : unit.isEnemyNPC() ? Side::Enemy : unit.isFriendlyNPC() ? Side::Friend : Side::Nobody;
}
static float hullOf(const ShipController& unit) {
    // The divisor is at least 1, so a ship without a maximum does not divide by zero. 30 of 120
    // points give 0.25, and negative points give an empty bar.
    return std::clamp(unit.currentHitPoints() / std::max(1.f, unit.ship.getMaxHp()), 0.f, 1.f);
}
/// Of what stands over a ship.
static float heightOver(const ShipController& unit) {
    auto* shape = unit.get<ModelRenderer>();
    // A model 20 wide gets its mark 12 above it; a unit without a model gets 4.
    return shape ? shape->shape().bounds.size().x * 0.6f : 4;
}
static std::string modelOf(const ShipController& unit) {
    auto* shape = unit.get<ModelRenderer>();
    return shape ? shape->model : "";
}

/// Icons and texts call the operations of a ship its sensors.
static std::string nameOf(SubsystemType room) {
    // The value of the enum is the index, so the order here must follow SubsystemType. The first
    // place is empty because no room shown here uses it.
    static constexpr std::array names{"", "engines", "reactor", "weapons", "sensors"};
    return names[size_t(room)];
}

static Condition conditionOf(SubsystemState state) {
    return state == SubsystemState::Functional ? Condition::Ready
           : state == SubsystemState::Damaged  ? Condition::Impaired
                                               : Condition::Disabled;
}

static std::vector<Room> roomsOf(const ShipController& unit) {
    std::vector<Room> rooms;
    auto* systems = unit.subsystemsController();
    if (!systems) return rooms;
    for (SubsystemType type : {SubsystemType::Engines, SubsystemType::Reactor, SubsystemType::Weapons, SubsystemType::Operations}) {
        // A system with a maximum of 0 is left out, so a ship may show fewer than four rooms.
        if (systems->of(type).max <= 0) continue;
        std::string name = nameOf(type);
        rooms.push_back({"subsystem_" + name, "hangar_info_subsystems_description_" + name, systems->of(type).ratio(),
                         conditionOf(systems->state(type))});
    }
    return rooms;
}

/// A second failure of the same room takes the place of the first.
void BattleUIController::showTrouble(const ShipController& unit, SubsystemType room, SubsystemState state) {
    Sign sign{.ship = unit.object(), .room = "subsystem_" + nameOf(room)};
    sign.condition = conditionOf(state);
    std::string text = sign.condition == Condition::Impaired ? "title_subsystem_impaired" : "title_subsystem_disabled";
    sign.text = DefaultsService::getDefaultString(text, {sign.room, DefaultsService::getDefaultString(sign.room)});
    // Game seconds, the same clock that onFrame compares with: a sign made at 10 goes at 13.
    sign.until = clock().gameSeconds + signSeconds;
    auto isOfShip = [&](const Sign& other) { return other.ship == sign.ship; };
    // With two signs over the ship already, the new one stands 3 * 4.5 = 13.5 above the usual
    // height.
    sign.height = heightOver(unit) + signSpacing * float(1 + std::ranges::count_if(model.signs, isOfShip));
    auto known = std::ranges::find_if(model.signs, [&](const Sign& other) { return isOfShip(other) && other.room == sign.room; });
    if (known == model.signs.end()) return model.signs.push_back(sign);
    // The renewed sign keeps its old place in the row; the height worked out above counted the
    // sign itself and would move it up.
    sign.height = known->height;
    *known = sign;
}

void BattleUIController::onFrame(float) {
    // Done before the mission is asked for, so that signs run out even without one.
    std::erase_if(model.signs, [&](const Sign& sign) { return clock().gameSeconds >= sign.until; });
    auto* mission = MissionConfigService::instance();
    if (!mission) return;
    ShipController* player = mission->shipManager().playerShip();
    // This must come before showMarks and showTarget, which would otherwise show a sunk ship as
    // the target for a frame.
    if (!aimedAt || aimedAt->isDeadOrDestroyed()) targetClosestEnemyTo(player ? player->transform().position() : Vector3());
    if (auto* tracking = BattleTrackingService::instance()) model.seconds = tracking->session.gameTime;
    showMarks();
    showTarget(player);
    // Without a flagship, marks and target are still shown, at distance 0, while her own figures
    // and the missiles stay as they were last filled.
    if (!player) return;
    showFlagship(*player);
    showMissiles(*player);
}

void BattleUIController::showMarks() {
    auto* mission = MissionConfigService::instance();
    // The mission is not checked here because onFrame has done so; call this only after such a
    // check.
    ShipController* player = mission->shipManager().playerShip();
    model.marks.clear();
    for (Faction faction : {Faction::Enemy, Faction::Friendly})
        for (ShipController* unit : mission->shipManager().units(faction)) {
            // Inactive units get no mark, though they still belong to their faction.
            if (unit->isDeadOrDestroyed() || !unit->object().active()) continue;
            float away = player ? distance(player->transform().position(), unit->transform().position()) : 0;
            model.marks.push_back({.ship = unit->object(),
                                   .name = unit->ship.display.nameOrUnknown(),
                                   .hull = hullOf(*unit),
                                   .height = heightOver(*unit),
                                   .distance = int(away),
                                   .side = sideOf(*unit),
                                   .isTarget = unit == aimedAt.get()});
        }
}

void BattleUIController::showFlagship(ShipController& player) {
    Flagship& ship = model.flagship;
    ship.name = player.ship.display.nameOrUnknown();
    ship.model = modelOf(player);
    ship.hull = hullOf(player);
    // Fractions are cut off, so 0.9 points read as 0 while the hull bar is not quite empty.
    ship.points = int(std::max(0.f, player.currentHitPoints())), ship.most = int(player.ship.getMaxHp());
    ship.hits = blows;
    ship.rooms = roomsOf(player);
    // A maximum of 0 gives an empty bar instead of a division by zero.
    if (auto* power = player.apController()) ship.power = power->maxAp() > 0 ? power->currentAp() / power->maxAp() : 0;
    if (auto* armor = player.armorController()) {
        // The order must be that of the armour controller's sectors: 0 is the bow, 1 the stern, 2
        // port and 3 starboard.
        Armour* sides[]{&ship.bow, &ship.stern, &ship.port, &ship.starboard};
        for (size_t i = 0; i < 4; ++i) {
            // Broken is asked first. Thin begins strictly below half: 50 of 100 is still Whole, 49
            // is Thin.
            const ArmorSector& sector = armor->sectors[i];
            *sides[i] = sector.isBroken()                                   ? Armour::Broken
                        : sector.currentHitPoints < sector.maxHitPoints / 2 ? Armour::Thin
                                                                            : Armour::Whole;
        }
    }
}

void BattleUIController::showTarget(const ShipController* player) {
    // An empty optional, not a blank record, tells the screen that there is no target.
    if (!aimedAt) return model.target.reset();
    Target& shown = model.target ? *model.target : model.target.emplace();
    shown.name = aimedAt->ship.display.nameOrUnknown();
    shown.kind = Ship::DisplayStats::getTypeLabel(aimedAt->ship.display.type);
    shown.model = modelOf(*aimedAt);
    shown.distance = player ? int(distance(player->transform().position(), aimedAt->transform().position())) : 0;
    shown.hull = hullOf(*aimedAt);
    shown.stars = std::vector<std::string>(size_t(aimedAt->ship.display.veterancy), "star");
    shown.rooms = roomsOf(*aimedAt);
}

void BattleUIController::showMissiles(ShipController&) {
    auto* weapons = PlayerWeaponController::instance();
    if (!weapons) return;
    // `shownMissile` is what this method wrote last, so a difference means that another missile
    // has been chosen in the model since. This has to run before the list is cleared, because the
    // index is looked up in the old list, which has the order of the magazines.
    if (model.chosenMissile != shownMissile)
        for (size_t i = 0; i < model.missiles.size(); ++i)
            if (model.missiles[i].id == model.chosenMissile) weapons->setCurrentWeaponIndex(int(i));
    model.missiles.clear();
    for (const WeaponMagazine& magazine : weapons->magazines) {
        const std::string& icon = magazine.projectile.display.iconPath;
        model.missiles.push_back({magazine.projectile.prefabName, icon, magazine.currentAmmoCount, magazine.currentMagazineSize,
                                  std::max(1, magazine.projectile.maxMagazineSize())});
    }
    // Both get the weapon that is really in use, so the next frame sees no new choice, and an id
    // that matched nothing is put back.
    if (auto* weapon = weapons->getCurrentWeapon()) model.chosenMissile = shownMissile = weapon->projectile.prefabName;
}
