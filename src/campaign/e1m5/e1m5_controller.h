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
    /// Where the Reader reads in the end.
    Handle<SceneObject> harbour;
    /// The Reader's ship in the harbour.
    Handle<SceneObject> moored;
    /// These are gone when the Reader reads, so that none lies before the harbour's lamp.
    Handle<SceneObject> floes;
    /// Seconds for which the Reader's ship is mended.
    float vipRepairTime = 150;
    /// Seconds between two shots at the Reader while her ship is mended.
    float snipingInterval = 8;
    /// Units around the player's ship within which disguises do not work.
    float detectionRadius = 100;
    /// The template of what marks the Reader's ship while it is mended.
    std::string vipRepairIndicator;
    /// The template of what marks the Reader's ship while it flies.
    std::string worldMarker;
    /// The template of the ring within which disguises do not work.
    std::string enemyDetector;

    ShipController* vip() const { return reader.get(); }
    /// Those who are after the Reader, the leader first.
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
