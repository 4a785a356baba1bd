/*
 * Sends cards and comments to a board by web requests and looks cards up by name. The address,
 * keys and ids come from ServiceKeys at each call. addCard runs three requests in order: it looks
 * for the board, then for the list, and only then posts the card. One WebAnswer carries the state
 * from step to step, and its error field gathers failures of the web, of the JSON and of these
 * checks.
 */
#include "foundation/network/trello_api_service.h"

#include "engine/base/letters.h"
#include "engine/base/log.h"
#include "engine/data/json.h"
#include "foundation/find_by.h"
#include "foundation/service_keys.h"

void TrelloCard::fields(Fields& f) {
    f("id", id);
    f("name", name);
    f("desc", desc);
    f("due", due);
    f("idList", idList);
}

/// The boards of an account, or the lists of a board.
struct TrelloLists {
    struct Entry {
        std::string id, name;
        void fields(Fields& f) {
            f("id", id);
            f("name", name);
        }
    };
    // One type reads both answers: addCard looks at `boards` after its first request and at
    // `lists` after its second.
    std::vector<Entry> boards, lists;
    void fields(Fields& f) {
        f("boards", boards);
        f("lists", lists);
    }
};

static std::string address(const std::string& path, const std::string& query = "") {
    // The query is appended as it is, so it must begin with "&" and have its values escaped
    // already.
    return ServiceKeys::get("trello_url") + path + "?key=" + urlEscaped(ServiceKeys::get("trello_api_key")) +
           "&token=" + urlEscaped(ServiceKeys::get("trello_api_token")) + query;
}

bool TrelloApiService::isOn(const std::string& listKey) {
    // listKey is the name of a service key, not the id of the list; the id is looked up under it.
    for (const std::string& needed : {std::string("trello_url"), std::string("trello_api_key"),
                                      std::string("trello_api_token"), std::string("trello_board_id"), listKey})
        if (ServiceKeys::get(needed).empty()) return false;
    return true;
}

/// What makes no sense becomes the answer's error.
template <class T> static T read(WebAnswer& answer) {
    // An earlier error stays as it is, and the caller gets an empty value.
    if (!answer.error.empty()) return {};
    try {
        return fromJson<T>(answer.body, "the board", JsonSource::Game);
    } catch (const std::exception&) {
        answer.error = "the board's answer makes no sense";
        return {};
    }
}

static void report(const std::string& deed, const WebAnswer& answer) {
    // Only success is logged here; an error goes to the callback instead.
    if (answer.error.empty()) logInfo(deed + "\nResponse " + std::to_string(answer.status));
}

static bool has(const std::vector<TrelloLists::Entry>& entries, const std::string& id) {
    return findBy(entries, id, &TrelloLists::Entry::id) != nullptr;
}

// Card and key are taken by value, because the routine pauses at each request and a reference to
// the caller's variables might not last that long.
Routine TrelloApiService::addCard(Owner& owner, TrelloCard card, std::string listKey, OnComplete onComplete) {
    if (!isOn(listKey)) co_return onComplete("nobody takes reports");
    WebAnswer answer;
    // Captures `answer` by reference, which lives in the routine's own state across the waits.
    // Each request overwrites it, so it must be examined before the next one.
    auto take = [&](const WebAnswer& given) { answer = given; };
    const std::string board = ServiceKeys::get("trello_board_id");
    card.idList = ServiceKeys::get(listKey);

    co_await NetworkingService::Get(owner, address("1/members/me", "&boards=all"), take);
    // read has to run before the error is tested, because it may set the error itself. After a
    // failure it returns empty lists, so hasBoard is false, and the next line keeps the first
    // error instead of blaming the board.
    const bool hasBoard = has(read<TrelloLists>(answer).boards, board);
    if (answer.error.empty() && !hasBoard) answer.error = "there is no such board";
    if (!answer.error.empty()) co_return onComplete(answer.error);

    co_await NetworkingService::Get(owner, address("1/boards/" + urlEscaped(board), "&lists=all"), take);
    const bool hasList = has(read<TrelloLists>(answer).lists, card.idList);
    if (answer.error.empty() && !hasList) answer.error = "the board has no such list";
    if (!answer.error.empty()) co_return onComplete(answer.error);

    std::vector<WebRequest::Part> form{{"name", card.name},
                                       {"desc", card.desc},
                                       {"due", card.due},
                                       {"idList", card.idList},
                                       {"urlSource", card.urlSource}};
    // An attachment needs both content and name; with one of them missing the card goes out
    // without it.
    if (!card.fileSource.empty() && !card.fileName.empty())
        form.push_back({"fileSource", card.fileSource, card.fileName});
    co_await NetworkingService::Post(owner, address("1/cards/"), form, take);
    report("Trello card sent!", answer);
    onComplete(answer.error);
}

Routine TrelloApiService::findCard(Owner& owner, std::string cardName, std::string listKey, OnFound onFound) {
    WebAnswer answer;
    const std::string list = urlEscaped(ServiceKeys::get(listKey));
    co_await NetworkingService::Get(owner, address("1/lists/" + list + "/cards"),
                                    [&](const WebAnswer& given) { answer = given; });
    const auto cards = read<std::vector<TrelloCard>>(answer);
    const TrelloCard* card = findBy(cards, cardName, &TrelloCard::name);
    // No card and an empty error means that the list was read but has no such name. The card is
    // copied, as `cards` ends with the routine.
    onFound(card ? std::optional(*card) : std::nullopt, answer.error);
}

/// Servers refuse addresses that are much longer.
static constexpr size_t longestComment = 6000;

/// No letter is cut in two.
static std::string escapedUpTo(size_t longest, const std::string& comment) {
    // Goes letter by letter and measures the escaped length, which is what counts in an address.
    // The letter é has two bytes and becomes %C3%A9, six characters, so 6000 characters hold 1000
    // of them.
    std::string escaped;
    for (size_t from = 0; from < comment.size();) {
        size_t to = from + 1;
        while (to < comment.size() && isInsideLetter(comment[to])) ++to;
        const std::string letter = urlEscaped(comment.substr(from, to - from));
        // A letter that doesn't fit whole ends the text, even if a shorter one after it would fit.
        if (escaped.size() + letter.size() > longest) break;
        escaped += letter;
        from = to;
    }
    return escaped;
}

Routine TrelloApiService::addCardComment(Owner& owner, std::string cardId, std::string comment, std::string ending,
                                         OnComplete onComplete) {
    const std::string path = "1/cards/" + urlEscaped(cardId) + "/actions/comments";
    // The ending is measured first and the comment gets what remains: an escaped ending of 200
    // characters leaves 5800. As the ending itself is held to the limit, the subtraction can't
    // fall below zero.
    ending = escapedUpTo(longestComment, ending);
    const std::string text = escapedUpTo(longestComment - ending.size(), comment) + ending;
    // The text travels in the address, already escaped, and the form stays empty.
    return NetworkingService::Post(owner, address(path, "&text=" + text), {}, [onComplete](const WebAnswer& answer) {
        report("Trello card comment added!", answer);
        onComplete(answer.error);
    });
}
