#pragma once

#include "battle_ui/results/results_ui_controller.h"
#include "foundation/records/outlaws_session.h"

/// One of the totals of a run.
struct RunTotal {
    /// The key of its name.
    std::string name;
    double value = 0;
    bool isMoney = false;
    /// More than in any run before.
    bool isBest = false;
    void fields(Fields& f);
};

struct OutlawsResultModel {
    std::string title, mode, colour;
    std::vector<RunTotal> totals;
    /// The rewards take the place of the totals.
    bool showsRewards = false;
    std::vector<RewardItemViewHolder> rewards;
    void fields(Fields& f);
};

/// The end of an Outlaws run: what it came to, and what it has paid. It is off until then.
class OutlawsResultUIController : public UIController<OutlawsResultModel>,
                                  public SceneService<OutlawsResultUIController> {
public:
    OutlawsResultUIController();

    /// The totals are compared with the bests of earlier runs, so this comes before those rise.
    void presentResults(const Outlaws::Session& run);
    void bindRewards(const std::vector<Reward>& rewards);
    void presentRewards();

    /// The player goes on from the totals.
    Event<> onNextPressed;
    /// The player leaves.
    Event<> onFinishPressed;
};
