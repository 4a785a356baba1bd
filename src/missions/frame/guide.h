#pragma once

#include "engine/interface/screen.h"

struct GuideModel {
    std::string lit;
    void fields(Fields& f) { f("lit", lit); }
};

/// Leads the player's hand to a control, by the name of its widget, for as long as it lives: all else is dark.
///
///     Guide guide("ShootMode");
///     co_await until(…);
class Guide : public Scope {
public:
    explicit Guide(const std::string& widget);
    ~Guide() override;

    /// The widget that the player is led to now; empty when there is none. For those who play by what they are shown.
    static std::string lit();

private:
    ui::ScreenOf<GuideModel> screen{"Guide"};
};
