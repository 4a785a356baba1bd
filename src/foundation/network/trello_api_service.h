#pragma once

#include <optional>

#include "engine/data/fields.h"
#include "foundation/network/networking_service.h"

/// A card on the board on which the makers of the game collect reports.
struct TrelloCard {
    /// Given by the service.
    std::string id;
    std::string name;
    /// Markdown.
    std::string desc;
    /// The service takes the word "null" for nothing.
    std::string due = "null", urlSource = "null";
    std::string idList;
    /// The content of an attachment.
    std::string fileSource;
    /// The name of the attachment; without one it is left out.
    std::string fileName;
    void fields(Fields& f);
};

/// Puts reports on the board. Address, keys, board and lists stand in the service keys; without all of them it is off,
/// and nothing is sent. Whoever asks is told in any case how it went: an empty error means well.
class TrelloApiService {
public:
    static constexpr const char* bugList = "trello_bug_list_id";
    static constexpr const char* exceptionList = "trello_exception_list_id";
    /// Whether reports for this list can be sent.
    static bool isOn(const std::string& listKey);

    using OnComplete = std::function<void(const std::string& error)>;
    /// The board must have the list.
    static Routine addCard(Owner& owner, TrelloCard card, std::string listKey, OnComplete onComplete);
    /// The first card of exactly this name, or none.
    using OnFound = std::function<void(std::optional<TrelloCard> card, const std::string& error)>;
    static Routine findCard(Owner& owner, std::string cardName, std::string listKey, OnFound onFound);
    /// A comment that is too long for the service is cut, but its ending stays whole.
    static Routine addCardComment(Owner& owner, std::string cardId, std::string comment, std::string ending,
                                  OnComplete onComplete);
};
