#pragma once

#include "engine/scene/component.h"
#include "ships/faction.h"

class CaptureZoneController;

/// The weight that each side may still land: its tickets. Every zone that a side holds undisturbed eats those of the
/// other. The player sees both, and how the zones stand.
class ZoneTickets : public Component {
public:
    /// Tickets that a side has at first for each zone.
    static constexpr float baseTicketValue = 350;
    /// Tickets that each zone eats in a second.
    static constexpr float baseTicketCost = 2;

    /// From now on zones eat tickets. The player's side begins with that part of what the enemy has.
    void open(const std::vector<CaptureZoneController*>& zones, float playersPart);
    /// The zones are gone, and nothing is eaten any more.
    void close();

    float left(Faction side) const { return side == Faction::Friendly ? ours : theirs; }
    void take(Faction side, float count);
    /// What a side has left of its first tickets, from 0 to 1.
    float part(Faction side) const;
    int countHeldBy(Faction side) const;

    /// "A" for 0, "Z" for 25, "AA" for 26, and so on to "ZZ".
    static std::string indexToLetter(int index);

    void onFrame(float seconds) override;
    void onDisable() override { show(); }

private:
    float loss(Faction side) const;
    void show() const;

    std::vector<Handle<CaptureZoneController>> zones;
    float ours = 0, theirs = 0;
};
