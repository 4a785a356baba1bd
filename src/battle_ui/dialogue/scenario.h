#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/data/value_type.h"

/// What happens in a part of a conversation: something is told, somebody speaks, the player answers.
NAMED_ENUM(ContentBlockType, Plain, Dialog, Choice);
inline const char* enumCodes(ContentBlockType) { return "plain, dialog, choice"; }
/// The side of the screen on which somebody sits.
NAMED_ENUM(DialogPosition, Left, Right);
inline const char* enumCodes(DialogPosition) { return "left, right"; }

/// A conversation as it is written under Levels/Scenarios, in the player's language: the characters, and blocks that
/// lead to one another by their ids. It begins with the block `start`, and the next id `end` ends it.
struct Scenario {
    static constexpr const char *start = "start", *end = "end";

    struct DialogCharacter {
        std::string id, name;
        /// A picture, "Characters/avatar_lily_uniform".
        std::string imageUrl;
        /// The colour of the frame around the picture: "#0FAD51".
        std::string themeColor;
        /// The language in which this character speaks so. Empty for all languages.
        std::string languageCode;
    };
    struct DialogAction {
        std::string nextId, actionText;
    };
    struct ContentBlock {
        std::string currentId, nextId, text;
        /// What is spoken with the text: "Voices/PlayerShip/AllEnemiesDestroyed_01".
        std::string audioPath;
        ContentBlockType type = ContentBlockType::Plain;
        DialogPosition position = DialogPosition::Left;
        std::optional<DialogCharacter> speakerCharacter;
        /// The answers, of which each leads to its own block.
        std::vector<DialogAction> actions;

        /// Nothing but three dots: here the mission takes over, and nobody reads it.
        bool isTrigger() const;
    };
    std::vector<DialogCharacter> characters;
    std::vector<ContentBlock> contentBlocks;

    /// The first block of that id; null when there is none.
    const ContentBlock* getContentBlock(const std::string& id) const;
    /// The character of that id as the player's language has it, else as all have; null when nobody is called so.
    const DialogCharacter* getCharacter(const std::string& id) const;

    /// Empty when the text is no scenario. One that is broken throws and names the place.
    static Scenario parse(const std::string& text, const std::string& place = "scenario");
    /// The scenario of a resource, "Levels/Scenarios/e1m3". Empty when there is none, and when it is broken, which is
    /// logged.
    static Scenario load(const std::string& path);
    /// One of the resources whose names begin so: "outlaws_fetch_scenario". Empty when there is none.
    static std::string anyOf(const std::string& name);
};
