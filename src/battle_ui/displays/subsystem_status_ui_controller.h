#pragma once

#include "engine/interface/ui_controller.h"
#include "engine/time/game_timer.h"
#include "foundation/scenes/services.h"
#include "ships/hull/ship_subsystems_controller.h"

/// The button of one room.
struct SubsystemStatusHolder {
    SubsystemType type = SubsystemType::None;
    /// The keys of its name and of what it does, and the key of the keyboard that presses it.
    std::string room, about, key;
    SubsystemState state = SubsystemState::Functional;
    /// How much of the button is filled. A room that is as good as whole, and left alone, is empty and faint.
    float fill = 0;
    bool isIdle = true;
    bool isSelected = false, isRepairing = false, isBoosting = false, isSuperBoosting = false;
    int hits = 0;
    /// The buttons come one by one when the screen comes on, and all at once with the selected flagship.
    bool isShown = true;
    /// The room has just broken for the first time.
    bool isBursting = false;

    float hitPoints = 0;
    /// It has been let go since it was last hit.
    bool didAutoStop = true;
    /// In seconds of the battle; 0 before it has ever broken.
    std::optional<GameTimer> burstEnd;
    void fields(Fields& f);
};

struct SubsystemStatusModel {
    bool showsPlayer = false, showsEnemy = false;
    std::vector<SubsystemStatusHolder> player, enemy;
    void fields(Fields& f) {
        f("showsPlayer", showsPlayer);
        f("showsEnemy", showsEnemy);
        f("player", player);
        f("enemy", enemy);
    }
};

/// The rooms of the flagship, and while BattleView lets the player see into it those of the target. A press on one of
/// his own sends the spare crew there, to mend it or, when it is whole, to drive it harder; another press calls them
/// back.
class SubsystemStatusUIController : public UIController<SubsystemStatusModel>,
                                    public SceneService<SubsystemStatusUIController> {
public:
    SubsystemStatusUIController();

    /// What a press on that room does; nothing while the player could not press it.
    void onPlayerSubsystemKeyPressed(SubsystemType type);
    /// For the flagship's panel alone.
    Holds playerHidden;

    void onFrame(float seconds) override;

private:
    void updatePlayer();
    Routine presentPlayer();

    Handle<ShipSubsystemsController> playerRooms, enemyRooms;
    /// In seconds of the battle: the crew's tools are not heard again before.
    GameTimer nextSound;
    bool wasOn = false;
    Routine presenting;
};
