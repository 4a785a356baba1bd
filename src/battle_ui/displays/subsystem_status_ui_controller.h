#pragma once

#include "engine/interface/ui_controller.h"
#include "engine/time/game_timer.h"
#include "foundation/scenes/services.h"
#include "ships/hull/ship_subsystems_controller.h"

/// The button of one room.
struct SubsystemStatusHolder {
    SubsystemType type = SubsystemType::None;
    /// The key of the text with its name.
    std::string room;
    /// The key of the text that tells what it does.
    std::string about;
    /// The key of the keyboard that presses the button.
    std::string key;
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
    /// The button has been let go by itself since the room was last hit.
    bool didAutoStop = true;
    /// When the burst is over; nothing before the room has ever broken.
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
    /// While anybody holds this, the flagship's panel is hidden.
    Holds playerHidden;

    void onFrame(float seconds) override;

private:
    void updatePlayer();
    Routine presentPlayer();

    Handle<ShipSubsystemsController> playerRooms, enemyRooms;
    /// The crew's tools are not heard again before this.
    GameTimer nextSound;
    bool wasOn = false;
    Routine presenting;
};
