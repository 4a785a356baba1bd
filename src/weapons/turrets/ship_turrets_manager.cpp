/*
 * Puts guns on a unit's mounts from a loadout, takes them off again, and draws how far they reach.
 * Each loadout entry goes through fill, which picks a record for the unit's side, to spawnTurret,
 * which clears the mount, makes the gun a child of it, sets it up and announces it. No list of
 * guns is kept: they are looked up among the children of the mounts whenever they are needed. The
 * guns share one target scan, which is dropped with removeAllTurrets and made anew for the next
 * gun.
 */
#include "weapons/turrets/ship_turrets_manager.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/drawing/model_renderer.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/engine.h"
#include "foundation/constants.h"
#include "foundation/templates/runtime_prefab_service.h"
#include "ships/ship_controller.h"
#include "ships/side_colours.h"
#include "weapons/turrets/target_scan.h"
#include "weapons/turrets/turret_controller.h"
#include "weapons/turrets/turret_effects.h"

static const RegisterComponent<ShipTurretsManager> registered;

/// About how many seconds the ring takes to grow.
static constexpr float ringSmoothing = 0.05f;

/// Enemies carry their own make of a gun, whatever their loadout calls it. A kind that a side does not have is borrowed
/// from the other one.
static const Turret* recordFor(const TurretInventoryItem& item, const ShipController& unit) {
    const Turret* enemys = RuntimePrefabService::findSimilarTurret(item.prefabName, Constants::PREFIX_ENEMY);
    const Turret* players = RuntimePrefabService::findSimilarTurret(item.prefabName, Constants::PREFIX_PLAYER);
    if (unit.isEnemyNPC()) return enemys ? enemys : players;
    const Turret* named = unit.isPlayerOwned() ? RuntimePrefabService::turretFor(item.prefabName, item.itemId)
                                               : Turret::named(item.prefabName);
    // The exact record goes first, then the player's make, then the enemies'. The result is null
    // when all three are missing, and fill then logs a warning.
    return named ? named : players ? players : enemys;
}

/// A unit that is set up anew carries other guns.
void ShipTurretsManager::onCreate() {
    require<ShipController>().onSetup.subscribe(*this, [this] {
        // A setup before the first spawn does nothing here, as onStart builds the guns from
        // whatever the record holds by then.
        if (hasSpawned) spawnTurrets();
    });
}

void ShipTurretsManager::onStart() {
    // Guns that were spawned or cleared before the start stay as they are, so a unit stripped by
    // removeAllTurrets is not armed again here.
    if (!hasSpawned) spawnTurrets();
}

void ShipTurretsManager::spawnTurrets() { spawnTurrets(require<ShipController>().ship.turretLoadout); }

void ShipTurretsManager::spawnTurrets(const std::vector<TurretInventoryItem>& loadout) {
    // Every mount is cleared first, so a shorter loadout leaves no old guns behind: with four
    // mounts and two entries, the last two end up bare.
    removeAllTurrets();
    size_t slots = require<ShipController>().turretSpawns().size();
    if (loadout.size() > slots)
        logInfo("ShipTurretsManager - spawnTurrets: trying to spawn more turrets than there are slots");
    // Entry and mount share their index. An entry without a name leaves its mount empty and does
    // not move the later ones up.
    for (size_t slot = 0; slot < std::min(slots, loadout.size()); ++slot) fill(int(slot), loadout[slot]);
}

TurretController* ShipTurretsManager::refreshTurretSpawn(int slot) {
    // This comes before the loadout is read: a slot past the end of the loadout is emptied, and
    // one without a mount throws.
    removeTurret(slot);
    const auto& loadout = require<ShipController>().ship.turretLoadout;
    return size_t(slot) < loadout.size() ? fill(slot, loadout[size_t(slot)]) : nullptr;
}

TurretController* ShipTurretsManager::fill(int slot, const TurretInventoryItem& item) {
    if (item.prefabName.empty()) return nullptr;
    if (const Turret* record = recordFor(item, require<ShipController>())) return &spawnTurret(*record, slot);
    logWarning(object().name + ": there is no turret " + item.prefabName);
    return nullptr;
}

TurretController& ShipTurretsManager::spawnTurret(const Turret& turret, int slot) {
    removeTurret(slot);
    hasSpawned = true;
    // The first gun after a clearing makes the scan and the later ones join it, so one look serves
    // them all.
    if (!scan) scan = std::make_shared<TargetScan>();
    SceneObject& made = scene().instantiate(Constants::withoutPrefix(turret.prefabName), {.parent = &mount(slot)});
    if (auto* hull = get<ModelRenderer>()) made.require<ModelRenderer>().materials = hull->model;
    auto& gun = made.require<TurretController>();
    gun.setup(turret);
    // The record has to be in place by now, because mountOn widens the scan by the range of the
    // gun.
    gun.mountOn(require<ShipController>(), scan);
    made.require<TurretEffects>().visualizeFiringArc(showsKillboxes);
    // Raised last, so that listeners get a gun that is set up, mounted and knows its carrier.
    onTurretSpawned.raise(gun);
    return gun;
}

SceneObject& ShipTurretsManager::mount(int slot) const {
    // The checked access throws for a slot that is too high, and for a negative one, too, which
    // turns into a huge index.
    return *require<ShipController>().turretSpawns().at(size_t(slot));
}

void ShipTurretsManager::removeTurret(int slot) {
    for (SceneObject* child : mount(slot).children()) child->destroy();
}

void ShipTurretsManager::removeAllTurrets() {
    hasSpawned = true;
    for (TurretController* gun : currentTurretControllers()) gun->object().destroy();
    // Guns that still hold the old scan keep it alive. The next one starts with no reach, so it
    // does not inherit that of longer guns.
    scan = nullptr;
}

std::vector<TurretController*> ShipTurretsManager::currentTurretControllers() const {
    std::vector<TurretController*> guns;
    // Bare mounts are skipped, so a place in the result is not a slot number: guns in slots 0 and
    // 2 come out at 0 and 1.
    for (Handle<SceneObject> slot : require<ShipController>().turretSpawns())
        if (auto* gun = slot->getInChildren<TurretController>(Which::All)) guns.push_back(gun);
    return guns;
}

float ShipTurretsManager::maxTurretRange() const {
    float longest = 0;
    for (TurretController* gun : currentTurretControllers()) longest = std::max(longest, gun->turret.range);
    return longest;
}

void ShipTurretsManager::visualizeKillboxes(bool shown) {
    // The flag is kept even without guns, since spawnTurret hands it to those that come later.
    if (std::exchange(showsKillboxes, shown) == shown) return;
    for (TurretController* gun : currentTurretControllers()) gun->require<TurretEffects>().visualizeFiringArc(shown);
}

void ShipTurretsManager::visualizeMaxRange(bool shown) {
    if (shown && !ringUpdate.running()) ringUpdate = showRing();
    if (shown) return;
    // The routine stops before the ring goes, because its loop uses the ring in each frame.
    ringUpdate.stop();
    if (ring) ring->object().destroy();
}

float ShipTurretsManager::ringRadius() const { return ring ? ring->radius : 0; }

/// The ring grows while the battle stands still, too.
Routine ShipTurretsManager::showRing() {
    if (ring) ring->object().destroy();
    ring = scene().instantiate("turretRing", {.parent = &object()}).require<RingRenderer>();
    float growth = 0;
    while (true) {
        ring->transform().setRotation(Quaternion());
        // The range is asked for in each frame, so the ring also follows when guns are swapped
        // while it is shown.
        ring->radius = follow(ring->radius, maxTurretRange(), growth, ringSmoothing, float(Clock::frameSeconds));
        ring->colour = Vector4(Vector3(SideColours::sign(require<ShipController>())), ring->colour.a);
        co_await nextFrame();
    }
}
