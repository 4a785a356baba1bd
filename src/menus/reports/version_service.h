#pragma once

#include "engine/interface/ui_controller.h"

struct VersionModel {
    std::string version;
    /// The game is asking for the newest one.
    bool isChecking = false;
    void fields(Fields& f) {
        f("version", version);
        f("isChecking", isChecking);
    }
};

/// The version of the game, in a corner of every screen. The main menu lets it ask whether there is a newer one, until
/// it has had an answer. The player never waits for that, and is told only there.
class VersionService : public UIController<VersionModel> {
public:
    VersionService();
    void check(Scene& menu);
    void onStart() override;

private:
    bool didCheck = false;
};
