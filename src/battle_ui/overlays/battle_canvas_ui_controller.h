#pragma once

#include "combat/battle_view.h"
#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

struct Mission;

struct BattleCanvasModel {
    /// The battle begins in black.
    float black = 1;
    std::string difficulty, difficultyColour = "black/0", code, title;
    bool isTitleShown = false, isTitleShaded = false;
    std::string name, subtitle;
    bool isNameShown = false;
    /// Counts the name cards, so that the same name is seen to be presented again.
    int names = 0;
    std::string subtitles;
    bool canSkip = false;
    void fields(Fields& f);
};

/// What lies over a battle as a whole: the title of the mission, the name of somebody who enters, the bars and the skip
/// button of a cut-scene. It also switches all controls and displays, the screens below `gameplay`, as BattleView has
/// it, and their keys with the keyboard of the battle.
class BattleCanvasUIController : public UIController<BattleCanvasModel>, public SceneService<BattleCanvasUIController> {
public:
    BattleCanvasUIController();

    /// When this is cleared before the first frame ends, no title card is shown. Afterwards it tells whether there was
    /// one.
    bool autoPlayTitleCard = true;
    void bindTitleCard(const Mission& mission);
    /// False when the mission has no code or no name; then it is dismissed at once.
    bool presentTitleCard(double duration);
    /// The title card is gone. Raised also when there was none.
    Event<> onTitleCardDismissed;
    bool isTitleCardDismissed() const { return isTitleGone; }
    bool isTitleCardShown() const { return titleCard.running(); }

    /// Shows the name of somebody who enters, in the place of the last one. It goes with its film at the latest. The
    /// duration is game time.
    void showNameCard(const std::string& title, const std::string& subtitle, double duration);

    Handle<SceneObject> gameplay;

    void fields(Fields& f) override;
    void onStart() override;
    void onLateFrame(float seconds) override;

private:
    Routine open();
    Routine playTitleCard(double duration);
    void updateGameplay();
    Routine flickerOff();
    Routine outlastLastClick();
    void flickerOn();
    Routine flickerOn(Handle<AnyUIController> controller);
    std::vector<AnyUIController*> gameplayControllers() const;

    void dismissTitleCard();

    /// True from the first picture on.
    bool isOpened = false;
    bool isTitleGone = false;
    /// What the flicker has last begun: to switch the displays off, or on.
    bool isSwitchedOff = false;
    /// The displays are not seen.
    bool isDark = false;
    /// The player has neither displays nor the helm, and clicks through what he is shown.
    bool isWatching = false;
    Routine titleCard, nameCard, subtitle, goingDark, comingBack;
};
