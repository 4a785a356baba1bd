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
    /// Uses it at that point, without aiming or paying: for missions, and for whoever chooses the point himself.
    void fireAt(Vector3 point);
    /// The player has picked a point; nothing else has happened yet.
    Event<> onExecute;

    // What its template says.

    /// Ships without a player use it at an enemy within `range`, but not nearer than `minRange`. In units.
    float range = 0, minRange = 0;
    /// Seen around the ship while the player aims.
    Handle<SceneObject> aimArea;
    /// Seen under the player's pointer while he aims. Without it the module fires ahead, wherever he clicks.
    Handle<SceneObject> aimMark;
    /// A template with a TimelineDirector, which plays around the ship: its places are relative to it.
    std::string filmTemplate;
    /// The film is shown each time, and not only the first time.
    bool alwaysPlayCutscene = true;
    /// The film is shown also to players who skip such films, and when a ship without a player uses the module.
    bool playCutscene = false;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;

protected:
    void activate() override;
    /// Its film, and then the work, which is paid only now. Those that need no point begin here.
    Routine execute();
    Routine executing;
    /// The point that the player has picked, or where the enemy is.
    Vector3 attackLocation;
    /// Whether a ship that aims by itself may choose this enemy.
    virtual bool isTarget(const ShipController& /*enemy*/) const { return true; }
    /// The player's enemies use it against his flagship alone, as soon as anybody is in reach.
    virtual bool isForFlagship() const { return false; }
    /// The enemy whom a ship that aims by itself has chosen.
    Handle<ShipController> target;
    virtual bool hasFilm() const { return !filmTemplate.empty(); }
    /// Inside the cut-scene; whoever skips it ends this.
    virtual Routine playFilm();
    /// The film is there, but has not begun: its signals can be connected.
    virtual void onFilmReady(SceneObject& /*film*/) {}

    /// Shakes the picture as a salvo from all tubes does.
    void shakeViewAtSalvo() const;

private:
    ShipController* findTarget() const;
    Routine aim();
    bool isFilmDue() const;
    Routine watchFilm();

    Routine aiming;
    Tween unfolding;
    int filmsShown = 0;
};
