#pragma once

#include "missions/frame/encounter_controller.h"

/// A transport that looks harmless crosses the battle and leaves again. It is worth robbing, and armed; sometimes it
/// has company. Whoever hurts one of the two fights both.
class ArmedTransportEncounter : public EncounterController {
public:
    std::vector<Ship> transports, escorts;
    bool enableEscort = false;
    /// Seconds of battle before the transport comes.
    float spawnDelay = 60;
    /// Seconds of battle from then until it leaves, however long it was on its way.
    float roamDuration = 30;

    /// The ship that escorts the transport; null without one.
    ShipController* escort() const { return company.get(); }

    void applyThreat(const OutlawsMissionControllerData& run) override;
    void fields(Fields& f) override;

protected:
    std::string getStringResPrefix() const override { return "outlaws_armed_transport_"; }
    Routine story() override;

private:
    Routine arrive();
    void bringEscort();
    void fightBack();
    void makeProvokable(ShipController& unit);
    void leave();
    void releaseEscort();

    Handle<ShipController> company;
    bool isFighting = false;
};
