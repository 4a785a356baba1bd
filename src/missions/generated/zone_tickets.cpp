/*
 * Runs down two stocks of tickets while sides fight over zones. Opening fills both by the number
 * of zones; each frame then takes from either side what the zones held by the other cost, and
 * rewrites the display's model from the result. Closing empties the list of zones, which ends the
 * loss, but the stocks keep their last values.
 */
#include "missions/generated/zone_tickets.h"

#include "battle_ui/displays/zone_capture_ui_controller.h"
#include "missions/frame/capture_zone_controller.h"

static const RegisterComponent<ZoneTickets> registered;

// The front letter counts from 1, hence the - 1: 27 gives 27 / 26 - 1 = 0, an A, and 27 % 26 = 1,
// a B, so "AB".
std::string ZoneTickets::indexToLetter(int index) {
    constexpr int letters = 26;
    const char last = char('A' + index % letters);
    return index < letters ? std::string(1, last) : std::string{char('A' + index / letters - 1), last};
}

// Each call starts afresh. Three zones give the enemy 3 * 350 = 1050 tickets, and a playersPart of
// 0.8 gives the player 840.
void ZoneTickets::open(const std::vector<CaptureZoneController*>& list, float playersPart) {
    zones.clear();
    for (CaptureZoneController* zone : list) {
        zone->label = indexToLetter(int(zones.size()));
        zones.emplace_back(zone);
    }
    theirs = baseTicketValue * float(zones.size());
    ours = theirs * playersPart;
}

/// The buoys that were fought for stay on the ice.
void ZoneTickets::close() {
    for (Handle<CaptureZoneController> zone : zones) {
        if (!zone) continue;
        // The buoys must leave the zone before it is switched off, or they would go with it.
        for (SceneObject* buoy : zone->object().children("buoy")) buoy->setParent(&object());
        zone->object().setActive(false);
    }
    zones.clear();
}

float ZoneTickets::part(Faction side) const {
    // Both sides are measured against the same full stock, so 840 of 1050 is 0.8. Without zones it
    // is 0, and must not divide.
    const float full = baseTicketValue * float(zones.size());
    return full > 0 ? std::clamp(left(side) / full, 0.f, 1.f) : 0;
}

int ZoneTickets::countHeldBy(Faction side) const {
    return int(std::ranges::count_if(zones, [side](auto& zone) { return zone && zone->isHeldBy(side); }));
}

void ZoneTickets::take(Faction side, float count) {
    float& stock = side == Faction::Friendly ? ours : theirs;
    stock = std::max(0.f, stock - count);
}

/// How many tickets a side loses in a second.
float ZoneTickets::loss(Faction side) const {
    return baseTicketCost * float(countHeldBy(side == Faction::Friendly ? Faction::Enemy : Faction::Friendly));
}

void ZoneTickets::onFrame(float seconds) {
    // While the enemy holds two zones, the player's side loses 2 * 2 = 4 tickets a second, thus
    // 0.1 in a frame of 0.025 seconds.
    for (Faction side : {Faction::Friendly, Faction::Enemy}) take(side, loss(side) * seconds);
    show();
}

void ZoneTickets::show() const {
    auto* display = ZoneCaptureUIController::instance();
    if (!display) return;
    ZoneCaptureModel& model = display->model;
    model.zones.clear();
    model.isShown = running() && !zones.empty();
    model.ourPart = part(Faction::Friendly);
    model.theirPart = part(Faction::Enemy);
    // Rounded up, so that 0.3 tickets still show as 1, and 0 means that nothing is left.
    model.ours = int(std::ceil(ours));
    model.theirs = int(std::ceil(theirs));
    model.ourLoss = int(loss(Faction::Friendly));
    model.theirLoss = int(loss(Faction::Enemy));
    for (Handle<CaptureZoneController> zone : zones) {
        if (!zone) continue;
        const Faction shown = zone->isContested() ? Faction::Neutral : zone->owner();
        model.zones.push_back({.label = zone->label,
                               .colour = shown == Faction::Friendly ? "Ours"
                                         : shown == Faction::Enemy  ? "Enemy"
                                                                    : "Nobody",
                               .leader = zone->progress() > 0 ? "Ours" : "Enemy",
                               .progress = std::abs(zone->progress()),
                               .isBlinking = zone->isContested() || zone->isEquallyContested(),
                               .isCaptured = std::abs(zone->progress()) >= 1});
    }
}
