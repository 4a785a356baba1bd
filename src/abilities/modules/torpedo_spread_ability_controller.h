#pragma once

#include "abilities/modules/interactive_ability_controller.h"
#include "foundation/records/projectile.h"

/// A fan of torpedoes straight ahead, in two salvoes.
class TorpedoSpreadAbilityController : public InteractiveAbilityController {
public:
    /// Places on the hull, in half lengths of it; they fire in this order.
    std::vector<Handle<SceneObject>> shotSpawns;
    struct Spread {
        int maxTorpedoCount = 0;
        Projectile torpedo;
        void fields(Fields& f) {
            f("maxTorpedoCount", maxTorpedoCount);
            f("torpedo", torpedo);
        }
    } spread;
    /// It is about to fire these: a copy of `spread` for each use, which perks may change.
    Event<Spread*> onSpread;

    void fields(Fields& f) override;
    void onStart() override;

protected:
    void onFilmReady(SceneObject& film) override;
    Routine perform() override;

private:
    void launchFrom(const SceneObject& place, const Projectile& torpedo);
};
