#pragma once

#include "abilities/modules/interactive_ability_controller.h"
#include "foundation/records/projectile.h"

/// A fan of torpedoes straight ahead, in two salvoes.
class TorpedoSpreadAbilityController : public InteractiveAbilityController {
public:
    /// Places on the hull, in half lengths of it; they fire in this order.
    std::vector<Handle<SceneObject>> shotSpawns;
    Projectile torpedo;
    int maxTorpedoCount = 0;
    /// Of a perk: with the record of each, before it leaves.
    Event<Projectile*> onTorpedoLaunched;

    void fields(Fields& f) override;
    void onStart() override;

protected:
    void onFilmReady(SceneObject& film) override;
    Routine perform() override;

private:
    void launchFrom(const SceneObject& place);
};
