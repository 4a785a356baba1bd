/*
 * Builds the list of map icons anew in every frame, so no icon outlives the state that it was made
 * from. Each group of units has its own method, with its own rules for camera height and for what
 * the player may know. Ships go through iconOf, and every icon ends in add, where a MapSign on the
 * object can change or suppress it. The player's own units are left out of the general passes,
 * because addOwn gives them their number and selection.
 */
#include "battle_ui/marks/map_icons_ui_controller.h"

#include "battle_ui/marks/guest_sign.h"
#include "battle_ui/marks/map_sign.h"
#include "combat/battle_stage.h"
#include "combat/battle_view.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/fighter_groups.h"
#include "ships/flight/ship_arrival.h"
#include "ships/ship_controller.h"
#include "ships/ship_extensions.h"
#include "ships/ship_instance_manager.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"

static const RegisterComponent<MapIconsUIController> registered;

void MapIcon::fields(Fields& f) {
    f("object", object);
    f("offset", offset);
    f("icon", icon);
    f("colour", colour);
    f("label", label);
    f("veterancy", veterancy);
    f("number", number);
    f("angle", angle);
    f("progress", progress);
    f("hull", hull);
    f("ammo", ammo);
    f("hasProgress", hasProgress);
    f("hasHull", hasHull);
    f("isSquadron", isSquadron);
    f("hasAmmo", hasAmmo);
    f("isFighting", isFighting);
    f("isEmpty", isEmpty);
    f("isSelected", isSelected);
    f("isSmall", isSmall);
    f("flashes", flashes);
}

void MapIconsUIController::fields(Fields& f) {
    UIController::fields(f);
    f("mapIconsVisibleDistance", mapIconsVisibleDistance);
    f("fighterIndicatorVisibleDistance", fighterIndicatorVisibleDistance);
}

float MapIconsUIController::cameraHeight() const { return engine().cameras.main().transform.position().y; }

// Both are needed: outside movement mode the camera's height alone does not bring up the map.
bool MapIconsUIController::isMapShown() const {
    return PlayerCommand::current().isInMovementMode() && cameraHeight() > mapIconsVisibleDistance;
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
    model.icons.clear();
    // The icons are cleared before this test, so the end of the battle leaves an empty map and not
    // the last picture.
    if (BattleStage::isOver()) return;
    if (isMapShown()) addOthers();
    // Missiles depend on movement mode and full map information, not on the height of the camera.
    if (PlayerCommand::current().isInMovementMode() && BattleView::current().fullMapInfo.held()) addMissiles();
    // Signs on ships are passed over here, because addOthers and addOwn hand them to add together
    // with the ship's icon. Those that stand alone start with no kind, and add takes it from the
    // sign.
    for (MapSign* sign : scene().all<MapSign>())
        if (!sign->get<ShipController>() && (sign->isAlwaysShown || isMapShown()))
            add({.object = sign->object(), .colour = "text"}, sign);
    addSquadrons();
    addOwn();
}

// The hull is filled in regardless, but hasHull is set only while full map information is held.
MapIcon MapIconsUIController::iconOf(const ShipController& unit) const {
    const auto* arrival = unit.get<ShipArrival>();
    return {.object = unit.object(),
            .icon = kindOf(unit),
            .colour = nameOf(UnitLooks::sideOf(unit)),
            .veterancy = ShipExtensions::getVeterancySymbol(unit.ship),
            .angle = headingOf(unit.object()),
            .hull = UnitLooks::hullOf(unit),
            .hasHull = BattleView::current().fullMapInfo.held(),
            .flashes = arrival ? arrival->landings : 0};
}

static bool isAmong(const std::vector<PlayerUnit*>& listed, const Component& unit) {
    // Compares the objects, not the components: a PlayerUnit and a ShipController of the same ship
    // are different components on one object.
    return std::ranges::count(listed, &unit.object(), [](auto* one) { return &one->object(); });
}

void MapIconsUIController::addOthers() {
    const ShipInstanceManager* manager = ShipInstanceManager::instance();
    if (!manager) return;
    const std::vector<PlayerUnit*> own = PlayerCommand::current().units();
    for (Faction side : {Faction::Neutral, Faction::Friendly, Faction::Enemy}) {
        // A blind flagship loses the enemy's icons, while neutral and friendly ones stay.
        if (side == Faction::Enemy && UnitLooks::isFlagshipBlind()) continue;
        for (ShipController* unit : manager->units(side)) {
            const auto* guest = unit->get<GuestSign>();
            const bool hasButton = guest && guest->canBeHailed();
            // A guest with a button gets no icon here; once he cannot be hailed any more, he is
            // treated like any other ship.
            if (isAmong(own, *unit) || hasButton || !unit->isOnChart()) continue;
            add(iconOf(*unit), unit->get<MapSign>());
        }
    }
}

/// Squadrons have icons only from high up: from close by their craft are seen well enough. How much an enemy squadron
/// has left to fire nobody knows, until it is nothing.
void MapIconsUIController::addSquadrons() {
    // This limit does not ask for movement mode, so squadrons can have icons while isMapShown is
    // false.
    if (cameraHeight() < fighterIndicatorVisibleDistance) return;
    const std::vector<PlayerUnit*> own = PlayerCommand::current().units();
    for (Faction side : {Faction::Friendly, Faction::Enemy}) {
        if (side == Faction::Enemy && UnitLooks::isFlagshipBlind()) continue;
        for (FighterGroupController* group : FighterGroups::current().of(side)) {
            // The test for being out comes before leaderFighter is used for the place and heading
            // below.
            if (isAmong(own, *group) || !group->isOut()) continue;
            // hasAmmo keeps its default of false, so only isEmpty tells of the ammunition. It also
            // needs a maxAmmo above 0, or a squadron that carries none would count as having fired
            // everything.
            add({.object = group->leaderFighter()->object(),
                 .offset = group->wayToSign(),
                 .icon = "fighter",
                 .colour = nameOf(group->isPlayerOwned()   ? UnitLooks::Side::Ours
                                  : side == Faction::Enemy ? UnitLooks::Side::Enemy
                                                           : UnitLooks::Side::Friend),
                 .angle = headingOf(group->leaderFighter()->object()),
                 .hull = UnitLooks::partOf(group->currentHp(), group->maxHp()),
                 .hasHull = true,
                 .isSquadron = true,
                 .isFighting = group->isInCombat(),
                 .isEmpty = group->maxAmmo() > 0 && group->totalAmmo() <= 0},
                group->get<MapSign>());
        }
    }
}

void MapIconsUIController::addOwn() {
    for (PlayerUnit* unit : PlayerCommand::current().units()) {
        // Zero marks a unit without a row in the list, and so without a number to show.
        if (unit->numberInList == 0) continue;
        const std::optional<float> ammo = unit->ammo();
        // Whether a unit reports ammo picks the rule. With the default distances and a camera at
        // 60, a unit with ammo is shown because 60 is not below 40, while one without has to wait
        // for movement mode and a height above 140.
        if (ammo ? cameraHeight() < fighterIndicatorVisibleDistance : !isMapShown()) continue;
        MapIcon icon;
        const auto* group = unit->get<FighterGroupController>();
        const auto* ship = unit->get<ShipController>();
        // Each kind is asked in its own way whether it is there: a squadron must be out, a ship on
        // the chart, and anything else needs an active object.
        if (group ? !group->isOut() : ship ? !ship->isOnChart() : !unit->object().active()) continue;
        // A ship gets the same icon as in addOthers, with its hull hidden unless map information
        // is full. Other units of the player always show their hull.
        if (ship) icon = iconOf(*ship);
        else
            icon = {.object = unit->object(),
                    .offset = unit->wayToSign(),
                    .icon = "fighter",
                    .angle = headingOf(unit->object()),
                    .hull = unit->hull(),
                    .ammo = ammo.value_or(0),
                    .hasHull = true,
                    .isSquadron = true,
                    .hasAmmo = ammo.has_value(),
                    .isFighting = group && group->isInCombat(),
                    .isEmpty = ammo && *ammo <= 0};
        // Set for both branches: it replaces the side's colour from iconOf and fills the one that
        // the other branch leaves empty.
        icon.colour = nameOf(UnitLooks::Side::Ours);
        icon.number = std::to_string(unit->numberInList);
        icon.isSelected = unit == PlayerCommand::current().selectedUnit();
        add(std::move(icon), unit->get<MapSign>());
    }
}

/// Where a unit flies to, as it is seen in the picture.
float MapIconsUIController::headingOf(const SceneObject& unit) const {
    const View view = engine().cameras.view();
    const Vector3 here = unit.transform.position();
    // Projects the unit and a point one step ahead of it, so the angle follows the turn and tilt
    // of the camera and not the compass of the world.
    const Vector2 way = view.placeOf(here + unit.transform.rotation() * forward).pixel - view.placeOf(here).pixel;
    // Pixels count downwards, hence the minus: a way of (0, -10) gives 0 degrees, straight up, and
    // (10, 0) gives 90, to the right.
    return glm::degrees(std::atan2(way.x, -way.y));
}

void MapIconsUIController::addMissiles() {
    const auto* weapons = WeaponSpawnController::instance();
    if (!weapons) return;
    for (const Handle<ProjectileController>& missile : weapons->projectiles()) {
        // The handle is tested first, since a missile may be gone while it is still listed.
        if (!missile || missile->isDeadOrDestroyed() || !missile->isOnChart) continue;
        const UnitLooks::Side side = missile->isPlayerOwned()                  ? UnitLooks::Side::Ours
                                     : missile->isEnemyOwned()                 ? UnitLooks::Side::Enemy
                                     : missile->faction() == Faction::Friendly ? UnitLooks::Side::Friend
                                                                               : UnitLooks::Side::Nobody;
        add({.object = missile->object(), .icon = "misc", .colour = nameOf(side), .isSmall = true}, nullptr);
    }
}

void MapIconsUIController::add(MapIcon icon, const MapSign* sign) {
    // A held hidden suppresses the icon altogether, including that of the ship or squadron on
    // which the sign stands.
    if (sign && sign->hidden.held()) return;
    if (sign) {
        // The sign's icon replaces the kind even for a ship, whereas its colour does so only if it
        // has one.
        icon.icon = sign->icon;
        if (!sign->colour.empty()) icon.colour = sign->colour;
        icon.label = sign->label;
        icon.progress = sign->progress;
        // A negative progress means that there is none to show; 0 still counts as progress that
        // has just begun.
        icon.hasProgress = sign->progress >= 0;
        // This overrides what the caller found: a squadron in combat is not shown as fighting if
        // its sign is not fought over.
        icon.isFighting = sign->isFoughtOver;
    }
    // A letter stands where the icon would be.
    icon.icon = icon.label.empty() ? "Units/ic_map_indicator_" + icon.icon : "";
    model.icons.push_back(std::move(icon));
}
