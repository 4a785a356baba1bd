#pragma once

#include "engine/interface/ui_controller.h"
#include "menus/level_select/difficulty_selector_view.h"

struct MissionCard {
    std::string path, code, name, picture;
    bool isCompleted = false, isLocked = false;
    void fields(Fields& f);
};

struct MissionSelectModel {
    std::vector<MissionCard> missions;
    /// The path of the chosen mission; empty when none can be played.
    std::string selectedMission;
    // What is told of the chosen mission.
    std::string code, title, description, picture;
    std::vector<std::string> tasks;
    int highScore = 0;
    bool isCompleted = false;
    DifficultySelectorView difficultySelector;
    void fields(Fields& f);
};

/// The missions of one episode, and what the chosen one is about.
class MissionSelectUIController : public UIController<MissionSelectModel> {
public:
    MissionSelectUIController();

    /// Chooses the first that the player has not won yet.
    void setup(const Episode& episode);
    Event<const Mission&> onStartBtnPressed;

    /// Whether a mission is unlocked, and there is a battlefield for it.
    static bool canBePlayed(const Mission& mission) { return mission.isUnlocked && !mission.mapPaths.empty(); }

private:
    void choose(const MissionCard& card);
    void bindMissionDetails(const Mission& mission);
    void start();

    std::vector<Mission> missions;
};
