#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/records/outlaws_types.h"

/// What a kind of run is like.
struct RunModeCard {
    OutlawsGameMode mode = OutlawsGameMode::Unknown;
    std::string title, difficulty, rules, picture;
    /// For the tutorial: whether it is open, or completed.
    std::string progress;
    bool isCompleted = false;
    /// It shows its rules, and the others stand back.
    bool isSelected = false;
    float light = 1;
    /// The key that selects the card which suits the player, until he has chosen; empty on the others.
    std::string key;
    void fields(Fields& f);
};

struct OutlawsNewGameModel {
    std::vector<RunModeCard> cards;
    void fields(Fields& f) { f("cards", cards); }
};

/// The player chooses what kind of run he begins. It takes the place of the one that is under way, and leads through
/// the hangar to the sector map.
class OutlawsNewGameUIController : public UIController<OutlawsNewGameModel> {
public:
    OutlawsNewGameUIController();

    void onEnable() override;

private:
    void select(const RunModeCard& card);
    void start(const RunModeCard& card);
    void begin(OutlawsGameMode mode);
};
