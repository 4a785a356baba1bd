/*
 * Edits a copy of the saved game settings and writes the whole copy back after a change. onEnable
 * loads the copy and builds the drop-downs; the model holds places in those lists, and the
 * handlers turn a place back into a value. The rate decides which resolutions are offered, so
 * refreshRate must be set before listResolutions runs. The pause menu uses the shared part alone,
 * while MenuSettings adds the language and the deletion of player data.
 */
#include "menus/settings/settings_ui_controller.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "engine/data/enum_values.h"
#include "engine/files/file_queue.h"
#include "foundation/constants.h"
#include "foundation/saves/io_service.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/scenes/scene_loading_service.h"
#include "menus/main_menu_ui_controller.h"

/// The settings in the pause menu of a battle.
class PauseSettings : public SettingsUIController {
public:
    PauseSettings() : SettingsUIController("PauseSettings") {}
};

static const RegisterComponent<MenuSettings> menuRegistered;
static const RegisterComponent<PauseSettings> pauseRegistered;

// The drop-down's place is an index into this array, both when the list is filled and when a
// choice is read back.
static constexpr std::array framerates{30, 60, 120};

void SettingsModel::fields(Fields& f) {
    f("tab", tab);
    f("settings", settings);
    f("uiScale", uiScale);
    f("refreshRates", refreshRates);
    f("resolutions", resolutions);
    f("maxFramerates", maxFramerates);
    f("displayLanguages", displayLanguages);
    f("refreshRate", refreshRate);
    f("resolution", resolution);
    f("maxFramerate", maxFramerate);
    f("displayLanguage", displayLanguage);
    f("isPC", isPC);
    f("canChooseResolution", canChooseResolution);
}

/// The place of something in a list; the first one when it is not there.
static int placeOf(const auto& wanted, const auto& list) {
    auto found = std::ranges::find(list, wanted);
    return found == std::end(list) ? 0 : int(found - std::begin(list));
}

static std::vector<std::string> written(const auto& list, const auto& toText) {
    std::vector<std::string> texts;
    for (auto& item : list) texts.push_back(toText(item));
    return texts;
}

/// A screen that tells nothing can show what it shows now, and one that does not say how often does it as most do.
static std::vector<Display::Mode> modesOf(const Display& display) {
    // The list is never empty, which the indexing by place and the search for the nearest size
    // rely on.
    std::vector<Display::Mode> modes = display.modes.empty() ? std::vector{display.current} : display.modes;
    for (Display::Mode& mode : modes)
        if (mode.rate == 0) mode.rate = Display::Mode().rate;
    return modes;
}

static std::vector<int> ratesOf(const std::vector<Display::Mode>& modes) {
    // The set sorts the rates and drops duplicates: modes at 144, 60 and 60 give 60, 144.
    std::set<int> rates;
    for (const Display::Mode& mode : modes) rates.insert(mode.rate);
    return {rates.begin(), rates.end()};
}

/// What the player has chosen; until then, what the screen shows.
static Display::Mode modeOf(const GameSettings::Graphics& graphics, const Display& display) {
    const SerializableResolution& chosen = graphics.resolution;
    return graphics.isResolutionValid() ? Display::Mode{chosen.width, chosen.height, chosen.refreshRate}
                                        : display.current;
}

SettingsUIController::SettingsUIController(std::string screenName) : UIController(std::move(screenName)) {
    on("changed", &SettingsUIController::save);
    on("onUiScaleChanged", &SettingsUIController::onUiScaleChanged);
    on("onRefreshRateChanged", &SettingsUIController::onRefreshRateChanged);
    on("onResolutionChanged", &SettingsUIController::onResolutionChanged);
    on("onMaxFramerateChanged", &SettingsUIController::onMaxFramerateChanged);
}

void SettingsUIController::onEnable() {
    model.settings = PrefsService::gameSettings();
    GameSettings::Graphics& graphics = model.settings.graphics;
    // Zero or a negative number becomes 1. That reaches the saved settings with the next save, not
    // by opening the screen.
    for (float* part : {&graphics.resolutionScale, &graphics.uiScale, &graphics.brightness})
        if (*part <= 0) *part = 1;
    model.uiScale = graphics.uiScale;
    model.isPC = Constants::isPC();
    model.canChooseResolution = model.isPC && SceneLoadingService::activeScene() != Constants::Scene::BattleScene;

    availableModes = modesOf(engine().display);
    const std::vector<int> rates = ratesOf(availableModes);
    model.refreshRates = written(rates, [](int rate) { return std::to_string(rate) + "Hz"; });
    // If the rate is not among those offered, the place is 0, which is the lowest rate.
    model.refreshRate = placeOf(modeOf(graphics, engine().display).rate, rates);
    listResolutions();
    model.maxFramerates = written(framerates, [](int rate) { return std::to_string(rate); });
    // A saved 120 gives place 2; a limit that is not in the array shows as 30.
    model.maxFramerate = placeOf(graphics.maxFramerate, framerates);
    model.displayLanguages = written(valuesOf<DisplayLanguage>(), DisplayLanguageExtensions::getLabel);
    model.displayLanguage = placeOf(model.settings.language.displayLanguage, valuesOf<DisplayLanguage>());
    UIController::onEnable();
}

void SettingsUIController::save() { PrefsService::setGameSettings(model.settings); }

void SettingsUIController::onUiScaleChanged() {
    model.settings.graphics.uiScale = model.uiScale;
    save();
}

void SettingsUIController::onMaxFramerateChanged() {
    model.settings.graphics.maxFramerate = framerates[size_t(model.maxFramerate)];
    save();
}

/// Of the resolutions at the chosen rate, the one whose size is nearest counts as chosen.
void SettingsUIController::listResolutions() {
    // The rates are worked out again from the same modes, so the place still points to the entry
    // that the player saw.
    const int rate = ratesOf(availableModes)[size_t(model.refreshRate)];
    // A copy is filtered, so availableModes keeps the other rates for a later change.
    auto& offered = availableScreenResolutions = availableModes;
    std::erase_if(offered, [=](const Display::Mode& mode) { return mode.rate != rate; });
    model.resolutions = written(offered, [](const Display::Mode& mode) {
        return std::to_string(mode.width) + " x " + std::to_string(mode.height);
    });
    const Display::Mode shown = modeOf(model.settings.graphics, engine().display);
    // The rate came from these same modes, so at least one is left. For a choice of 1920 x 1080
    // with 1600 x 900 and 2560 x 1440 on offer, the distances are about 367 and 734, and 1600 x
    // 900 is taken.
    auto nearest = std::ranges::min_element(offered, {}, [&](const Display::Mode& mode) {
        return std::hypot(mode.width - shown.width, mode.height - shown.height);
    });
    // Just the place changes here, so opening the screen does not overwrite the player's
    // resolution with the nearest one.
    model.resolution = int(nearest - offered.begin());
}

void SettingsUIController::onRefreshRateChanged() {
    // The list is rebuilt first, since the old place belongs to the old rate; the nearest size is
    // then stored together with the new rate.
    listResolutions();
    onResolutionChanged();
}

void SettingsUIController::onResolutionChanged() {
    const Display::Mode& mode = availableScreenResolutions[size_t(model.resolution)];
    model.settings.graphics.resolution = {mode.width, mode.height, mode.rate};
    save();
}

MenuSettings::MenuSettings() : SettingsUIController("Settings") {
    on("back", &MenuSettings::close);
    on("onLanguageChanged", &MenuSettings::onLanguageChanged);
    on("onDeleteDataBtnPressed", &MenuSettings::onDeleteDataBtnPressed);
}

void MenuSettings::close() { object().destroy(); }

/// The scene begins anew, so that every text in it is looked up again, and the player goes on where he was.
void MenuSettings::onLanguageChanged() {
    model.settings.language.displayLanguage = valuesOf<DisplayLanguage>()[size_t(model.displayLanguage)];
    // Saved before the reload, because the new settings screen reads its settings from the saved
    // ones.
    save();
    SceneLoadingService& scenes = *SceneLoadingService::instance();
    // Registered before the reload, and without capturing this, since this screen belongs to the
    // scene that is replaced.
    scenes.registerActionOnNextScene([](Scene& scene) {
        scene.first<MainMenuUIController>()->model.currentMenu = MenuMode::Main;
        scene.create("settings").add<MenuSettings>().model.tab = SettingsTab::Language;
    });
    scenes.reloadCurrentScene();
}

void MenuSettings::onDeleteDataBtnPressed() {
    engine().interface->ask(*this,
                            {.title = "title_delete_data",
                             .text = "msg_delete_data_confirmation_1",
                             .answers = {"btn_cancel", "btn_delete_data"},
                             .isGrave = true},
                            [this](int answer) {
                                if (answer == 1) deleteData();
                            });
}

/// The settings themselves stay.
void MenuSettings::deleteData() {
    PrefsService::deleteAllPlayerData();
    // Has to come after the deletion, to write back the settings still held in the model.
    save();
    // The result of finishing the file work picks the message, so a failure reported there is not
    // shown as a success.
    const bool isDone = IOService::files().finish();
    engine().interface->ask(*this, {.title = "title_delete_data",
                                    .text = isDone ? "msg_delete_data_confirmation_2" : "msg_delete_data_failed",
                                    .answers = {"btn_close"}});
}
