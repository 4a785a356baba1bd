/*
 * Turns logged exceptions into cards on the exception list, one at a time. Listen filters an
 * entry, names it and puts it in the waiting queue; work empties that queue, looking for a card of
 * the same name before it decides between a comment and a new card. The set of known names keeps a
 * repeated error from being queued twice in one run.
 */
#include "menus/reports/log_reporter_service.h"

#include "engine/application/device.h"
#include "foundation/build_version.h"
#include "foundation/constants.h"
#include "foundation/network/trello_api_service.h"

static const RegisterComponent<LogReporterService> registered;

/// Seconds of real time between two reports.
static constexpr double pauseSeconds = 5;

void LogReporterService::onCreate() { engine().logged.subscribe(*this, &LogReporterService::listen); }

// The text ends with a line break, so a caller can put another heading straight after it, as the
// bug report does.
std::string LogReporterService::getDeviceAndVersionInfo() {
    const device::Facts& device = device::facts();
    const Display& display = Engine::current().display;
    return "###System Information\n- Type: " + device.kind + "\n- Model: " + device.model + "\n- OS: " + device.system +
           "\n- CPU: " + device.processor + "\n- RAM: " + std::to_string(device.megabytes) +
           " MB\n- GPU: " + display.graphicsDevice + "\n- Graphics: " + display.graphicsInterface +
           "\n\n___\n###Version\n" + BuildVersion::withCommit() + "\n";
}

std::string LogReporterService::getCardName(const LogEntry& exception) {
    const std::string& trace = exception.trace;
    // A trace with the lines A, B and C gives "A, B". With a single line there is no break to
    // find, so the whole trace is taken and nothing is added.
    const size_t first = trace.find('\n');
    std::string calls = trace.substr(0, first);
    if (first != trace.npos) calls += ", " + trace.substr(first + 1, trace.find('\n', first + 1) - first - 1);
    return "(" + std::string(BuildVersion::number) + ") " + exception.message + ": " + calls;
}

/// What goes wrong while reporting is no reason for a report.
void LogReporterService::listen(const LogEntry& entry) {
    if (entry.level != LogLevel::Exception || Constants::isEditorOrDebug || entry.text.starts_with(title())) return;
    if (!TrelloApiService::isOn(TrelloApiService::exceptionList)) return;
    const std::string name = getCardName(entry);
    // The name is remembered before sending, so the same error is not tried again in this run even
    // if the report fails to arrive.
    if (!known.insert(name).second) return;
    waiting.push_back({name, entry.trace});
    // A running loop picks up the new entry itself; a second one would break the pause between
    // reports.
    if (!working.running()) working = work();
}

Routine LogReporterService::work() {
    while (!waiting.empty()) {
        // Copied, because pop_front destroys the element while the report is still needed across
        // the waits below.
        const Report report = waiting.front();
        waiting.pop_front();
        std::optional<TrelloCard> same;
        co_await TrelloApiService::findCard(*this, report.cardName, TrelloApiService::exceptionList,
                                            [&](std::optional<TrelloCard> card, auto&) { same = std::move(card); });
        const std::string trace = "###Stack Trace\n```\n" + report.trace;
        const std::string ending = "\n```\n___\n" + getDeviceAndVersionInfo();
        if (same) co_await TrelloApiService::addCardComment(*this, same->id, trace, ending, [](auto&) {});
        else
            co_await TrelloApiService::addCard(*this, {.name = report.cardName, .desc = trace + ending},
                                               TrelloApiService::exceptionList, [](auto&) {});
        co_await seconds(pauseSeconds).inRealTime();
    }
}
