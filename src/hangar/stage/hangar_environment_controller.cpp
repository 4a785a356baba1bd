#include "hangar/stage/hangar_environment_controller.h"

#include "engine/drawing/model_renderer.h"
#include "engine/engine.h"
#include "foundation/effects/verlet_rope.h"
#include "foundation/scenes/scene_loading_service.h"
#include "hangar/stage/ship_stand.h"
#include "ships/ship_controller.h"

static const RegisterComponent<HangarEnvironmentController> registered;

static const char* templateOf(HangarEnvironment type) {
    switch (type) {
    case HangarEnvironment::None: break;
    case HangarEnvironment::Full: return "hangar_base_full";
    case HangarEnvironment::Simple: return "hangar_base_simple";
    case HangarEnvironment::SimpleAlt: return "hangar_base_simple_alt";
    }
    return "";
}

void HangarEnvironmentController::onCreate() {
    bool isOneShot = SceneLoadingService::isOutlawsOneShotContext();
    spawnHangarBase(SceneLoadingService::instance()->params.get(
        "hangar_baseType", isOneShot ? HangarEnvironment::SimpleAlt : HangarEnvironment::Full, true));
    require<ShipStand>().onShipSpawn.subscribe(*this, [this](ShipController& ship) { attachFuelLine(ship); });
}

void HangarEnvironmentController::spawnHangarBase(HangarEnvironment type) {
    if (hangarBase) hangarBase->destroy();
    if (type != HangarEnvironment::None) hangarBase = scene().instantiate(templateOf(type), {.parent = &object()});
}

void HangarEnvironmentController::attachFuelLine(const ShipController& ship) {
    auto* hose = hangarBase ? hangarBase->getInChildren<VerletRope>(Which::All) : nullptr;
    if (!hose) return;
    SceneObject* cap = ship.object().at("fuelCap");
    hose->start = cap;
    hose->reset();
    hose->object().setActive(cap != nullptr);
}

/// A wall makes way for an eye behind it.
void HangarEnvironmentController::onFrame(float) {
    auto* room = hangarBase ? hangarBase->get<ModelRenderer>() : nullptr;
    if (!room) return;
    float side = room->transform().toLocal(engine().cameras.main().transform.position()).x;
    std::string behind = side < 0 ? "side_L" : "side_R";
    room->hidden.clear();
    if (room->has(behind)) room->hidden = {behind};
}
