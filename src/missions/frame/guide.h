#pragma once

#include <functional>

#include "engine/interface/screen.h"
#include "engine/time/routine.h"

struct GuideModel {
    std::string lit;
    void fields(Fields& f) { f("lit", lit); }
};

/// Leads the player's hand to a control, by the name of its widget, for as long as it lives: all else is dark.
///
///     co_await Guide::lead("ShootMode", [] { return !command().isInMovementMode(); });
class Guide : public Scope {
public:
    explicit Guide(const std::string& widget);
    ~Guide() override;

    /// Leads the player until he has done what the control is for. Who has done that already is not led.
    static Routine lead(std::string widget, std::function<bool()> isDone);

    /// The widget that the player is led to now; empty when there is none. For those who play by what they are shown.
    static std::string lit();

private:
    ui::ScreenOf<GuideModel> screen{"Guide"};
};
