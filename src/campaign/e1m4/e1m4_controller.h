#pragma once

#include "foundation/records/ship.h"
#include "missions/frame/moored_names.h"
#include "missions/generated/zone_capture_mission_controller.h"

/// Three buoys, and whoever holds the first of them has three guns on his side. When the other side has used up what it
/// may land, the Watch comes unasked, and the fight is over when the ice is clear.
class E1M4Controller : public ZoneCaptureMissionController {
public:
    /// The kinds of platforms. At each place stands another one.
    std::vector<Ship> platformKinds;
    /// The places of the platforms.
    Handle<SceneObject> platformSpawns;
    /// The template of what marks a platform that is not the player's.
    std::string worldMarker;
    /// Somebody's home by the middle buoy.
    Handle<SceneObject> house;
    /// What is left of the house.
    Handle<SceneObject> lastWreck;

    const std::vector<Handle<ShipController>>& platforms() const { return guns; }

    void fields(Fields& f) override;
    void onCreate() override;
    void onStart() override;

protected:
    std::string getStringResPrefix() const override { return "e1m4_"; }
    Routine story() override;
    Routine briefing() override;
    Routine onDefeat() override;
    void onAlternatDefeatSetup() override;

private:
    /// Waves come while the enemy has fewer ships than this, and later also while he has a few more.
    void letThemCome(int most);
    void spawnPlatforms();
    Routine awaitClearIce();
    Routine talkOnTheWay();
    Routine helpIsNoted();
    void loseTheHouse();
    Routine findTheWreck();
    void setPlatformsFaction(Faction faction);

    MooredNames enemyNames{"e1m4_enemy_ship_names"};
    std::vector<Handle<ShipController>> guns;
    std::vector<Handle<SceneObject>> markers;
};
