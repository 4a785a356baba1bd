/*
 * Puts a room around the ship stand and fits it to each ship that comes. On creation it spawns the
 * room and then listens to the ShipStand on the same object: a ship spawned there gets the hose at
 * its cap and the posts at its keel. On each frame it hides one side wall, chosen by where the
 * main camera is. All of this works on hangarBase, which may be empty, so the methods check it
 * first.
 */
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

void HangarEnvironmentController::fields(Fields& f) {
    f("type", type);
    f("typeOneShot", typeOneShot);
}

void HangarEnvironmentController::onCreate() {
    HangarEnvironment usual = SceneLoadingService::isOutlawsOneShotContext() ? typeOneShot : type;
    spawnHangarBase(SceneLoadingService::instance()->params.get(SceneParameters::hangarRoom, usual, true));
    require<ShipStand>().onShipSpawn.subscribe(*this, [this](ShipController& ship) {
        attachFuelLine(ship);
        liftPosts();
    });
}

void HangarEnvironmentController::spawnHangarBase(HangarEnvironment type) {
    if (hangarBase) hangarBase->destroy();
    if (type != HangarEnvironment::None) hangarBase = scene().instantiate(templateOf(type), {.parent = &object()});
}

void HangarEnvironmentController::setRoomVisible(bool visible) {
    if (hangarBase) hangarBase->setActive(visible);
}

void HangarEnvironmentController::attachFuelLine(const ShipController& ship) {
    auto* hose = hangarBase ? hangarBase->getInChildren<VerletRope>(Which::All) : nullptr;
    if (!hose) return;
    SceneObject* cap = ship.object().at("fuelCap");
    hose->start = cap;
    constexpr float slack = 1.02f;  // its own weight pulls out more
    if (cap && hose->end) hose->tieTo(*hose->end, slack);
    hose->reset();
    hose->object().setActive(cap != nullptr);
    hose->settle();
}

void HangarEnvironmentController::liftPosts() {
    if (!hangarBase) return;
    constexpr float farthest = 8;
    const ModelRenderer& room = hangarBase->require<ModelRenderer>();
    // The ship was spawned a moment ago, within the same call, and the rays below have to meet its
    // hull where it stands now.
    engine().physics.catchUp();
    for (const char* name : {"post_fore", "post_aft"}) {
        SceneObject* post = hangarBase->at(name);
        Vector3 top = room.shape().nodes[size_t(room.shape().find(name))].inModel.position;
        // The ray starts 8 below the top of the post and goes 16 up, so it finds a keel up to 8
        // below or above that top. A hit after 10 gives a height of 10 - 8 = 2, a hit after 5
        // gives -3, and a miss gives 0.
        auto keel = engine().physics.ray(room.transform().toWorld(top - upward * farthest), upward, 2 * farthest);
        float height = keel ? distance(keel->point, room.transform().toWorld(top - upward * farthest)) - farthest : 0;
        // Starts from the present height of the post, so after a quick change of ships it goes on
        // from there and does not jump.
        lifting[name].start(*this, post->transform.localPose().position.y, height,
                            {.seconds = 0.6, .curve = Curve::CubicOut}, [post = Handle(*post)](float y) {
                                if (post) post->transform.setLocalPosition({0, y, 0});
                            });
    }
}

/// A wall makes way for an eye behind it.
void HangarEnvironmentController::onFrame(float) {
    auto* room = hangarBase ? hangarBase->get<ModelRenderer>() : nullptr;
    if (!room) return;
    // Measured in the room's own space, so it holds however the room is turned: an x of -3 hides
    // side_L, and 0 or more hides side_R.
    float side = room->transform().toLocal(engine().cameras.main().transform.position()).x;
    std::string behind = side < 0 ? "side_L" : "side_R";
    room->hidden.clear();
    if (room->has(behind)) room->hidden = {behind};
}
