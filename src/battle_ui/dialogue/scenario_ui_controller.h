#pragma once

#include "battle_ui/dialogue/conversation.h"
#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

/// Somebody who takes part.
struct DialoguePerson {
    std::string id, picture, colour = "text";
    /// Less than 1 while somebody else speaks.
    float light = 1;
    void fields(Fields& f);
};

struct DialogueChoice {
    std::string text;
    /// The key of the keyboard that gives this answer.
    std::string key;
    void fields(Fields& f) {
        f("text", text);
        f("key", key);
    }
};

/// Something that was said before.
struct DialogueLine {
    std::string speaker, text;
    /// The player has said it.
    bool isAnswer = false;
    void fields(Fields& f) {
        f("speaker", speaker);
        f("text", text);
        f("isAnswer", isAnswer);
    }
};

struct DialogueModel {
    std::optional<DialoguePerson> left, right;
    std::string speaker, line, colour = "line";
    std::vector<DialogueChoice> choices;
    /// The answers have been there for a moment. Who clicks on through a talk would give one that he has not read.
    bool canAnswer = false;
    bool canSkip = true;
    /// The answers cost money, so what the player has of it is shown.
    bool hasPurse = false;
    /// What the player can spend.
    int64_t purse = 0;
    /// What was said before, the newest last.
    std::vector<DialogueLine> history;
    bool isHistoryShown = false;
    void fields(Fields& f);
};

/// Shows a Conversation: two people across a table, what one of them says, and the answers that the player has. What
/// was said before can be read again.
class ScenarioUIController : public UIController<DialogueModel>, public SceneService<ScenarioUIController> {
public:
    ScenarioUIController();

    /// Shows a conversation from the next frame on, until it is over. False when there is no screen to show it on.
    static bool show(Conversation& conversation);
    /// The one that is shown; null when nobody talks.
    Conversation* conversation() const;
    bool isUIVisible() override { return conversation() && UIController::isUIVisible(); }

    void onStart() override;
    void onFrame(float seconds) override;

private:
    /// The opening dialogue of the battle.
    Routine open();
    /// Real seconds since somebody began to talk.
    double secondsHeard() const;
    void proceed();
    void choose(const DialogueChoice& choice);
    void skip();
    void readAgain();
    void follow(const Conversation& talk);
    void keep();

    std::vector<Handle<Conversation>> conversations;
    /// The conversation whose block the model shows.
    Handle<Conversation> followed;
    /// The number of the block that the model shows.
    int block = 0;
    /// Since when it does, on the real clock.
    double blockShownAt = 0;
    /// The last moment at which nobody talked, on the real clock.
    double lastSilence = 0;
    /// What the player has answered to the block that the model shows.
    std::string answer;
};
