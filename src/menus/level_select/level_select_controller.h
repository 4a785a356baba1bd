#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/records/episode.h"

NAMED_ENUM(LevelSelectMode, Unknown, Story, Skirmish);

struct EpisodeCard {
    std::string id, title, picture;
    /// Completed missions and all missions: "3/6".
    std::string progress;
    bool isAvailable = false, isCompleted = false;
    /// What opens it beside a click: Enter, where the story goes on.
    std::string key;
    void fields(Fields& f);
};

struct LevelSelectModel {
    std::string header;
    std::vector<EpisodeCard> episodes;
    /// The episodes are there, and not those panels that have a screen of their own.
    bool showsEpisodes = false;
    /// An episode was chosen; until it opens, nothing else can be.
    bool isOpening = false;
    void fields(Fields& f);
};

/// The scene in which the player chooses what to fight: an episode of the story and a mission of it, or a battle that
/// he makes up himself. From there he goes to the hangar, and comes back here.
class LevelSelectController : public UIController<LevelSelectModel> {
public:
    LevelSelectController();
    /// Goes to this scene from another one.
    static void open(LevelSelectMode mode);
    /// Whether any mission of the story can be played.
    static bool hasStory();

    void onStart() override;

private:
    void openEpisodePicker();
    Routine press(EpisodeCard card);
    void openMissionPicker(const Episode& episode);
    void openSkirmishCreator();
    void back();
    /// Each panel but the first is a component that lives as long as it is shown.
    template <class Panel> Panel& replacePanel();
    Routine launch(Mission mission);

    LevelSelectMode mode = LevelSelectMode::Unknown;
    Handle<Component> panel;
    /// Until the start has sounded, the player can still turn back.
    Routine launching;
};
