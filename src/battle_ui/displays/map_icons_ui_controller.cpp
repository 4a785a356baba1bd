/*
 * Rebuilds the icons on the map each frame. onFrame() gathers them from the other ships, the
 * missiles, the signs on objects that are no ships, and at last the player's own units. Each goes
 * through add(), where a MapSign on the object can hide the icon or change its looks. Most icons
 * need the map, which is up in movement mode when the camera is high enough; squadrons and signs
 * marked as always shown do without it.
 */
#include "battle_ui/displays/map_icons_ui_controller.h"

#include "battle_ui/displays/guest_sign.h"
#include "battle_ui/displays/map_sign.h"
#include "combat/battle_camera_service.h"
#include "combat/battle_stage.h"
#include "combat/battle_view.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "weapons/projectile_controller.h"
#include "weapons/weapon_spawn_controller.h"

static const RegisterComponent<MapIconsUIController> registered;
static const RegisterComponent<MapSign> registeredSign;

void MapSign::fields(Fields& f) {
    f("icon", icon);
    f("colour", colour);
    f("label", label);
    f("progress", progress);
    f("isAlwaysShown", isAlwaysShown);
}

void MapIcon::fields(Fields& f) {
    f("object", object);
    f("icon", icon);
    f("colour", colour);
    f("label", label);
    f("number", number);
    f("angle", angle);
    f("progress", progress);
    f("hull", hull);
    f("ammo", ammo);
    f("hasProgress", hasProgress);
    f("isSquadron", isSquadron);
    f("isEmpty", isEmpty);
    f("isSelected", isSelected);
    f("isSmall", isSmall);
    f("flashes", flashes);
}

void MapIconsUIController::fields(Fields& f) {
    UIController::fields(f);
    f("mapIconsVisibleDistance", mapIconsVisibleDistance);
}

bool MapIconsUIController::isMapShown() const {
    return PlayerCommand::current().isInMovementMode() &&
           engine().cameras.main().transform.position().y > mapIconsVisibleDistance;
}

static const char* kindOf(const ShipController& unit) {
    switch (unit.unitType) {
    case UnitType::EscapePod: return "escapePod";
    case UnitType::Fighter: return "fighter";
    case UnitType::Structure: return "structure";
    default: return "ship";
    }
}

void MapIconsUIController::onFrame(float) {
    // Cleared before the check, so that the icons vanish once the battle is over.
    model.icons.clear();
    if (BattleStage::isOver()) return;
    if (isMapShown()) {
        addOthers();
        // Missiles are on the map only while somebody holds fullMapInfo.
        if (BattleView::current().fullMapInfo.held()) addMissiles();
    }
    // Ships are passed over here because addOthers() and addOwn() hand their signs to add()
    // themselves; otherwise they would be marked twice.
    for (MapSign* sign : scene().all<MapSign>())
        if (!sign->get<ShipController>() && (sign->isAlwaysShown || isMapShown()))
            add({.object = sign->object(), .colour = "text"}, sign);
    addOwn();
}

void MapIconsUIController::addOthers() {
    const ShipInstanceManager* manager = ShipInstanceManager::instance();
    if (!manager) return;
    const std::vector<PlayerUnit*> own = PlayerCommand::current().units();
    for (Faction side : {Faction::Neutral, Faction::Friendly, Faction::Enemy}) {
        // A blind flagship loses only the enemies: neutral and friendly ships stay on the map.
        if (side == Faction::Enemy && UnitLooks::isFlagshipBlind()) continue;
        for (ShipController* unit : manager->units(side)) {
            // The player's units may also stand in a faction's list. They are left to addOwn(),
            // which knows their number, hull and ammunition. The two lists hold different
            // components, so the objects are compared.
            const bool isOwn = std::ranges::count(own, &unit->object(), [](auto* listed) { return &listed->object(); });
            const auto* guest = unit->get<GuestSign>();
            // A guest with a hail gets no icon here, not even through a MapSign, as the loop over
            // the signs passes over ships.
            const bool hasButton = guest && !guest->hail.empty();
            if (isOwn || hasButton || unit->isDeadOrDestroyed() || !unit->object().active()) continue;
            add({.object = unit->object(),
                 .icon = kindOf(*unit),
                 .colour = nameOf(UnitLooks::sideOf(*unit)),
                 .angle = headingOf(unit->object())},
                unit->get<MapSign>());
        }
    }
}

/// Squadrons are always marked: their boats are small from any height.
void MapIconsUIController::addOwn() {
    int number = 0;
    for (PlayerUnit* unit : PlayerCommand::current().units()) {
        // Counted before anything is skipped, so that a unit keeps its number: a squadron listed
        // second is "2" even when the ship before it is not drawn.
        ++number;
        // Having a value at all is what marks a squadron here. One with 0 left is still a
        // squadron, but empty; a ship has no value and is drawn only on the map.
        const std::optional<float> ammo = unit->ammo();
        if (!ammo && !isMapShown()) continue;
        const auto* ship = unit->get<ShipController>();
        add({.object = unit->middle(),
             .icon = ship ? kindOf(*ship) : "fighter",
             .colour = nameOf(UnitLooks::Side::Ours),
             .number = std::to_string(number),
             .angle = headingOf(unit->middle()),
             .hull = unit->hull(),
             .ammo = ammo.value_or(0),
             .isSquadron = ammo.has_value(),
             .isEmpty = ammo && *ammo <= 0,
             .isSelected = unit == PlayerCommand::current().selectedUnit()},
            unit->get<MapSign>());
    }
}

/// Where it flies to, as it is seen.
float MapIconsUIController::headingOf(const SceneObject& unit) const {
    const View view = engine().cameras.view();
    const Vector3 here = unit.transform.position();
    // Found by placing the unit and a point ahead of it on the screen, so the angle follows the
    // camera as well as the unit. A nose pointing up the screen gives 0, to the right 90, and down
    // 180.
    const Vector2 way = view.placeOf(here + unit.transform.rotation() * forward).pixel - view.placeOf(here).pixel;
    return glm::degrees(std::atan2(way.x, -way.y));
}

void MapIconsUIController::addMissiles() {
    const auto* weapons = WeaponSpawnController::instance();
    if (!weapons) return;
    for (const Handle<ProjectileController>& missile : weapons->projectiles()) {
        // A handle in the list may be empty when its missile has gone.
        if (!missile || missile->isDeadOrDestroyed()) continue;
        // The owner is asked before the faction: a missile counts as a friend's only if it is
        // neither the player's nor the enemy's.
        const UnitLooks::Side side = missile->isPlayerOwned()                  ? UnitLooks::Side::Ours
                                     : missile->isEnemyOwned()                 ? UnitLooks::Side::Enemy
                                     : missile->faction() == Faction::Friendly ? UnitLooks::Side::Friend
                                                                               : UnitLooks::Side::Nobody;
        add({.object = missile->object(), .icon = "misc", .colour = nameOf(side), .isSmall = true}, nullptr);
    }
}

void MapIconsUIController::add(MapIcon icon, const MapSign* sign) {
    // A held sign removes the whole icon, even that of the player's own unit.
    if (sign && sign->hidden.held()) return;
    if (sign) {
        // The sign's icon always replaces the usual one, but its colour only when it has one.
        icon.icon = sign->icon;
        if (!sign->colour.empty()) icon.colour = sign->colour;
        icon.label = sign->label;
        icon.progress = sign->progress;
        // A negative progress means none; 0 is a bar that is still empty.
        icon.hasProgress = sign->progress >= 0;
        icon.flashes = sign->flashes;
    }
    // Added last, so that callers and signs give the short name only: "fighter" becomes
    // "Units/ic_map_indicator_fighter".
    icon.icon = "Units/ic_map_indicator_" + icon.icon;
    model.icons.push_back(std::move(icon));
}
