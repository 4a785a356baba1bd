#pragma once

#include <deque>
#include <set>

#include "engine/engine.h"

/// Tells the makers of the game of every error that ended a call of its code, as a card on their board. An error that
/// has its card already, from another run, becomes a comment on it. Only players' games do so, and only when somebody
/// has given them the keys of a board.
class LogReporterService : public Component {
public:
    void onCreate() override;

    /// The machine and the version, as all reports end with them.
    static std::string getDeviceAndVersionInfo();
    /// From the message and the first two calls that led to it.
    static std::string getCardName(const LogEntry& exception);

private:
    void listen(const LogEntry& entry);
    /// Sends one report after the other, with a pause between them.
    Routine work();

    struct Report {
        std::string cardName, trace;
    };
    std::deque<Report> waiting;
    /// The names of all cards of this run.
    std::set<std::string> known;
    Routine working;
};
