#pragma once

#include "engine/interface/ui_controller.h"

struct BugReportModel {
    std::string summary, expectedResults, reproduceSteps, contact;
    /// The report is on its way; nothing can be changed until it is known how that went.
    bool isSending = false;
    /// A short message over the form; empty when there is none.
    std::string alert;
    void fields(Fields& f);
};

/// The form in which a player tells the makers of the game what went wrong. What he wrote is only gone when it has
/// arrived.
class BugReportUIController : public UIController<BugReportModel> {
public:
    BugReportUIController();
    /// Whether a report would reach anybody.
    static bool isOn();

private:
    void onSendButtonPressed();
    void onSent(const std::string& error);
    void presentAlert(const std::string& text);
    void close();

    Routine alertTask;
};
