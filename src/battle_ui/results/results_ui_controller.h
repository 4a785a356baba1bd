#pragma once

#include "battle_ui/results/scores_view_controller.h"
#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

struct Reward;

/// One tile of a row of rewards.
struct RewardItemViewHolder {
    static RewardItemViewHolder of(const Reward& reward);
    /// A notice over that screen says what it is.
    void explain(Component& screen) const;

    std::string icon, colour, title, description;
    /// What stands below the amount.
    std::string caption;
    int amount = 0;
    /// What stands in the place of the amount when there is none.
    std::string note;
    void fields(Fields& f) {
        f("icon", icon);
        f("colour", colour);
        f("title", title);
        f("description", description);
        f("caption", caption);
        f("amount", amount);
        f("note", note);
    }
};

/// The title stands alone in the middle, glides to the top of the card, and the card shows its two pages.
NAMED_ENUM(ResultsStage, Title, Glide, Score, Rewards);

struct ResultsModel {
    ResultsStage stage = ResultsStage::Title;
    std::string title, colour = "text", mission, picture;
    bool isSparkling = false, canSkip = false, canRetry = false;
    ScoreResultContainer scores;
    std::vector<RewardItemViewHolder> rewards;
    void fields(Fields& f);
};

/// The end of a battle: one large word, the score with its grade, the rewards, and the way out. It only shows them:
/// what is scored and paid is the business of `BattleStateService`. The component is off until then.
class ResultsUIController : public UIController<ResultsModel>, public SceneService<ResultsUIController> {
public:
    ResultsUIController();

    /// A mission may put a word of its own in the place of "Victory" or "Defeat": a key or a text.
    std::string victoryTitleText;
    /// A victory of which nobody is proud: it is called "Mission over", and has no fanfare.
    void closeChapter();

    /// Shows all of it, after so much game time. The wait ends when the grade appears, or the player skips to it.
    Routine presentResults(BattleEndResult result, double delay);
    /// Shows the word alone, after so much game time. The wait ends when it stands.
    Routine presentTitleOnly(BattleEndResult result, double delay);

    void onCreate() override;
    void onDisable() override;

private:
    Routine presentTitle(double delay);
    Routine presentAll(double delay);
    Routine playMusic();
    void bind();
    void skip();
    void next();

    BattleEndResult result{};
    std::string victoryMusic;
    ScoresViewController scores{*this, model.scores};
    Routine presenting;
};
