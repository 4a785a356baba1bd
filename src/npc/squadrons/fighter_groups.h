#pragma once

#include "engine/scene/component.h"
#include "foundation/scenes/services.h"
#include "ships/faction.h"

class FighterGroupController;

/// The squadrons of a battle, by side, as ShipInstanceManager knows its ships. Those who look for targets among them
/// ask here.
class FighterGroups : public Component, public SceneService<FighterGroups> {
public:
    using Groups = std::vector<FighterGroupController*>;

    /// Adding one twice changes nothing. The player's are among his units from now on.
    void add(FighterGroupController& group);
    void remove(const FighterGroupController& group);

    /// The squadrons of a side, in the order in which they came. Those of the player are friendly, too.
    Groups of(Faction side) const;
    Groups ofPlayer() const;

    /// The nearest one of a side that has hit points and is not on its way home. A range of 0 is unlimited.
    FighterGroupController* closest(Faction side, Vector3 point, float range = 0) const;

private:
    std::vector<Handle<FighterGroupController>> groups;
};
