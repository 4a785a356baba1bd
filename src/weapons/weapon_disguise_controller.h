#pragma once

#include <optional>

#include "engine/scene/component.h"
#include "foundation/records/ship.h"

/// Makes a unit look harmless. Panels hide what it really is, and its weapons can be kept silent, until somebody drops
/// the mask: then the panels are blown off one after the other, and the guns that were behind them wake.
///
///     co_await unit.require<WeaponDisguiseController>().ejectDisguisesAndSpawnWeapons();
class WeaponDisguiseController : public Component {
public:
    /// Its guns and missiles, as far as this mask is concerned.
    void toggleWeapons(bool isEnabled);

    /// It ends with the last panel; without any, at once.
    Routine ejectDisguises();
    /// After that its guns, missiles and modules are those of the record, or of this mask where the record has none.
    Routine ejectDisguisesAndSpawnWeapons(std::optional<Ship> record = {});
    /// When the last panel has gone.
    Event<> onDisguiseEjected;

    // What its template says.

    bool disableWeaponsOnStart = false;
    /// Below this object stand the panels, each with a body.
    Handle<SceneObject> disguisedParts;
    /// What is seen instead of each other.
    Handle<SceneObject> hiddenParts, revealedParts;
    /// Seconds from one panel to the next, and how hard it is thrown off.
    float durationPerEject = 0.1f, forceMin = 25, forceMax = 50;
    /// Of each panel; empty is none.
    std::string ejectEffect, ejectSound;
    /// Otherwise it keeps the guns that it has.
    bool spawnNewLoadouts = true;
    OrderedMap<std::string, AmmoInventoryItem> newAmmoLoadout;
    std::vector<TurretInventoryItem> newTurretLoadout;

    void fields(Fields& f) override;
    void onStart() override;

private:
    Routine throwOffPanels();
    void throwOff(SceneObject& panel);
    void spawnWeapons(const std::optional<Ship>& record);

    Routine ejection;
};
