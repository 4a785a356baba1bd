#include "devtools/proving_ground/proving_ground_controller.h"

#include "devtools/proving_ground/sparring_hull.h"
#include "engine/engine.h"

static const RegisterComponent<ProvingGroundController> registered;

/// A fleet flies as a wedge: the first ship at the point, the next two on both sides behind it, and so on.
static constexpr Vector3 nextInWedge{27, -3, -15};
static constexpr float secondsToReplace = 9;

void SparringFleet::fields(Fields& f) {
    f("layer", layer);
    f("position", position);
    f("heading", heading);
    f("ships", ships);
    f("names", names);
}

void ProvingGroundController::fields(Fields& f) {
    f("sky", sky);
    f("music", music);
    f("fleets", fleets);
}

void ProvingGroundController::onStart() {
    engine().drawing.sky = sky;
    if (!music.empty()) engine().sound.play(music, {.channel = SoundChannel::Music, .loop = true, .fadeIn = 2, .fadeOut = 2});
    for (auto& fleet : fleets)
        for (size_t place = 0; place < fleet.ships.size(); ++place) launch(fleet, place);
}

void ProvingGroundController::launch(const SparringFleet& fleet, size_t place) {
    Quaternion ahead = fromAngles({0, fleet.heading, 0});
    Vector3 spot = nextInWedge * float((place + 1) / 2);
    if (place % 2) spot.x = -spot.x;
    SceneObject& ship =
        scene().instantiate(fleet.ships[place], {.position = fleet.position + ahead * spot, .rotation = ahead, .active = false});
    ship.name = fleet.names[launched++ % fleet.names.size()];
    ship.layer = layerNumber(fleet.layer);
    ship.setActive(true);
    ship.require<SparringHull>().broken.subscribe(
        *this, [this, &fleet, place] { after(*this, secondsToReplace, [this, &fleet, place] { launch(fleet, place); }); });
}
