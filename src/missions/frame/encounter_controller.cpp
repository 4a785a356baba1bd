/*
 * Gives the scripts of passing guests their common steps: wait for a quiet stretch, pick a place,
 * fly in, mark the guest and send him off. flyIn() sets the unit that the later steps work on, so
 * sign(), showing the mark and sendAway() need it to have run and the guest to be there still.
 */
#include "missions/frame/encounter_controller.h"

#include "battle_ui/marks/guest_sign.h"
#include "combat/battle_environment_service.h"
#include "combat/cutscene.h"
#include "engine/math/random.h"
#include "missions/frame/capture_zone_controller.h"
#include "ships/flight/ship_arrival.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"

/// How large the ring on the ice is where somebody has landed.
static constexpr float pingScale = 12;

void EncounterController::fields(Fields& f) {
    MissionHelperController::fields(f);
    f("worldMarker", worldMarker);
}

void EncounterController::onFrame(float) {
    // Moves along with a running cutscene, so the quiet time counts from its end.
    if (Cutscene::isActive()) lastStory = clock().gameSeconds;
}

double EncounterController::quietSeconds() const { return clock().gameSeconds - lastStory; }

Routine EncounterController::waitInBattle(double seconds) {
    // Quiet time before the call does not count. A cutscene starts the count again: if one ends 20
    // seconds into a wait of 30, the wait takes 50.
    lastStory = clock().gameSeconds;
    while (quietSeconds() < seconds) co_await nextFrame();
}

Vector3 EncounterController::landingPlace(Vector3 middle, float away) const {
    constexpr float room = 20;
    constexpr int mostDraws = 30;
    Vector3 place;
    // When no draw passes every test, the last one is returned anyway, so the caller always gets a
    // place.
    for (int draw = 0; draw < mostDraws; ++draw) {
        const Vector2 aside = Random::onCircle(away);
        place = {middle.x + aside.x, 0, middle.z + aside.y};
        if (BattleEnvironmentService::current().isPointInPlayerMoveField(place) &&
            ShipArrival::isSafeSpawnPoint(place, {}, room) && !CaptureZoneController::isAnyAt(scene(), place, room))
            break;
    }
    return place;
}

Routine EncounterController::flyIn(Ship record, Vector3 place) {
    ShipController& guest = ShipSpawnService::spawnUnit(Faction::Neutral, record, {.position = place}, {});
    unit = guest;
    // Neither this nor the hold on the turrets is taken back here; the guest stays passive after
    // landing.
    guest.setNpcEnabled(*this, false);
    guest.turretsOff.hold(*this);
    guest.object().add<GuestSign>().isPointedAt = true;
    Routine flight = ShipArrival::animateShipSpawn(guest, place, {.delay = 0});
    co_await flight;
    // Also ends when the guest is lost during a cutscene; the check below then keeps sign() from
    // reaching for a unit that is gone.
    co_await until([this] { return !isThere() || !Cutscene::isActive(); });
    if (!isThere()) co_return;
    sign().isPointedAt = false;
    engine().effects.play("radar_ping", {.position = guest.transform().position(), .scale = pingScale});
}

bool EncounterController::isThere() const { return unit && !unit->isDeadOrDestroyed(); }

GuestSign& EncounterController::sign() const { return unit->object().require<GuestSign>(); }

void EncounterController::mark(bool isShown) {
    // Both branches rely on this: showing twice would add a second mark, and hiding needs a mark
    // to destroy.
    if (isShown == bool(marker)) return;
    if (isShown) marker = scene().instantiate(worldMarker, {.parent = &unit->object()});
    else marker->destroy();
}

void EncounterController::sendAway(std::function<void()> onGone) {
    // The mark and the hail go first, so that nobody is invited to a guest who is already leaving.
    mark(false);
    sign().hail.clear();
    ShipArrival::moveToExitSequence(*unit, {}, true, std::move(onGone));
}
