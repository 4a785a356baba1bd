#include "battle_ui/battle_pointer.h"

#include <algorithm>
#include <functional>

#include "battle_ui/marks/guest_sign.h"
#include "battle_ui/unit_looks.h"
#include "combat/battle_camera_service.h"
#include "combat/battle_view.h"
#include "combat/on_tap_or_lmb_listener.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "foundation/cameras/camera_extensions.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "weapons/in_area.h"
#include "weapons/player_weapon_controller.h"
#include "weapons/weapon_sides.h"

static constexpr float rayDepth = 2500;

std::optional<Vector3> BattlePointer::project(Engine& engine, Vector2 pixel) {
    return CameraExtensions::pointOnIce(engine.cameras.view(), pixel);
}

/// The living units whose hulls are seen at that pixel of a picture, or close beside it, the nearest to the eye first.
/// The flagship is not among them.
static std::vector<ShipController*> unitsAt(Engine& engine, const View& picture, Vector2 pixel) {
    std::vector<ShipController*> found;
    for (const Hit& hit :
         engine.physics.sweep(picture.eye.position, PlayerWeaponController::ownHull, picture.directionThrough(pixel),
                              rayDepth, {.layers = WeaponSides::units()}))
        if (auto* unit = ShipController::of(*hit.collider); unit && !unit->isDeadOrDestroyed())
            if (!unit->isPlayerPrimaryUnit) found.push_back(unit);
    return found;
}

static GuestSign* whoWaitsToBeHailed(const ShipController& unit) {
    auto* sign = unit.get<GuestSign>();
    return sign && sign->canBeHailed() ? sign : nullptr;
}

/// Whether a click at that point, where a friend or a guest is seen, may be meant for an enemy beside him: for one who
/// flies there, or has just been sunk. Craft are fast, and their fights are wide. They go up at once and leave no hull,
/// but as long as the blast is seen, the hand still fires at them.
static bool isBesideEnemy(Vector3 point, const ShipController& friendly) {
    constexpr float besideShip = 15, aroundCraft = 50;
    auto isEnemy = [](const ShipController* other) {
        return isHostile(other->faction(), Faction::Friendly) && !other->canBeFetched();
    };
    auto isCraftNear = [&](const ShipController* other) {
        return other->unitType == UnitType::Fighter && isEnemy(other) &&
               distance(other->transform().position(), point) < aroundCraft;
    };
    const InArea beside(point, friendly.squadron ? aroundCraft : besideShip);
    return std::ranges::any_of(beside.units, isEnemy) || std::ranges::any_of(beside.wrecks, isEnemy) ||
           std::ranges::any_of(friendly.scene().all<ShipController>(), isCraftNear);
}

/// Nobody means to fire at a friend, at a guest who waits to be hailed, or at a boat that can be fetched.
static bool isSpared(const ShipController* unit) {
    return unit->isPlayerOwned() || unit->isFriendlyNPC() || whoWaitsToBeHailed(*unit) || unit->canBeFetched();
}

static bool isOnFlagship(Vector3 point) {
    const ShipController* flagship = ShipInstanceManager::flagship();
    return flagship && !flagship->isPointOutsideShip(point, PlayerWeaponController::ownHull);
}

/// Whom a click there is for, so that it is no shot: a friend, a guest who waits to be hailed, or else a boat that can
/// be fetched. On the flagship's own hull it is for her, whoever flies over her: she could not fire there.
static ShipController* addresseeAt(Engine& engine, const View& picture, Vector2 pixel) {
    const auto point = CameraExtensions::pointOnIce(picture, pixel);
    if (point && isOnFlagship(*point)) return ShipInstanceManager::flagship();
    const std::vector<ShipController*> seen = unitsAt(engine, picture, pixel);
    if (!point || seen.empty() || !std::ranges::all_of(seen, isSpared)) return nullptr;
    ShipController* meant = *std::ranges::min_element(seen, {}, &ShipController::canBeFetched);
    return isBesideEnemy(*point, *meant) ? nullptr : meant;
}

/// The picture at which the player has aimed: the present one, unless nobody is in it where he points. Outside of move
/// mode it may have turned since, and then it is one in which somebody was there.
static View pictureAimedAt(Engine& engine, const std::function<bool(const View&)>& isAnybodyIn) {
    const View now = engine.cameras.view();
    if (PlayerCommand::current().isInMovementMode() || isAnybodyIn(now)) return now;
    const auto& before = BattleCameraService::instance()->lastPictures();
    const auto aimedAt = std::ranges::find_if(before, isAnybodyIn);
    return aimedAt == before.end() ? now : *aimedAt;
}

/// Ships are only steered, and so is a squadron when a friend is there now.
std::optional<Vector3> BattlePointer::goalAt(Engine& engine, Vector2 pixel) {
    const PlayerUnit* unit = PlayerCommand::current().selectedUnit();
    if (!unit || unit->isShip() || addresseeAt(engine, engine.cameras.view(), pixel)) return project(engine, pixel);
    auto isAnybodyIn = [&](const View& picture) {
        const auto point = CameraExtensions::pointOnIce(picture, pixel);
        return point && (unit->targetAt(*point) || isOnFlagship(*point));
    };
    return CameraExtensions::pointOnIce(pictureAimedAt(engine, isAnybodyIn), pixel);
}

/// Enemies are fired at, and friends are turned to. A flagship that is selected already is nobody to turn to: she has
/// sailed on since, and each shot close ahead of her bow would be taken for a click on her.
static View pictureOfClick(Engine& engine, Vector2 pixel) {
    return pictureAimedAt(engine, [&](const View& picture) {
        const auto point = CameraExtensions::pointOnIce(picture, pixel);
        if (point && UnitLooks::enemyAt(*point)) return true;
        const ShipController* friendly = addresseeAt(engine, picture, pixel);
        return friendly && !(friendly->isPlayerPrimaryUnit && UnitLooks::isFlagshipSelected());
    });
}

std::optional<Vector3> BattlePointer::aimAt(Engine& engine, Vector2 pixel) {
    return CameraExtensions::pointOnIce(pictureOfClick(engine, pixel), pixel);
}

bool BattlePointer::isOverPrey(Engine& engine, Vector2 pixel) {
    const auto point = project(engine, pixel);
    const PlayerUnit* unit = PlayerCommand::current().selectedUnit();
    auto isFairGame = [](const ShipController* other) {
        return other->isNeutralNPC() && !other->damageOff.held() && !isSpared(other);
    };
    return point &&
           (UnitLooks::enemyAt(*point) || (unit && unit->targetAt(*point)) ||
            (flagshipWeapons() && std::ranges::any_of(unitsAt(engine, engine.cameras.view(), pixel), isFairGame)));
}

void BattlePointer::pull(Engine& engine, Vector2 pixels) {
    if (pixels != Vector2()) BattleCameraService::instance()->panCameraDirect(pixels / engine.cameras.size.y);
}

static OnTapOrLMBListener* listenerAt(Engine& engine, Vector2 pixel) {
    const View view = engine.cameras.view();
    for (const Hit& hit :
         engine.physics.rayThrough(view.eye.position, view.directionThrough(pixel), rayDepth, {.triggers = true}))
        if (auto* listener = hit.collider->get<OnTapOrLMBListener>(); listener && listener->running()) return listener;
    return nullptr;
}

bool BattlePointer::claim(Engine& engine, Vector2 pixel) {
    if (auto* listener = listenerAt(engine, pixel)) {
        listener->onTapOrLMB.raise();
        return true;
    }
    PlayerCommand& command = PlayerCommand::current();
    const auto point = project(engine, pixel);
    return point ? command.pick(*point) : command.isAnyAwaitingInteraction();
}

PlayerWeaponController* BattlePointer::flagshipWeapons() {
    auto* weapons = PlayerWeaponController::instance();
    return weapons && weapons->getCurrentWeapon() && UnitLooks::isFlagshipSelected() &&
                   !ShipInstanceManager::flagship()->isDeadOrDestroyed()
               ? weapons
               : nullptr;
}

/// Allies who are not the player's to command have nothing to say.
static void address(const ShipController& unit) {
    if (GuestSign* guest = whoWaitsToBeHailed(unit)) return guest->onHailed.raise();
    PlayerCommand& command = PlayerCommand::current();
    auto* own = (unit.squadron ? *unit.squadron : unit.object()).get<PlayerUnit>();
    if (std::ranges::count(command.units(), own) && own != command.markedUnit()) command.selectUnit(*own);
}

void BattlePointer::fire(Engine& engine, Vector2 pixel) {
    if (BattleView::current().displaysInert.held() || PlayerCommand::current().isFlagshipLost()) return;
    const View picture = pictureOfClick(engine, pixel);
    if (const ShipController* unit = addresseeAt(engine, picture, pixel)) return address(*unit);
    PlayerWeaponController* weapons = flagshipWeapons();
    const auto point = CameraExtensions::pointOnIce(picture, pixel);
    if (!point || !weapons) return;
    if (!PlayerCommand::current().areOrdersLate()) weapons->fireCurrentWeapon(*point);
    else engine.sound.play("Sound/ui_not_ready", {.channel = SoundChannel::Interface});
}
