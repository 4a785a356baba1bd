#pragma once

#include "abilities/modules/ability_controller.h"
#include "engine/time/tween.h"

/// A module that is aimed. Its button slows the battle down and waits for a click on the ice, which costs nothing until
/// it comes: the button again, or anything else that the player does, takes it back. Some then show a short film of the
/// shot, while the battle stands still.
///
/// Ships without a player aim at the nearest enemy within `range`. When there is none, or he is nearer than `minRange`,
/// they have wasted their cooldown.
class InteractiveAbilityController : public AbilityController {
public:
    bool use() override;
    bool isAiming() const override { return aiming.running(); }
    /// At a point, without aiming or paying: for missions, and for whoever chooses the point himself.
    void fireAt(Vector3 point);
    /// When the player has picked a point, and before anything else happens.
    Event<> onExecute;

    // What its template says.

    /// In units.
    float range = 0, minRange = 0;
    /// What is seen while the player aims: something around the ship, and something under his pointer. Without the
    /// second it fires ahead, wherever he clicks.
    Handle<SceneObject> aimArea, aimMark;
    /// A template with a TimelineDirector, which plays around the ship: its places are relative to it.
    std::string filmTemplate;
    /// The film is shown each time, or only the first time.
    bool alwaysPlayCutscene = true;
    /// Also to players who skip such films, and when a ship without a player uses the module.
    bool playCutscene = false;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;

protected:
    void activate() override;
    /// Its film, and then the work, which is paid only now. Those that need no point begin here.
    Routine execute();
    Routine executing;
    /// That the player has picked, or where the enemy is.
    Vector3 attackLocation;
    /// For those who aim by themselves: which enemies they may choose, and whom they have found.
    virtual bool isTarget(const ShipController& /*enemy*/) const { return true; }
    /// With the player's enemies: as soon as anybody is in reach, they mean his flagship.
    virtual bool isForFlagship() const { return false; }
    Handle<ShipController> target;
    virtual bool hasFilm() const { return !filmTemplate.empty(); }
    /// Inside the cut-scene; whoever skips it ends this.
    virtual Routine playFilm();
    /// The film is there, but has not begun: its signals can be connected.
    virtual void onFilmReady(SceneObject& /*film*/) {}

    /// As a salvo from all tubes does.
    void shakeViewAtSalvo() const;
    /// So many seconds of a film: real ones, but the pause menu stops them.
    Routine filmSeconds(double seconds);

private:
    ShipController* findTarget() const;
    Routine aim();
    bool isFilmDue() const;
    Routine watchFilm();

    Routine aiming;
    Tween unfolding;
    int filmsShown = 0;
};
