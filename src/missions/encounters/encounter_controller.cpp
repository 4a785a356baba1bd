/*
 * Holds the steps that encounters share: waiting for a stretch of battle, landing a neutral guest,
 * marking him and sending him away. They work on one handle, which `flyIn` fills before its first
 * wait. `sign`, `mark(true)` and `sendAway` reach through it unchecked, so callers ask `isThere`
 * first, and again after each wait.
 */
#include "missions/encounters/encounter_controller.h"

#include "battle_ui/marks/guest_sign.h"
#include "combat/cutscene.h"
#include "ships/flight/ship_arrival.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"

/// Of the ring on the ice where somebody has landed.
static constexpr float pingScale = 12;

void EncounterController::fields(Fields& f) {
    MissionHelperController::fields(f);
    f("worldMarker", worldMarker);
}

void EncounterController::onFrame(float) {
    // Moves the start of the count along with the clock, so a cut-scene after 20 of 60 seconds
    // makes the whole 60 begin again.
    if (Cutscene::isActive()) lastStory = clock().gameSeconds;
}

double EncounterController::quietSeconds() const { return clock().gameSeconds - lastStory; }

Routine EncounterController::waitInBattle(double seconds) {
    lastStory = clock().gameSeconds;
    while (quietSeconds() < seconds) co_await nextFrame();
}

Routine EncounterController::flyIn(Ship record, Vector3 place) {
    ShipController& guest = ShipSpawnService::spawnUnit(Faction::Neutral, record, {.position = place}, {});
    unit = guest;
    guest.setNpcEnabled(*this, false);
    guest.turretsOff.hold(*this);
    guest.object().add<GuestSign>().isPointedAt = true;
    engine().sound.play("Sound/ship_drop", {.position = place});
    Routine flight = ShipArrival::animateShipSpawn(guest, place, {.delay = 0});
    co_await flight;
    // The guest may be sunk while landing, and then there is no sign to change.
    if (!isThere()) co_return;
    sign().isPointedAt = false;
    engine().effects.play("radar_ping", {.position = guest.transform().position(), .scale = pingScale});
}

bool EncounterController::isThere() const { return unit && !unit->isDeadOrDestroyed(); }

GuestSign& EncounterController::sign() const { return unit->object().require<GuestSign>(); }

void EncounterController::mark(bool isShown) {
    // The handle itself tells whether a marker is up, so a repeated call neither adds a second one
    // nor destroys a missing one.
    if (isShown == bool(marker)) return;
    if (isShown) marker = scene().instantiate(worldMarker, {.parent = &unit->object()});
    else marker->destroy();
}

void EncounterController::sendAway(std::function<void()> onGone) {
    mark(false);
    sign().hail.clear();
    ShipArrival::moveToExitSequence(*unit, {}, true, std::move(onGone));
}
