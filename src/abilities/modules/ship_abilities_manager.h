#pragma once

#include "engine/scene/component.h"

class AbilityController;
struct Ability;

/// The modules of a unit, as its record has them. The player uses those of his flagship; all others use themselves. A
/// crew that has learned enough brings modules of its own: from Seasoned on heavier plates, and an Ace drives the guns
/// harder at times.
class ShipAbilitiesManager : public Component {
public:
    /// In the order of the record's slots. One that the unit's level is too low for is there, but inactive.
    std::vector<AbilityController*> modules() const;

    /// A module of this record below `container`, still inactive. Null when nobody has built such a one. For whoever
    /// has modules without being a ship, like a squadron.
    static AbilityController* spawnAbility(const Ability& ability, SceneObject& container, bool isAutoUse);

    void onCreate() override;
    void onStart() override;

private:
    /// What is aboard already stays, with its cooldown.
    void fitOut();
    std::vector<Ability> wanted() const;
    bool hasStarted = false;
    Handle<SceneObject> container;
};
