/*
 * Brings a neutral transport, sometimes with an escort at its side, lets it roam unarmed and sends
 * it off when its time is up. Both ships get a changer that turns them hostile once the player has
 * hurt them enough, and either one leads to `fightBack`, which frees and provokes both.
 * `isFighting` is the state that landing, provocation and departure share: it keeps a late step of
 * the landing from undoing the fight.
 */
#include "missions/encounters/armed_transport_encounter.h"

#include "battle_ui/marks/guest_sign.h"
#include "combat/battle_environment_service.h"
#include "engine/math/random.h"
#include "foundation/motion/followers.h"
#include "npc/npc_movement_controller.h"
#include "ships/flight/ship_arrival.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"
#include "weapons/provoke_faction_changer.h"

static const RegisterComponent<ArmedTransportEncounter> registered;

/// Damage by the player that the transport and its escort let pass.
static constexpr float patience = 150;
/// How far beside the transport its escort keeps.
static constexpr float escortDistance = 50;

void ArmedTransportEncounter::fields(Fields& f) {
    EncounterController::fields(f);
    f("transports", transports);
    f("escorts", escorts);
    f("enableEscort", enableEscort);
    f("spawnDelay", spawnDelay);
    f("roamDuration", roamDuration);
}

void ArmedTransportEncounter::applyThreat(const OutlawsMissionControllerData& run) {
    // This replaces the value from the fields. Outside a run there is no escort; in one, a threat
    // part of 0.3 brings it three times in ten.
    enableEscort = run.isInRun() && Random::chance(run.threatPart());
}

Routine ArmedTransportEncounter::story() {
    co_await waitInBattle(spawnDelay);
    if (!playerInstance()) co_return;
    // `isThere` is false before the ship has spawned, too, so `guest()` is asked first. Without
    // that the story would take a transport still to come for a lost one.
    co_await firstOf(arrive(), until([this] { return guest() && !isThere(); }));
    // The quiet time has been running since the first wait: with 60 and 30 the transport leaves at
    // 90, its flight included, if no cut-scene starts the count anew.
    co_await until([this] { return !isThere() || quietSeconds() >= spawnDelay + roamDuration; });
    if (isThere()) leave();
    else releaseEscort();
}

Routine ArmedTransportEncounter::arrive() {
    Ship record = Random::pick(transports);
    record.display.name = getMissionStringRes(oneOf("name"));
    say("msg");
    // The routine runs up to its first wait at once, so `guest()` is set for the next lines, and
    // the transport can be provoked while it is still landing.
    Routine flight = flyIn(record, landingPlace({}, BattleEnvironmentService::current().npcMoveField));
    makeProvokable(*guest());
    if (enableEscort) bringEscort();
    co_await flight;
    // After a provocation during the landing, going on would mark the transport again and take the
    // weapons that `fightBack` has just released.
    if (!isThere() || isFighting) co_return;
    say("intro");
    mark(true);
    sign().isPointedAt = true;
    // The transport goes its way, and shows no gun.
    guest()->setNpcEnabled(*this, true);
    guest()->weaponsOff.hold(*this);
}

void ArmedTransportEncounter::bringEscort() {
    ShipController& unit = ShipSpawnService::spawnUnit(Faction::Neutral, Random::pick(escorts),
                                                       {.position = guest()->transform().position()}, {});
    company = unit;
    unit.setNpcEnabled(*this, false);
    unit.turretsOff.hold(*this);
    unit.steeringOff.hold(*this);
    unit.boundaryOff.hold(*this);
    auto& follower = unit.object().add<SceneObjectFollower>();
    follower.objectToFollow = guest()->object();
    follower.offset = guest()->transform().right() * escortDistance;
    follower.followRotation = follower.enableSmoothing = true;
    follower.smoothTime = 5;
    makeProvokable(unit);
}

void ArmedTransportEncounter::makeProvokable(ShipController& unit) {
    auto& temper = unit.object().add<ProvokeFactionChanger>();
    temper.newFaction = Faction::Enemy;
    temper.dmgThreshold = patience;
    temper.triggerDisguisedWeapons = true;
    temper.onProvokeFactionChanged.subscribe(*this, [this](Faction) { fightBack(); });
    // Who is sunk at once has no time to lose its patience.
    unit.onDamageReceived.subscribe(*this, [this, &unit](const ShipDamageResult& blow) {
        const ShipController* player = playerInstance();
        if (unit.isDeadOrDestroyed() && player && blow.sourceId == player->object().number()) fightBack();
    });
}

void ArmedTransportEncounter::fightBack() {
    // Set before the loop, because provoking the second ship can raise the same event and lead
    // back here.
    if (std::exchange(isFighting, true)) return;
    if (isThere()) {
        mark(false);
        sign().isPointedAt = false;
    }
    for (ShipController* unit : {guest(), company.get()}) {
        if (!unit || unit->isDeadOrDestroyed()) continue;
        // The follower goes before steering returns, or it would go on pulling the escort to the
        // transport's side.
        if (auto* follower = unit->get<SceneObjectFollower>()) follower->destroy();
        for (Holds* off : {&unit->weaponsOff, &unit->turretsOff, &unit->steeringOff, &unit->boundaryOff})
            off->set(*this, false);
        unit->setNpcEnabled(*this, true);
        // One ship may have turned already by its own changer; the other is brought over here.
        if (unit->faction() != Faction::Enemy) unit->require<ProvokeFactionChanger>().provoke();
    }
}

void ArmedTransportEncounter::leave() {
    say("exit_start");
    // The escort keeps following until the transport is gone, and is dismissed only then.
    sendAway([this] {
        say("exit_msg");
        releaseEscort();
    });
}

/// The escort has nothing to do here without the transport, unless there is a fight.
void ArmedTransportEncounter::releaseEscort() {
    if (company && !company->isDeadOrDestroyed() && !isFighting) ShipArrival::leaveAtOnce(*company);
}
