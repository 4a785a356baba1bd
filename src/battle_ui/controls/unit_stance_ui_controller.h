#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"
#include "npc/squadrons/fighter_formation.h"

class FighterGroupController;

struct SquadronCard {
    /// Whose card it is: the bars of another squadron do not begin where those of the last one were.
    Handle<FighterGroupController> squadron;
    bool isAggressive = false;
    std::string name, model;
    /// Whom the squadron stays with, in words; empty when it is free. Meanwhile it keeps its stance.
    std::string guards;
    int craft = 0, most = 0;
    float hull = 1, ammo = 1;
    void fields(Fields& f);
};

struct StanceModel {
    /// That of the selected squadron, or none.
    std::vector<SquadronCard> cards;
    void fields(Fields& f) { f("cards", cards); }
};

/// The card of the selected squadron: what is left of it, and the two stances in which it can fight.
class UnitStanceUIController : public UIController<StanceModel>, public SceneService<UnitStanceUIController> {
public:
    UnitStanceUIController();

    /// The squadron that the player commands; null while he commands a ship.
    static FighterGroupController* selectedSquadron();

    void onFrame(float seconds) override;

private:
    void choose(UnitStance stance);
    void toggle();
};
