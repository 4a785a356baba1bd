#pragma once

#include "engine/interface/ui_controller.h"
#include "menus/level_select/difficulty_selector_view.h"

/// A ship that the player wants to fight: places in the lists of the model.
struct EnemySetting {
    int number = 0;
    int enemyType = 0, enemyBehavior = 0, handicap = 0;
    /// Its template, for the picture.
    std::string ship;
    /// How much it stands, as the player reads it.
    std::string hull;
    void fields(Fields& f);
};

/// What the player has chosen: places in the lists of the model, too.
struct SkirmishChoices {
    int gameMode = 0, hazard = 0, map = 0;
    bool pickups = false;
    std::vector<EnemySetting> enemies;
    /// How many ships come for each of the `enemies`.
    float unitCount = 1;
    DifficultySelectorView difficultySelector;
};

struct SkirmishModel : SkirmishChoices {
    // What there is to choose from, as the player reads it.
    std::vector<std::string> gameModes, hazards, maps, enemyTypes, enemyBehaviors, handicaps;
    /// Tells when the enemies come, which depends on the mode.
    std::string enemiesDescription;
    /// The player reads for a moment that somebody has to fight.
    bool isMissingEnemies = false;
    void fields(Fields& f);
};

/// A battle that the player makes up: what is fought for, under which sky and in which weather, and against whom. It
/// offers what the resources have. His choices stay as long as the game runs.
class SkirmishCreatorUIController : public UIController<SkirmishModel> {
public:
    SkirmishCreatorUIController();

    Event<const Mission&> onStartBtnPressed;
    /// The battle as the player has made it up until now.
    Mission generateMission() const;

    void onEnable() override;
    void onDisable() override;

private:
    Ship enemyOf(const EnemySetting& setting) const;
    void listEnemies();
    void findEnemiesAgain();
    void followGameMode();
    void onGameModeChanged();
    void onMapChanged();
    void onEnemyChanged();
    void addEnemy();
    void removeEnemy(EnemySetting enemy);
    void start();

    std::vector<Outlaws::MissionType> gameModeOptions;
    std::vector<Outlaws::HazardType> hazardOptions;
    /// Paths of skies.
    std::vector<std::string> mapOptions;
    std::vector<Ship> enemyOptions;
    std::vector<BehaviorType> behaviorOptions;
    /// While it runs, the player reads that somebody has to fight.
    Routine alert;
};
