/*
 * Decides who has a zone from the ships in its ring. look() renews the list of ships every few
 * game frames; on each frame the side with more of them moves the progress towards 1 for the
 * player or -1 for the enemy, and an empty list lets it drift back to the owner's end. Past the
 * threshold the zone changes hands and listeners are told. The buoy, disc, chart sign and lines
 * are then set from that same state.
 */
#include "missions/frame/capture_zone_controller.h"

#include "battle_ui/marks/map_sign.h"
#include "combat/battle_news.h"
#include "engine/drawing/model_renderer.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/effects/effect_player.h"
#include "engine/engine.h"
#include "foundation/effects/curve_line_renderer.h"
#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "ships/ship_controller.h"
#include "ships/side_colours.h"
#include "weapons/in_area.h"

static const RegisterComponent<CaptureZoneController> registered;

static constexpr int framesBetweenLooks = 10;
/// How far a side has to draw a zone over until it belongs to that side, and how little counts as nothing.
static constexpr float captureThreshold = 0.98f, untouched = 0.01f;
/// Units outside the ring in which a ship's middle may lie while the ring has some of her hull.
static constexpr float overhang = 15;
/// Seconds for which the player can read a notice.
static constexpr double noticeTime = 2.5;
/// Units that the effects of a zone cover by themselves.
static constexpr float effectReach = 50;

void CaptureZoneController::fields(Fields& f) {
    f("label", label);
    f("radius", radius);
    f("progressChangeRate", progressChangeRate);
    f("enableConnectors", enableConnectors);
}

bool CaptureZoneController::isAnyAt(Scene& scene, Vector3 point, float room) {
    return std::ranges::any_of(scene.all<CaptureZoneController>(), [=](const CaptureZoneController* zone) {
        // With a radius of 50 and room of 20, a point 69 units away is in, one 70 away is not.
        return distance(zone->transform().position(), point) < zone->radius + room;
    });
}

bool CaptureZoneController::isContested() const {
    return std::abs(taken) > untouched && std::abs(taken) < captureThreshold;
}

// The list can be some frames old, so ships lost since the last look are passed over here.
// Friendly means owned by the player: an ally who is not his counts for neither side.
int CaptureZoneController::count(Faction who) const {
    return int(std::ranges::count_if(shipsInZone, [who](const Handle<ShipController>& ship) {
        return ship && !ship->isDeadOrDestroyed() &&
               (who == Faction::Friendly ? ship->isPlayerOwned() : ship->isEnemyNPC());
    }));
}

bool CaptureZoneController::isEquallyContested() const {
    // An empty ring would also be 0 to 0, hence the first test. A ring with nothing but uncounted
    // allies is equal.
    return !shipsInZone.empty() && count(Faction::Friendly) == count(Faction::Enemy);
}

void CaptureZoneController::onStart() { showState(); }

void CaptureZoneController::onFrame(float seconds) {
    if (clock().everyGameFrames(framesBetweenLooks, ordinal())) look();
    const int majority = count(Faction::Friendly) - count(Faction::Enemy);
    const Faction leader = majority > 0 ? Faction::Friendly : Faction::Enemy;
    // With equal numbers this points to the enemy, as leader does, so each use below first asks
    // that majority is not 0.
    const float way = majority > 0 ? 1.f : -1.f;
    // Taken before the progress moves: the warning is for the frame in which the contest begins,
    // not for each one after it.
    const bool wasContested = isContested();
    if (shipsInZone.empty()) drift(seconds);
    else if (majority != 0) taken = std::clamp(taken + way * progressChangeRate * seconds, -1.f, 1.f);
    // At 0.15 a second a neutral zone falls after about 6.5 seconds, and one that is wholly the
    // other side's (from -1 to 0.98) after about 13.2. This stays true while the side remains, and
    // takeOver() ignores the repeats.
    if (majority != 0 && taken * way > captureThreshold) takeOver(leader);
    if (side == Faction::Friendly && isContested() && !wasContested) warn();
    showState();
}

void CaptureZoneController::warn() {
    engine().sound.play("Sound/zone_contested", {.channel = SoundChannel::Interface});
    const auto* buoy = object().getInChildren<ModelRenderer>();
    if (buoy && !buoy->isOnScreen()) BattleNews::current().onNotice.raise("msg_zone_contested", noticeTime);
}

/// Whether the unit belongs to one of the player's squadrons that stands there without an order.
static bool isWaiting(const ShipController& unit) {
    const auto* craft = unit.isPlayerOwned() ? unit.get<FighterController>() : nullptr;
    const FighterGroupController* squadron = craft ? craft->group() : nullptr;
    return squadron && squadron->isIdle();
}

void CaptureZoneController::look() {
    // Sunken ships stay listed until this runs again, so the drift back begins only after a look
    // that finds nobody.
    shipsInZone.clear();
    bool isSquadronWaiting = false;
    for (ShipController* unit : InArea(transform().position(), radius).units) {
        // The middle of the ship decides: with a radius of 50 it may lie up to 65 units from the
        // buoy.
        const bool liesThere = distance(unit->transform().position(), transform().position()) <= radius + overhang;
        if (unit->unitType == UnitType::Ship && liesThere) shipsInZone.push_back(unit);
        // Asked of each unit found, not just of those listed above, since fighters are never in
        // the list.
        isSquadronWaiting |= isWaiting(*unit);
    }
    // The exchange stands last so that the one notice is used up only when all the other
    // conditions hold.
    if (isSquadronWaiting && side != Faction::Friendly && shipsInZone.empty() && !std::exchange(hasRefused, true))
        BattleNews::current().onNotice.raise("msg_zone_refuses_squadrons", noticeTime);
}

void CaptureZoneController::drift(float seconds) {
    // A zone that nobody has had yet goes back to 0.
    const float home = side == Faction::Friendly ? 1.f : side == Faction::Enemy ? -1.f : 0.f;
    const float step = progressChangeRate * seconds;
    // The clamp lets the last step land exactly on the end: with 0.01 to go and a step of 0.015,
    // it moves by 0.01.
    taken += std::clamp(home - taken, -step, step);
}

void CaptureZoneController::takeOver(Faction who) {
    // The new owner is stored before the event is raised, so a listener that asks owner() gets the
    // new one.
    if (std::exchange(side, who) == who) return;
    engine().effects.play(
        "zone_taken",
        {.position = transform().position(), .scale = radius / effectReach, .tint = SideColours::light(who)});
    engine().sound.play(who == Faction::Friendly ? "Sound/zone_taken" : "Sound/zone_lost",
                        {.channel = SoundChannel::Interface});
    onOwnerChanged.raise(who);
}

/// The buoy has the colour of the side that has the zone; that of nobody while it is on its way.
void CaptureZoneController::showState() {
    constexpr double pulseSeconds = 0.7;
    constexpr float dark = 0.25f;
    const Faction shown = isContested() ? Faction::Neutral : side;
    const bool isFoughtOver = isContested() || isEquallyContested();
    // The disc fills from the buoy to the ring.
    if (auto* disc = object().getInChildren<RingRenderer>()) {
        // Half taken, a zone of radius 50 has a disc of 25. The lower limit keeps the disc from
        // shrinking to nothing at 0.
        disc->radius = std::max(0.1f, radius * std::abs(taken));
        // The colour follows the sign of the progress, not the owner: the player's zone at -0.3
        // has a disc in the enemy's colour.
        disc->colour = SideColours::sign(taken > 0 ? Faction::Friendly : Faction::Enemy, false);
    }
    if (auto* buoy = object().getInChildren<ModelRenderer>()) buoy->glow = SideColours::sign(shown, false);
    if (auto* circle = get<EffectPlayer>()) {
        circle->scale = radius / effectReach;
        circle->power = std::abs(taken);
        circle->tint = shown == Faction::Neutral ? Vector3(1, 1, 1) : SideColours::light(shown);
        // Dark for the first 0.35 of every 0.7 seconds. The tint is set afresh just above, so the
        // darkening does not pile up from frame to frame.
        if (isFoughtOver && std::fmod(clock().gameSeconds, pulseSeconds) < pulseSeconds / 2) circle->tint *= dark;
    }
    if (auto* sign = get<MapSign>()) {
        sign->label = label;
        sign->colour = shown == Faction::Friendly ? "Ours" : shown == Faction::Enemy ? "Enemy" : "Nobody";
        sign->progress = std::abs(taken);
        sign->isFoughtOver = isFoughtOver;
    }
    auto* connectors = get<CurveLineRenderer>();
    if (!connectors) return;
    // Cleared before the switch is looked at, so that turning the connectors off also removes
    // lines already drawn.
    connectors->targets.clear();
    if (!enableConnectors) return;
    for (const Handle<ShipController>& ship : shipsInZone)
        if (ship) connectors->targets.push_back({ship->object(), SideColours::sign(*ship)});
}
