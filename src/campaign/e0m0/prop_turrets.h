#pragma once

#include "engine/scene/component.h"

class TurretController;

/// Arms the ships of a cut-scene, beside its TimelineDirector. Their guns and missiles are seen and heard, and hurt
/// nobody. The timeline lets them fire:
///
///     { "signal": "firePropTurrets 4", "at": 1.5 }, { "signal": "firePropMslTurrets 2", "at": 2 }
class PropTurrets : public Component {
public:
    /// The models below it are the ships. Each has the guns of the unit that looks so.
    Handle<SceneObject> ships;
    /// What they fire at.
    Handle<SceneObject> target;

    /// The guns fire for so many seconds, each when it is loaded and likes to. These are real seconds: they do not slow
    /// down with the battle.
    void firePropTurrets(float duration);
    /// Fires one missile from each tube, so many times as fast as usual.
    void firePropMslTurrets(float speedMultiplier);

    void fields(Fields& f) override;
    void onCreate() override;

private:
    Routine fire(double duration);
    void fire(TurretController& gun);
    Vector3 placeToHit() const;

    struct Gun {
        Handle<TurretController> turret;
        /// When it is loaded again, in real seconds.
        double isLoadedAt = 0;
    };
    std::vector<Gun> guns;
    Routine firing;
};
