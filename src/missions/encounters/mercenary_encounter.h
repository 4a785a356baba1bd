#pragma once

#include "missions/frame/encounter_controller.h"

class ProvokeFactionChanger;
struct Scenario;

/// In the middle of a fight somebody offers his guns for money. With each no he asks for more, and after the third he
/// leaves. Hired, he fights for the player until he is badly hurt; he keeps the money.
class MercenaryEncounter : public EncounterController {
public:
    /// Who may come. What they say and how they look stands in the scenario, under the name of their ship.
    std::vector<Ship> candidates;
    std::string scenario;
    /// What the candidates ask, by the names of their ships; all others ask `defaultPrice`.
    OrderedMap<std::string, int> mercPrices;
    int defaultPrice = 8500;
    float priceMultiplier = 1;
    /// Seconds of battle before the mercenary comes.
    float spawnDelay = 15;

    /// What the mercenary asks in his next offer.
    int price() const;

    void applyThreat(const OutlawsMissionControllerData& run) override;
    void fields(Fields& f) override;

protected:
    std::string getStringResPrefix() const override { return "outlaws_merc_event_"; }
    Routine story() override;

private:
    Routine arrive();
    Routine negotiate();
    std::string greeting(const Scenario& words) const;
    void hire();
    void leaveWhenHurt();
    void speak(const std::string& line);
    bool isWaiting() const;

    std::string portrait;
    int playerDeclineCount = 0;
    bool isLeaving = false;
};
