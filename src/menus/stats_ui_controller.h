#pragma once

#include "engine/interface/ui_controller.h"

struct PlayerProfile;

NAMED_ENUM(StatMenuTab, Profile, Outlaws);

struct StatItem {
    /// The title is a text's key.
    std::string icon, title, value;
    /// What the best run has; only Outlaws runs are compared.
    std::string best = {};
    void fields(Fields& f);
};

struct StatsModel {
    StatMenuTab tab = StatMenuTab::Profile;
    /// What all battles have counted, in groups that belong together.
    std::vector<std::vector<StatItem>> profileLeft, profileRight;
    std::vector<StatItem> outlaws;
    void fields(Fields& f);
};

/// What the player has done so far, as his profile has it: in all battles, and in his Outlaws runs.
class StatsUIController : public UIController<StatsModel> {
public:
    StatsUIController();

    /// What the back button does; without it the screen goes.
    std::function<void()> onBackButtonPressed;
    void onTabChanged(StatMenuTab tab) { model.tab = tab; }

    /// Reads the profile anew.
    void bind();
    void onEnable() override;

private:
    void back();
};
