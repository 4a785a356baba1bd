#include "devtools/proving_ground/proving_ground_ui_controller.h"

#include "devtools/proving_ground/sparring_camera.h"
#include "devtools/proving_ground/sparring_hull.h"
#include "devtools/proving_ground/sparring_pilot.h"
#include "engine/drawing/model_renderer.h"
#include "engine/models/model.h"

static const RegisterComponent<ProvingGroundUIController> registered;

void SparringShipModel::fields(Fields& f) {
    f("ship", ship);
    f("name", name);
    f("side", side);
    f("hull", hull);
    f("above", above);
    f("target", target);
}

static constexpr float slowMotion = 0.15f;

static SparringShipModel describe(const SparringPilot& pilot) {
    auto& hull = pilot.require<SparringHull>();
    return {.ship = pilot.object(),
            .name = pilot.object().name,
            .side = hull.isOurs() ? SparringSide::Ours : SparringSide::Enemy,
            .hull = std::max(0.f, hull.hitPoints / hull.fullHitPoints),
            .above = pilot.require<ModelRenderer>().shape().bounds.size().z * 0.3f,
            .target = pilot.prey ? pilot.prey->object().name : ""};
}

void ProvingGroundUIController::onFrame(float) {
    if (engine().input.pressed("h")) screen.isOpen() ? screen.hide() : onEnable();
    if (engine().input.pressed("space")) scene().clock.scale.set(*this, slow = !slow, slowMotion);
    model = {};
    auto* camera = object().getInChildren<SparringCamera>();
    for (SparringPilot* pilot : scene().all<SparringPilot>()) {
        SparringShipModel ship = describe(*pilot);
        if (ship.hull <= 0) continue;
        SparringFleetModel& fleet = ship.side == SparringSide::Ours ? model.ours : model.theirs;
        ++fleet.ships;
        fleet.strength += ship.hull;
        if (camera && camera->followed == ship.ship) model.watched.push_back(ship);
        model.ships.push_back(std::move(ship));
    }
    for (auto* fleet : {&model.ours, &model.theirs}) fleet->strength /= 10;
}
