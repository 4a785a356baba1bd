/*
 * Builds afresh in every frame what the display shows: a mark for each living ship, the size and
 * strength of both fleets, and a card for the ship that the camera follows. Hulls are first summed
 * into their fleet and only then divided by its listed size, so the order of the two loops
 * matters. H hides or shows the display, and Space slows the clock.
 */
#include "devtools/proving_ground/proving_ground_ui_controller.h"

#include "devtools/proving_ground/proving_ground_controller.h"
#include "devtools/spectator_camera.h"
#include "engine/drawing/model_renderer.h"
#include "engine/engine.h"
#include "engine/models/model.h"
#include "npc/npc_weapon_controller.h"
#include "ships/ship_controller.h"

static const RegisterComponent<ProvingGroundUIController> registered;

void ProvingShipModel::fields(Fields& f) {
    f("ship", ship);
    f("name", name);
    f("side", side);
    f("hull", hull);
    f("above", above);
    f("target", target);
}

static constexpr float slowMotion = 0.15f;

// A ship without a gunner, or whose gunner has no target, gets an empty target text.
static ProvingShipModel describe(const ShipController& unit) {
    auto* gunner = unit.get<NPCWeaponController>();
    const ShipController* target = gunner ? gunner->targetShip() : nullptr;
    return {.ship = unit.object(),
            .name = unit.ship.display.nameOrUnknown(),
            .side = unit.isEnemyNPC() ? ProvingSide::Enemy : ProvingSide::Ours,
            .hull = unit.currentHitPoints() / unit.ship.getMaxHp(),
            .above = unit.require<ModelRenderer>().shape().bounds.size().z * 0.3f,
            .target = target ? target->ship.display.nameOrUnknown() : ""};
}

void ProvingGroundUIController::onFrame(float) {
    if (engine().input.pressed("h")) screen.isOpen() ? screen.hide() : onEnable();
    if (engine().input.pressed("space")) engine().clock.scale.set(*this, slow = !slow, slowMotion);
    model = {};
    auto* camera = object().getInChildren<SpectatorCamera>();
    for (ShipController* unit : scene().all<ShipController>()) {
        if (unit->unitType != UnitType::Ship || unit->isDeadOrDestroyed()) continue;
        ProvingShipModel ship = describe(*unit);
        ProvingFleetModel& fleet = ship.side == ProvingSide::Ours ? model.ours : model.theirs;
        ++fleet.ships;
        fleet.strength += ship.hull;
        // Copied before the move in the next line, which leaves nothing to rely on in ship.
        if (camera && camera->followed == ship.ship) model.watched.push_back(ship);
        model.ships.push_back(std::move(ship));
    }
    // Divides by the ships listed, not by those alive, so a lost ship counts as nothing: three
    // left of four, each with half its hull, give 1.5 / 4 = 0.375.
    for (const ProvingFleet& fleet : require<ProvingGroundController>().fleets)
        (fleet.side == Faction::Enemy ? model.theirs : model.ours).strength /= float(fleet.ships.size());
}
