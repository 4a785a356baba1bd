#pragma once

#include <map>

#include "foundation/records/display_language.h"

/// Where a line of a mission is shown. Timed ones go by themselves, read ones when the player has read them.
NAMED_ENUM(LineShown, Timed, Read, Quick, Objective, Title, TutorialTitle, TutorialPage, Name, Names);
/// What skipping a dialogue does.
NAMED_ENUM(DialogueSkip, Off, Ends, Jumps);

/// What the scripted missions say, each in the order in which the player hears it: who speaks a line and for how long,
/// and which parts of its dialogue a mission plays. The words themselves stand among the texts and in Levels/Scenarios.
struct CampaignScript {
    struct Speaker {
        LocalizedText names;
        std::string portrait;

        void fields(Fields& f);
    };
    struct Line {
        /// Its key is the mission's name, an underscore, and this.
        std::string text;
        LineShown shown = LineShown::Timed;
        float seconds = 0;
        std::string speaker, colour;
        /// Instead of the speaker's own.
        std::string portrait;

        void fields(Fields& f);
    };
    /// A part of the mission's dialogue. Blocks go by their ids.
    struct Conversation {
        std::string from;
        /// For people: at which moment of the story.
        std::string when;
        /// The blocks at which the mission takes over again, and those to which it reacts on the way.
        std::vector<std::string> until, passes;
        DialogueSkip skip = DialogueSkip::Off;
        /// Where skipping leads, with the blocks from which it leads there.
        std::map<std::string, std::vector<std::string>> jumps;

        void fields(Fields& f);
    };
    struct Story {
        std::vector<Line> lines;
        std::vector<Conversation> conversations;

        void fields(Fields& f);
    };

    std::map<std::string, Speaker> speakers;
    /// By the mission's name, "e1m3".
    std::map<std::string, Story> missions;

    /// Levels/campaign_script.json, read once.
    static const CampaignScript& instance();
    /// What it says of a text, by its whole key, "e1m3_2"; null when it says nothing. Of several texts of one line,
    /// each has a number behind.
    const Line* find(const std::string& key) const;
    /// The part of a mission's dialogue that begins with that block; null when it has none.
    const Conversation* findPart(const std::string& mission, const std::string& from) const;
    void fields(Fields& f);
};
