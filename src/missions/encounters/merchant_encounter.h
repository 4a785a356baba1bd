#pragma once

#include "missions/frame/encounter_controller.h"
#include "missions/frame/stall.h"

/// When the player has won, Spencer comes. Whoever is left of the enemy leaves, and the mission is over; then he sells
/// kits and a lucky crate, each once, for as long as the player stays.
class MerchantEncounter : public EncounterController {
public:
    float priceMultiplier = 1;
    /// What the offer of that name costs now; 0 when it is sold out, of no use to the player, or not for sale on this
    /// difficulty.
    int priceOf(const std::string& price) const;

    void applyThreat(const OutlawsMissionControllerData& run) override;

protected:
    std::string getStringResPrefix() const override { return "outlaws_merchant_"; }
    Routine story() override;

private:
    struct Offer;
    static const std::vector<Offer>& offers();
    bool isOfUse(const Offer& offer) const;

    Routine arrive();
    Routine trade();
    void hand(const Offer& offer);
    bool isOpen() const;

    std::string scenario;
    std::set<std::string> soldOutItems;
};
