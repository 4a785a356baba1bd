/*
 * Shows the build's version and, when a menu calls check, compares it with the newest one from the
 * network. The menu owns both the request and the question that may follow. didCheck is set when a
 * version or an error arrives, so a request that never came back leaves the next call free to ask
 * again.
 */
#include "menus/reports/version_service.h"

#include "engine/application/device.h"
#include "engine/base/log.h"
#include "foundation/build_version.h"
#include "foundation/defaults_service.h"
#include "foundation/network/version_api_service.h"

static const RegisterComponent<VersionService> registered;

VersionService::VersionService() : UIController("Version") { model.version = BuildVersion::withCommit(); }

/// Without a page to get it from there is nothing to press but "Continue".
static void offerUpdate(Owner& owner) {
    const std::string storePage = DefaultsService::getDefaultString("itch_io_url");
    ui::Question question{
        .title = "version_check_title", .text = "version_check_outdated", .answers = {"btn_continue"}, .staysAfter = 1};
    // Pushed second, so its answer is 1; without a page the list has no such answer.
    if (!storePage.empty()) question.answers.push_back("version_check_update");
    Engine::current().interface->ask(owner, question, [storePage](int answer) {
        if (answer == 1) device::openPage(storePage);
    });
}

/// A menu that is gone gets no answer.
void VersionService::onStart() {
    engine().scenes.loaded.subscribe(*this, [this](Scene&) { model.isChecking = false; });
}

void VersionService::check(Scene& menu) {
    if (didCheck || !VersionApiService::isOn() || !engine().interface) return;
    model.isChecking = true;
    VersionApiService::getLatestVersion(menu, [this, &menu](std::optional<Version> newest, const std::string& error) {
        model.isChecking = false;
        // Set on failure too, so a later call does not ask the network again.
        didCheck = true;
        if (error.empty()) {
            // An empty optional compares as less than a value, so an answer without a version
            // leads to no offer.
            if (newest > Version::read(BuildVersion::number)) offerUpdate(menu);
            return;
        }
        logWarning("VersionService getLatestVersion failed! " + error);
        engine().interface->ask(menu, {.title = "version_check_title_network_error",
                                       .text = "version_check_no_connection",
                                       .answers = {"btn_close"}});
    });
}
