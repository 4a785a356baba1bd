#pragma once

#include "engine/scene/component.h"
#include "engine/time/game_timer.h"
#include "weapons/tracers.h"

class ModelRenderer;
class RingRenderer;
class TurretController;

/// How a gun looks and sounds: its barrel, its flash, its rounds, its works that run on after a shot, and its zone on
/// the ice. Nothing here changes what a shot does.
class TurretEffects : public Component {
public:
    /// Turns the model's barrel to a direction in the space of the mount.
    void showBarrel(Vector3 direction);
    /// Where the next round leaves; a gun with several barrels uses them in turn.
    Pose muzzle() const;

    /// Flash, sound and all else that belongs to a shot, but for the round.
    void showShot();
    /// Seconds for which its flash is seen.
    float muzzleSeconds() const;
    /// It fires, whether that is seen or not.
    Event<> onSpawnPrimaryBurstFireFx;
    /// The next shot leaves through the first barrel.
    void beginVolley() { shots = size_t(-1); }
    /// The round of that shot flies to a point. Without a shot of its own, only its impact is seen.
    void showRound(Vector3 to, const SceneObject* target, Impact impact);
    /// The same shot has one more round, for somebody else.
    void addRound() { hasFreshRound = true; }
    /// The round of that shot is an object that flies by itself.
    void showRoundOn(const SceneObject& bullet);

    void visualizeFiringArc(bool shown);
    /// How much stronger than in a battle the zone is drawn.
    float arcStrength = 1;
    /// 0 while it is hidden. It doubles with every shot, for a moment.
    float firingArcOpacity() const;

    /// Changes `burstAmbSoundVolume`, also of a loop that is playing.
    void setBurstAmbSoundVolume(float volume);
    /// Cuts short what goes on after the last shot.
    void stopSecondaryEffects();

    // What its template says. Effects and sounds go by their names; empty is none.

    std::string muzzleEffect;
    float muzzleScale = 1;
    RoundLooks round;
    /// Goes on at the muzzle after each shot: a flame, a discharge.
    std::string secondaryBurstEffect;
    /// Seconds for which it goes on.
    float secondaryBurstSeconds = 0;
    /// Units that the effect reaches by itself. With it, the effect is fitted to the range.
    float secondaryBurstReach = 0;
    /// Heard with each shot.
    std::string burstSound;
    float burstSoundVolume = 1;
    /// A loop that lasts as long as the secondary burst.
    std::string burstAmbienceSound;
    float burstAmbSoundVolume = 0.1f;

    void fields(Fields& f) override;
    void onCreate() override;
    void onDisable() override { stopSecondaryEffects(); }

private:
    Routine playSecondaryEffects();
    void showSecondaryBurst();
    void playOverlappingBurstAmb();
    Routine showArc();

    TurretController* gun = nullptr;
    ModelRenderer* model = nullptr;
    /// Rounds in flight outlive their gun.
    std::shared_ptr<const RoundLooks> sharedRound;
    /// Nodes of the model; -1 for one that it does not have.
    int yaw = -1, pitch = -1;
    std::vector<int> muzzles;
    size_t shots = 0;
    bool hasFreshRound = false;

    /// Seconds for which a shot brightens the zone.
    float brightSeconds = 0;
    /// From the last shot on: of the zone's brightness, and of the secondary burst.
    GameTimer brightEnd, secondaryBurstEnd;
    int secondaryBurst = 0;
    std::array<int, 2> burstAmbIds{};
    Handle<RingRenderer> arc;
    Routine secondaryEffects, arcUpdate;
};
