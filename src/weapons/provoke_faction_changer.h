#pragma once

#include "engine/scene/component.h"
#include "ships/faction.h"

struct ShipDamageResult;

/// Patience with the player. When his ship has hurt this unit too much, it changes sides and fights; before that, it
/// says so twice.
class ProvokeFactionChanger : public Component {
public:
    Faction newFaction = Faction::Enemy;
    /// Hit points that it lets pass. The next hit after those is one too many.
    float dmgThreshold = 0;
    /// It drops its mask, too.
    bool triggerDisguisedWeapons = false;

    void provoke();
    /// It has lost its patience, and is on this side now.
    Event<Faction> onProvokeFactionChanged;

    void fields(Fields& f) override;
    void onStart() override;

private:
    void onDamageReceived(const ShipDamageResult& blow);

    float currentDmg = 0;
    int lastText = 0;
};
