/*
 * Checks a player's report, sends it as a card to the bug list and shows how that went. The send
 * button leads to onSendButtonPressed, and the reply comes back through onSent. A success closes
 * the form after the alert's time, while a failure unlocks it with the text still in the model.
 */
#include "menus/reports/bug_report_ui_controller.h"

#include "engine/base/log.h"
#include "foundation/build_version.h"
#include "foundation/network/trello_api_service.h"
#include "menus/reports/log_reporter_service.h"

static const RegisterComponent<BugReportUIController> registered;

static constexpr double alertSeconds = 2;

void BugReportModel::fields(Fields& f) {
    f("summary", summary);
    f("expectedResults", expectedResults);
    f("reproduceSteps", reproduceSteps);
    f("contact", contact);
    f("isSending", isSending);
    f("alert", alert);
}

BugReportUIController::BugReportUIController() : UIController("BugReport") {
    on("send", &BugReportUIController::onSendButtonPressed);
    on("back", &BugReportUIController::close);
}

bool BugReportUIController::isOn() { return TrelloApiService::isOn(TrelloApiService::bugList); }

void BugReportUIController::close() { object().destroy(); }

void BugReportUIController::presentAlert(const std::string& text) {
    model.alert = text;
    // The earlier timer is stopped first, or it would clear the new message before its two seconds
    // are over.
    alertTask.stop();
    alertTask = after(*this, alertSeconds, [this] { model.alert.clear(); }, Timeline::Real);
}

void BugReportUIController::onSendButtonPressed() {
    // Summary and steps are required; the expected results and the contact may stay empty and then
    // leave their sections blank.
    if (model.summary.empty() || model.reproduceSteps.empty()) return presentAlert("msg_bug_report_invalid");
    model.alert.clear();
    model.isSending = true;
    TrelloCard card{.name = "(" + std::string(BuildVersion::number) + ") " + model.summary,
                    .desc = "###Steps to Reproduce\n" + model.reproduceSteps + "\n___\n###Expected Behavior\n" +
                            model.expectedResults + "\n___\n" + LogReporterService::getDeviceAndVersionInfo() +
                            "###Contact\n" + model.contact + "\n"};
    TrelloApiService::addCard(*this, card, TrelloApiService::bugList,
                              [this](const std::string& error) { onSent(error); });
}

void BugReportUIController::onSent(const std::string& error) {
    if (error.empty()) {
        presentAlert("msg_bug_report_success");
        // isSending stays true on this path, so the form remains locked while the message is
        // shown.
        after(*this, alertSeconds, [this] { close(); }, Timeline::Real);
        return;
    }
    logWarning("BugReportUIController WARNING - the report was not sent: " + error);
    model.isSending = false;
    presentAlert("msg_bug_report_failed");
}
