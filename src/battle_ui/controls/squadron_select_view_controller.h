#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

class LaunchFighterAbilityController;

/// A kind of squadron that the carrier has aboard.
struct SquadronChoice {
    std::string id, name, about, model;
    /// Craft in it, with what the modules of the carrier add.
    int size = 0;
    float durability = 0, range = 0, antiStrike = 0, antiCapital = 0;
    void fields(Fields& f);
};

struct SquadronSelectModel {
    std::vector<SquadronChoice> squadrons;
    std::string selected;
    std::optional<SquadronChoice> info;
    int left = 0, capacity = 0, active = 0, most = 0;
    bool isEmpty = false, isFull = false, canLaunch = false;
    void fields(Fields& f);
};

/// The list from which the player sends out a squadron: what each kind is good at, how many are left aboard, and how
/// many are in flight. It is open while the carrier's module waits for his choice.
class SquadronSelectViewController : public UIController<SquadronSelectModel>,
                                     public SceneService<SquadronSelectViewController> {
public:
    SquadronSelectViewController();
    bool isOpen() const { return opened; }

    /// The screen opens later.
    void onEnable() override {}
    void onFrame(float seconds) override;

private:
    /// The carrier's module that waits for a choice; null when none does.
    LaunchFighterAbilityController* waiting() const;
    void open(const LaunchFighterAbilityController& module);
    void choose(const SquadronChoice& choice);
    void launch();
    void dock();
    void cancel();

    bool opened = false;
};
