/*
 * Turns the missions of an episode into cards and hands the chosen one, with its difficulty, to
 * whoever listens to onStartBtnPressed. setup keeps a copy of the missions and fills the model;
 * choose and start look a mission up in that copy by its asset path, which ties a card to its
 * record. Each change of selection goes through bindMissionDetails, so the details shown belong to
 * selectedMission. Once start has set isStarting, choose ignores further cards.
 */
#include "menus/level_select/mission_select_ui_controller.h"

#include <algorithm>

#include "foundation/find_by.h"

static const RegisterComponent<MissionSelectUIController> registered;

void MissionCard::fields(Fields& f) {
    f("path", path);
    f("code", code);
    f("name", name);
    f("picture", picture);
    f("isCompleted", isCompleted);
    f("isLocked", isLocked);
}

void MissionSelectModel::fields(Fields& f) {
    f("missions", missions);
    f("selectedMission", selectedMission);
    f("code", code);
    f("title", title);
    f("description", description);
    f("picture", picture);
    f("tasks", tasks);
    f("highScore", highScore);
    f("isCompleted", isCompleted);
    f("difficultySelector", difficultySelector);
}

MissionSelectUIController::MissionSelectUIController() : UIController("MissionSelect") {
    on("choose", &MissionSelectUIController::choose);
    on("start", &MissionSelectUIController::start);
}

void MissionSelectUIController::setup(const Episode& episode) {
    missions = episode.missions();
    for (const Mission& mission : missions)
        model.missions.push_back({.path = mission.assetPath,
                                  .code = mission.display.code,
                                  .name = mission.display.names.current(),
                                  .picture = mission.display.imagePath,
                                  .isCompleted = mission.isCompleted,
                                  .isLocked = !canBePlayed(mission)});
    // Of the missions that can be played, the first not yet won is preselected; when all of them
    // are won, the first of them. With one won, one locked and one open, in that order, the third
    // is taken. If none can be played, selectedMission stays empty.
    auto first = std::ranges::find_if(missions, [](const Mission& m) { return canBePlayed(m) && !m.isCompleted; });
    if (first == missions.end()) first = std::ranges::find_if(missions, canBePlayed);
    if (first != missions.end()) bindMissionDetails(*first);
}

void MissionSelectUIController::choose(const MissionCard& card) {
    if (model.difficultySelector.isStarting) return;  // the chosen one is on its way
    if (const Mission* mission = findBy(missions, card.path, &Mission::assetPath)) bindMissionDetails(*mission);
}

void MissionSelectUIController::bindMissionDetails(const Mission& mission) {
    model.selectedMission = mission.assetPath;
    model.code = mission.display.code;
    model.title = mission.display.names.current();
    model.description = mission.display.descriptions.current();
    model.picture = mission.display.imagePath;
    model.tasks = mission.display.tasks();
    model.highScore = mission.display.highScore;
    model.isCompleted = mission.isCompleted;
    // A difficulty picked for one mission does not carry over to the next.
    model.difficultySelector = {};
}

void MissionSelectUIController::start() {
    const Mission* chosen = findBy(missions, model.selectedMission, &Mission::assetPath);
    if (!chosen) return;
    // The difficulty goes into a copy, so the missions kept here stay as the episode gave them.
    Mission mission = *chosen;
    mission.difficulty = model.difficultySelector.selectedDifficulty;
    model.difficultySelector.isStarting = true;
    onStartBtnPressed.raise(mission);
}
