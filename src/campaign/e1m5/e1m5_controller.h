#pragma once

#include "foundation/records/ship.h"
#include "missions/frame/mission_helper_controller.h"

class Cutscene;

/// A Reader is to be brought across, who will read the log aloud in nine harbours. Those who come to escort her have
/// the right codes and the wrong ships: they shoot her engine out, and then at her from afar, while nobody can aim at
/// them. When she can fly again they attack in the open, but only who is near the player's ship is seen for what it is.
class E1M5Controller : public MissionHelperController {
public:
    std::optional<Ship> vipShip;
    Handle<SceneObject> vipSpawn, vipEscape, enemyLeaderSpawn;
    /// Where she reads in the end, and her ship there. By then the floes are gone, so that none lies before its lamp.
    Handle<SceneObject> harbour, moored, floes;
    /// Seconds for which she is mended, and between two shots at her meanwhile.
    float vipRepairTime = 150, snipingInterval = 8;
    /// Around the player's ship, disguises do not work.
    float detectionRadius = 100;
    /// The templates of what marks her while she is mended and while she flies, and of the ring of that radius.
    std::string vipRepairIndicator, worldMarker, enemyDetector;

    ShipController* vip() const { return reader.get(); }
    /// The leader first.
    const std::vector<Handle<ShipController>>& enemies() const { return snuffers; }

    void fields(Fields& f) override;
    void onStart() override;
    void onFrame(float seconds) override;

protected:
    std::string getStringResPrefix() const override { return "e1m5_"; }
    Routine story() override;

private:
    Routine protect();
    Routine converse(std::string from);
    Routine arrive();
    Routine strike();
    Routine repair();
    Routine escape();
    Routine showSniper();
    void showBoth(Cutscene& cutscene) const;
    Routine exchange(std::string first, std::string second);
    void breakEngine(bool isBroken);
    void snipe(Handle<ShipController> unit);
    Routine snipeInTurn();
    static void pointAt(const std::vector<Handle<ShipController>>& units);
    void hunt();
    void seeThroughDisguises();
    bool hasEnemies() const;
    bool isVipLost() const;
    Objective protectVip() const;

    Handle<ShipController> reader;
    std::vector<Handle<ShipController>> snuffers;
    bool vipDidEscape = false;
};
