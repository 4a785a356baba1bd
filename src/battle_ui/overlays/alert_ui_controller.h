#pragma once

#include "engine/interface/ui_controller.h"
#include "engine/time/tween.h"
#include "foundation/scenes/services.h"

/// Something that somebody says over the radio.
struct AlertMessageBlock {
    /// A key or a text.
    std::string text = {};
    /// "Characters/avatar_operator". Without one, only a voice is shown.
    std::string portrait = {};
    /// The colour of its frame: one of the theme, or "#0FAD51".
    std::string colour = "Nobody";
    /// Seconds for which it is shown, unless the player has to answer.
    double duration = 3;
    void fields(Fields& f) {
        f("text", text);
        f("portrait", portrait);
        f("colour", colour);
    }
};

struct AlertModel {
    AlertMessageBlock speech;
    bool isSpeaking = false, waitsForPlayer = false;
    /// The keys that send away a message which waits for the player.
    std::string readKeys;
    std::string quickText;
    bool isQuickShown = false;
    /// Count the messages, so that each is seen to be new.
    int speeches = 0, quickAlerts = 0;
    bool isRedShown = false, isFireOpen = false;
    float black = 0;
    void fields(Fields& f);
};

/// What is called out to the player, in a battle or anywhere else: a face with a message, one line in large letters,
/// the red alert, a fade to black.
///
/// Each alert runs by itself and gives a wait for whoever wants to go on after it. That wait always ends: with true
/// when the alert has had its time or was answered, with false when it was replaced or dismissed.
///
///     co_await alerts.presentTimedAvatarAlert({"elimination_start", "Characters/avatar_operator", "Friend", 4});
class AlertUIController : public UIController<AlertModel>, public SceneService<AlertUIController> {
public:
    AlertUIController();

    /// Shows a message until the player has read it. Of several messages the newest is seen; the others wait below it.
    Wait presentInteractiveAvatarAlert(AlertMessageBlock block);
    /// The player has pressed the message, or what it speaks of.
    void playerHasRead();
    /// Shows a message for its time, in the place of the last one of these. The delay is game time.
    Wait presentTimedAvatarAlert(AlertMessageBlock block, double delay = 0);
    void dismissAllAvatarAlerts();

    /// Calls out a text, or that of a key, for so many real seconds. An empty one changes nothing.
    Wait presentQuickAlert(const std::string& text, double duration);
    /// For a countdown: other words, without a new entrance.
    void setQuickAlertText(const std::string& text) { model.quickText = text; }
    void dismissQuickAlert() { quickAlert.stop(); }

    /// The call to battle, for about four seconds.
    Wait presentRedAlert();
    void dismissRedAlert() { redAlert.stop(); }

    /// Stays black for `duration` between the two transitions.
    Wait fadeToBlack(double duration, double transition = 0.25);
    /// Out of the dark: a scene begins.
    Wait fadeIn(double transition);

    /// Messages, quick alert and red alert.
    void dismissAll();

    void onStart() override;
    void onLateFrame(float seconds) override;

private:
    /// A message, for as long as it is said.
    struct Speech : Scope {
        AlertMessageBlock block;
        bool waitsForPlayer = false;
        Event<> read;
    };

    /// Shows what somebody in the battle says. What the mission says meanwhile is seen again after it.
    void remark(AlertMessageBlock block);
    Routine startSpeaking(AlertMessageBlock block, bool waitsForPlayer, double delay = 0);
    Routine speak(AlertMessageBlock block, bool waitsForPlayer, double delay);
    std::string readKeys() const;
    Routine callOut(double duration);
    Routine soundRedAlert();
    Routine fade(double duration, double transition);
    Routine brighten(double transition);

    /// The newest last.
    std::vector<Handle<Speech>> speeches;
    Handle<Speech> shownSpeech;
    std::vector<Routine> speaking;
    Routine singleAlert, quickAlert, redAlert, fading;
    bool isRedFading = false;
};
