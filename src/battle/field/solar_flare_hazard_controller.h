#pragma once

#include "engine/scene/component.h"
#include "engine/time/game_timer.h"
#include "engine/time/tween.h"

class ShipController;

/// A wall of fire that crosses the battlefield, slowly, from somewhere at its edge; all that lies behind it burns. It
/// comes nearer only while the player has the helm, and hurts his ship alone. The picture glows with it.
///
/// The collider on its object is the fire; its front is where the collider ends.
class SolarFlareHazardController : public Component {
public:
    /// What is seen of its front. It keeps abreast of the player's ship.
    Handle<SceneObject> fire;
    /// What is seen behind the front, around a ship that burns there.
    Handle<SceneObject> sea;
    /// The speed of the fire, as a part of the ship's top speed.
    float deathWallSpeedMultiplier = 0.05f;
    /// Seconds between two burns.
    float damageInterval = 0.25f;
    /// The part of the ship's hit points that each burn takes.
    float wallDmg = 0.01f;
    /// How much more the picture glows after each burn, up to 1.
    float tintChange = 0.1f;

    /// The flames and the wind before them die down for good, and nothing burns any more.
    void dieDown();
    /// Whether a place lies in the fire, or less than so many units before it.
    bool reaches(Vector3 place, float room) const;

    void fields(Fields& f) override;
    void onStart() override;
    void onFrame(float seconds) override;
    void onDisable() override;

private:
    void advance(const ShipController& flagship, float seconds);
    bool touches(const ShipController& unit) const;
    void burn(ShipController& flagship);
    void setHeat(float strength);

    GameTimer nextBurn;
    float heat = 0;
    bool wasInside = false, isOut = false;
    Tween fade;
};
