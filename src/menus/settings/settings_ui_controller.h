#pragma once

#include "engine/application/display.h"
#include "engine/interface/ui_controller.h"
#include "foundation/records/game_settings.h"

/// The tabs, of which one is open.
NAMED_ENUM(SettingsTab, Gameplay, Graphics, Audio, Language, SaveData, Credits);

struct SettingsModel {
    SettingsTab tab = SettingsTab::Gameplay;
    /// What the controls show and change.
    GameSettings settings;
    /// The interface follows when the player lets go of the slider, which would otherwise grow under his hand.
    float uiScale = 1;

    // Drop-downs: what they offer, and the place of what is chosen.
    std::vector<std::string> refreshRates, resolutions, maxFramerates, displayLanguages;
    int refreshRate = 0, resolution = 0, maxFramerate = 0, displayLanguage = 0;

    /// Phones have neither windows nor keys.
    bool isPC = true;
    /// A battle leaves the size of the screen alone.
    bool canChooseResolution = true;
    void fields(Fields& f);
};

/// All that the player can set. A change counts at once, and is saved.
class SettingsUIController : public UIController<SettingsModel> {
public:
    void onEnable() override;

protected:
    explicit SettingsUIController(std::string screenName);
    void save();

private:
    void onUiScaleChanged();
    void onRefreshRateChanged();
    void onResolutionChanged();
    void onMaxFramerateChanged();
    void listResolutions();

    /// What the player's screen could show when he opened this. The window may have moved to another one since.
    std::vector<Display::Mode> availableModes;
    /// Those at the chosen rate.
    std::vector<Display::Mode> availableScreenResolutions;
};

/// The settings over the main menu. Only there can the player change the language and delete what is saved.
class MenuSettings : public SettingsUIController {
public:
    MenuSettings();

private:
    void close();
    void onLanguageChanged();
    void onDeleteDataBtnPressed();
    void deleteData();
};
