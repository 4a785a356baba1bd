#pragma once

#include "engine/base/holds.h"
#include "engine/scene/component.h"
#include "engine/time/game_timer.h"
#include "foundation/records/fighter.h"
#include "npc/squadrons/flock.h"
#include "ships/conditions/ship_buff_controller.h"

class FighterGroupController;
class ShipController;
class TurretController;

/// One craft of a squadron: a small unit with a gun of its own and so many rounds. The squadron says what it is after,
/// and the squadron's flock flies it; what this craft makes of that, it decides here. Gunships and shuttles decide
/// otherwise, and derive from this one.
class FighterController : public Component {
public:
    /// Becomes a craft of that kind, with full hit points and all its rounds.
    void join(FighterGroupController& group, const Fighter& record);
    ShipController& unit() const { return *ship; }
    TurretController& gun() const { return *ownGun; }
    FighterGroupController* group() const;
    /// The first one flies in the middle of the formation, and speaks for all.
    bool isLeader() const;

    int currentAmmo() const { return ammo; }
    /// Without rounds its gun rests.
    void setCurrentAmmo(int rounds);
    /// Rounds that it begins with.
    int maxAmmo = 0;
    /// Rounds that one shot costs.
    int ammoConsumption = 0;

    /// While anybody holds this, the flock does not fly it: a deck crew moves it, or it clings to a hull.
    Holds flightOff;
    /// For somebody who wants it in a place of its own, whatever the squadron does: to land, to escort. He says it anew
    /// as that place moves, until he needs it no longer.
    struct Guidance {
        Vector3 place;
        /// How fast that place moves, in units a second.
        Vector3 velocity;
        /// Where its nose points there.
        Vector3 heading;
        /// Its top speed is multiplied by this.
        float haste = 1;
    };
    std::optional<Guidance> guidance;

    /// For a while it leaves what it has fought, faster than usual. Called again meanwhile, it goes on the same way,
    /// and the while begins anew.
    void performFlyaway();
    void resetFlyaway() { flyawayEnd = {}; }
    /// Whether it is leaving what it has fought.
    bool isAvoiding() const;
    virtual bool isDogfighting() const;

    /// What it is faster by while its squadron cruises.
    StatBuff haste;

    /// Units a second.
    Vector3 velocity;

    /// Its engines burn as hard as it flies. Of a squadron, the leader's are heard.
    void showEngines();

    /// Tells the flock how it wants to fly now.
    void steer(Flock::Craft& craft);

    // What its template says.

    std::string engineEffect = "engine_1", trailEffect = "fighter_trail", sound;

    void fields(Fields& f) override;
    void onCreate() override;
    void onEnable() override;
    void onDisable() override;

protected:
    /// Tells the flock how it wants to fly while nobody moves or guides it.
    virtual void chooseFlight(Flock::Craft& craft);
    /// It flies to its place in the formation.
    void keepFormation(Flock::Craft& craft) const;
    /// Its nose, and so its gun, points there, wherever it flies.
    static void face(Flock::Craft& craft, const SceneObject& target);
    /// What its shots cost, and what else they set off.
    virtual void setupWeapons();
    void spendAmmo() { setCurrentAmmo(ammo - ammoConsumption); }

private:
    /// The last of it: it tumbles on.
    void fall();

    /// Its own parts: they are there as long as it is.
    ShipController* ship = nullptr;
    TurretController* ownGun = nullptr;
    Handle<FighterGroupController> squadron;
    int ammo = 0;
    std::vector<int> flames;
    int trail = 0, hum = 0;
    float flyawaySpeedBuff = 5, flyawayDuration = 2;
    GameTimer flyawayEnd;
    Vector3 flyawayDirection;
};
