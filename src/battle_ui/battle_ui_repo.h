#pragma once

#include "combat/battle_screen.h"
#include "engine/scene/component.h"

/// The screen that the rules of a battle ask. What lies on it stands below this component's object. Scripts and the
/// screens themselves reach each by its type, and it is null in a battle that has no screen:
///
///     if (auto* alerts = AlertUIController::instance()) …
class BattleUIRepo : public Component, public BattleScreen {
public:
    bool hasValidScenario() const override;
    Routine presentTitleOnly(BattleEndResult result, float delay) override;
    ui::Box freePart() const override;

    void onCreate() override { install(); }
};

/// Another part of the screen, for the controls, which are never without the rest of it:
///
///     battleUI<WeaponSelectUIController>().dismissPicker();
template <class Controller> Controller& battleUI() { return *Handle<Controller>(Controller::instance()); }
