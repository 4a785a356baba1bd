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
    /// Silences its guns and missiles, or lets them fire again when nobody else holds them.
    void toggleWeapons(bool isEnabled);

    /// Throws off the panels, and ends with the last one.
    Routine ejectDisguises();
    /// The same. Then its guns and missiles are those of the record, or of this mask where the record has none, and it
    /// has no modules.
    Routine ejectDisguisesAndSpawnWeapons(std::optional<Ship> record = {});
    /// The last panel has gone.
    Event<> onDisguiseEjected;

    // What its template says.

    bool disableWeaponsOnStart = false;
    /// Below this object stand the panels, each with a body.
    Handle<SceneObject> disguisedParts;
    /// Seen until the mask is off.
    Handle<SceneObject> hiddenParts;
    /// Seen once the mask is off.
    Handle<SceneObject> revealedParts;
    /// Seconds from one panel to the next.
    float durationPerEject = 0.1f;
    /// How hard a panel is thrown off: drawn between these.
    float forceMin = 25, forceMax = 50;
    /// The names of what is seen and heard of each panel; empty is none.
    std::string ejectEffect, ejectSound;
    /// Without the mask it has other weapons; otherwise it keeps those that it has.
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
