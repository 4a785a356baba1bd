/*
 * Keeps fleets in the air without a mission. onStart marks the battle as begun and calls launch
 * for each place of each fleet; launch spawns the ship and subscribes to its destruction, upon
 * which it calls itself for the same place. A fleet thus keeps its size, and each replacement goes
 * through the same steps as the ship before it.
 */
#include "devtools/proving_ground/proving_ground_controller.h"

#include "battle/battle_state_service.h"
#include "engine/engine.h"
#include "foundation/cameras/skybox.h"
#include "npc/npc_movement_controller.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_spawn_service.h"

static const RegisterComponent<ProvingGroundController> registered;

/// A fleet flies as a wedge: the first ship at the point, the next two on both sides behind it, and so on.
static constexpr Vector3 nextInWedge{30, 0, -18};
static constexpr float farAhead = 300;

void ProvingFleet::fields(Fields& f) {
    f("side", side);
    f("position", position);
    f("heading", heading);
    f("ships", ships);
    f("names", names);
    f("holdsCourse", holdsCourse);
    f("lostAfter", lostAfter);
}

void ProvingGroundController::fields(Fields& f) {
    f("sky", sky);
    f("music", music);
    f("fleets", fleets);
}

void ProvingGroundController::onStart() {
    setSky(*this, sky);
    if (!music.empty())
        engine().sound.play(music, {.channel = SoundChannel::Music, .loop = true, .fadeIn = 2, .fadeOut = 2});
    require<BattleStateService>().setBattleState(BattleState::DidStart);
    // The reference matters: launch keeps the fleet's address for later replacements, so fleets
    // must not be resized or moved from here on.
    for (auto& fleet : fleets)
        for (size_t place = 0; place < fleet.ships.size(); ++place) launch(fleet, place, false);
}

/// The player's ships get a captain for the occasion.
static Ship recordOf(const std::string& kind) {
    const Ship* known = Ship::named(kind);
    if (!known) throw std::runtime_error("there is no ship '" + kind + "'");
    Ship ship = *known;
    if (ship.npcBehaviorType == BehaviorType::None) ship.npcBehaviorType = BehaviorType::Balanced;
    return ship;
}

void ProvingGroundController::launch(const ProvingFleet& fleet, size_t place, bool isReplacement) {
    Quaternion ahead = fromAngles({0, fleet.heading, 0});
    // Place 0 is the point, 1 and 2 form the first row, 3 and 4 the second. Place 3 gives (60, 0,
    // -36), and being odd it is mirrored to x = -60.
    Vector3 spot = nextInWedge * float((place + 1) / 2);
    if (place % 2) spot.x = -spot.x;
    Ship record = recordOf(fleet.ships[place]);
    // The counter is shared by all fleets and goes up for replacements too, so a new ship moves on
    // to another name.
    if (!fleet.names.empty()) record.display.name = fleet.names[launched++ % fleet.names.size()];
    ShipController& ship = ShipSpawnService::spawnUnit(fleet.side, record, {fleet.position + ahead * spot, ahead},
                                                       {.animate = isReplacement});
    ship.setNpcEnabled(*this, true);
    ship.onDestroyed.subscribe(*this, [this, &fleet, place] { launch(fleet, place, true); });
    if (fleet.lostAfter) after(ship, *fleet.lostAfter, [&ship] { ship.setHitPoints(0); });
    if (!fleet.holdsCourse) return;
    // The NPC's own movement goes first, or it could replace the order given next.
    ship.require<NPCMovementController>().destroy();
    ship.movementController()->moveTo(ship.transform().toWorld(forward * farAhead));
}
