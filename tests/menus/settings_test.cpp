/*
 * Plays the settings screen as a player would, tapping named controls and then reading what became
 * of the stored settings, the display, the drawing quality, the sound and the interface. The tests
 * share one fixture, which opens the screen on a wanted tab and hands out the settings held by
 * PrefsService. A test that needs a certain starting point stores it before the tab is opened,
 * since the screen takes its state from there. Others go on to the saves on disk and to the scene
 * beneath, which a change of language loads anew.
 */
#include <unistd.h>

#include "engine/data/json.h"
#include "engine/files/file_queue.h"
#include "foundation/constants.h"
#include "foundation/records/game_settings.h"
#include "foundation/scenes/scene_loading_service.h"
#include "menus/settings/settings_ui_controller.h"
#include "tests/menus/menu_fixture.h"

struct SettingsScreenTest : MenuTest {
    // The screen is created once and then kept, so calling this again only moves it to another
    // tab. The tab is written straight into the model, and the frames that follow give the screen
    // time to build the rows before anything is tapped.
    void openTab(SettingsTab tab) {
        if (!find<MenuSettings>()) menuGame.scene().create("settings").add<MenuSettings>();
        the<MenuSettings>().model.tab = tab;
        menuGame.runFrames(60);
    }
    // This hands back a reference, so it shows later changes too. Tests that need the former state
    // copy it first.
    const GameSettings& settings() { return PrefsService::gameSettings(); }
};

TEST_F(SettingsScreenTest, EveryControlCountsAtOnceAndSurvivesARestart) {
    open("MenuScene");
    GameSettings other = settings();
    // Both values must lie away from the middle, or the tap would leave them as they were and the
    // check for a difference would fail.
    other.gameplay.mapScrollSensitivity = other.gameplay.zoomSensitivity = 1;  // a tap brings sliders to the middle
    PrefsService::setGameSettings(other);
    auto& quality = menuGame.drawing.quality;
    auto& sound = menuGame.sound;
    // The reference is taken after the settings have been stored, and the effects below read
    // through it at each call, so they see what a tap has just changed.
    const GameSettings::Gameplay& play = settings().gameplay;
    struct Case {
        SettingsTab tab;
        const char* control;
        // Returning a double lets switches and sliders share one comparison: a switch counts as 0
        // or 1.
        std::function<double()> effect;
    };
    using enum SettingsTab;
    // Gameplay rows are read from the settings record, but Graphics and Audio rows from the
    // display, the drawing and the sound, which shows that a tap reaches the engine at once. Mute
    // is tapped before the three volumes, so a channel's own volume must still move whichever way
    // mute stands.
    const std::vector<Case> cases{
        {Gameplay, "setting_target_hotkeys", [&] { return play.enableTargetReticleLabels; }},
        {Gameplay, "setting_dmg_numbers", [&] { return play.enableDmgNumbers; }},
        {Gameplay, "setting_unit_select_hint", [&] { return play.enableUnitSelectHint; }},
        {Gameplay, "setting_skip_ability_cinematics", [&] { return play.skipAbilityCinematics; }},
        {Gameplay, "setting_fps_counter", [&] { return play.enableFpsCounter; }},
        {Gameplay, "setting_map_scroll_sensitivity", [&] { return play.mapScrollSensitivity; }},
        {Gameplay, "setting_zoom_sensitivity", [&] { return play.zoomSensitivity; }},
        {Graphics, "setting_fullscreen", [&] { return menuGame.display.fullScreen; }},
        {Graphics, "setting_resolution_scale", [&] { return quality.scale; }},
        {Graphics, "setting_brightness", [&] { return quality.brightness; }},
        {Graphics, "setting_post_processing", [&] { return quality.sharpening; }},
        {Graphics, "setting_bloom", [&] { return quality.bloom; }},
        {Graphics, "setting_ambient_occlusion", [&] { return quality.occlusion; }},
        {Audio, "setting_mute", [&] { return sound.volume; }},
        {Audio, "setting_music_volume", [&] { return sound.channel(SoundChannel::Music).volume; }},
        {Audio, "setting_effects_volume", [&] { return sound.channel(SoundChannel::Effects).volume; }},
        {Audio, "setting_voice_volume", [&] { return sound.channel(SoundChannel::Voices).volume; }}};
    for (const Case& c : cases) {
        openTab(c.tab);
        // Read only once the tab is open, so that nothing done by opening it is taken for the work
        // of the tap.
        const double before = c.effect();
        EXPECT_TRUE(tap(c.control)) << c.control;
        EXPECT_NE(c.effect(), before) << c.control;
    }
    // The text is made before the restart because settings() would afterwards show the newly
    // loaded record. Comparing JSON covers each written field, also those without a case above.
    const std::string saved = toJson(settings());
    restart();
    EXPECT_EQ(toJson(settings()), saved);
}

// The three odd values stand for settings that the drop-downs and sliders can't show exactly.
TEST_F(SettingsScreenTest, OpeningItChangesNothingThatIsNoStepOfItsControls) {
    GameSettings odd = settings();
    odd.graphics.resolutionScale = 0.61f;
    odd.graphics.maxFramerate = 45;
    odd.graphics.resolution = {1500, 900, 60};
    PrefsService::setGameSettings(odd);
    openTab(SettingsTab::Graphics);
    // Tapping an unrelated switch makes the screen pass on a change. If it wrote back the nearest
    // steps of its other controls along with it, 0.61, 45 or the width of 1500 would be lost here.
    tap("setting_bloom");
    EXPECT_EQ(settings().graphics.resolutionScale, odd.graphics.resolutionScale);
    EXPECT_EQ(settings().graphics.maxFramerate, 45);
    EXPECT_EQ(settings().graphics.resolution.width, 1500);
}

TEST_F(SettingsScreenTest, DropDownsOfferWhatTheScreenCanShow) {
    // Four modes make three sizes and two rates, and 1920x1080 exists only at 60. This is what
    // forces another size when 144 is chosen below.
    menuGame.display.modes = {{2560, 1440, 144}, {1920, 1200, 144}, {2560, 1440, 60}, {1920, 1080, 60}};
    GameSettings windowed = settings();
    windowed.graphics.enableFullscreen = false;
    windowed.graphics.resolution = {1920, 1080, 60};
    PrefsService::setGameSettings(windowed);
    openTab(SettingsTab::Graphics);
    // A drop-down takes two taps, one to open it and one on the option, which is counted from 0 in
    // the order shown.
    auto choose = [&](const char* control, int option) {
        EXPECT_TRUE(tap(control)) << control;
        EXPECT_TRUE(tap("choose", option)) << control;
    };
    // Option 1 is 144. The current 1920x1080 has no such mode, so the size moves to 1920x1200,
    // which is 120 lines away, and not to the much larger 2560x1440.
    choose("setting_refresh_rate", 1);
    EXPECT_EQ(menuGame.display.chosen, (Display::Mode{1920, 1200, 144})) << "the nearest size";
    // Sizes are listed from the largest, so 0 is 2560x1440, and the rate of 144 chosen before is
    // kept although that size also exists at 60.
    choose("setting_resolution", 0);
    EXPECT_EQ(menuGame.display.chosen, (Display::Mode{2560, 1440, 144}));
    choose("setting_graphics_quality", 0);
    EXPECT_EQ(menuGame.drawing.quality.level, 0);
    choose("setting_max_framerate", 0);
    EXPECT_EQ(menuGame.display.mostPictures, 30);
    tap("setting_fullscreen");
    choose("setting_resolution", 1);
    EXPECT_TRUE(menuGame.display.fullScreen);
    EXPECT_EQ(menuGame.display.chosen, (Display::Mode{1920, 1200, 144})) << "also of the whole screen";
    // Only a 60 Hz mode is left, yet the open screen must still offer the rates it was built with.
    // Option 1 can mean 144 only in that older list.
    menuGame.display.modes = {{1280, 720, 60}};
    choose("setting_refresh_rate", 0);
    choose("setting_refresh_rate", 1);
    EXPECT_EQ(settings().graphics.resolution.refreshRate, 144) << "as it is shown, though the window has moved";
}

TEST_F(SettingsScreenTest, TheInterfaceGrowsWhenThePlayerLetsGo) {
    openTab(SettingsTab::Graphics);
    auto& model = the<MenuSettings>().model;
    // Setting the model directly stands for a slider that is still being dragged. The zoom must
    // stay at 1 for now, or the slider would move away under the player's finger.
    model.uiScale = 1.25f;
    menuGame.runFrames(2);
    EXPECT_EQ(menuGame.interface->zoom, 1);
    tap("setting_ui_scale");
    menuGame.interface->tap("setting_ui_scale");
    // Compared with the model and not with 1.25, because the tap itself may move the slider.
    EXPECT_EQ(menuGame.interface->zoom, model.uiScale);
}

TEST_F(SettingsScreenTest, TheInterfaceGrowsClearlyOnAPhoneToo) {
    menuGame.interface->setTouch(true);
    menuGame.cameras.size = {2400, 1080};
    for (const char* scene : {"MenuScene", "LevelSelectScene", "OutlawsMenuScene", "HangarScene"}) {
        // The round before leaves the zoom at 1.25, so it has to go back to 1 before the plain
        // size is measured.
        menuGame.interface->zoom = 1;
        open(scene);
        const float plain = menuGame.interface->pixelsPerUnit();
        menuGame.interface->zoom = 1.25f;
        // The full growth would be 1.25, and 1.15 leaves some room for scenes that limit it: from
        // 2 pixels per unit at least 2.3 are wanted.
        EXPECT_GE(menuGame.interface->pixelsPerUnit(), 1.15f * plain) << scene;
    }
}

TEST_F(SettingsScreenTest, APhoneHasNoRowsForWindowsAndKeys) {
    Constants::isForceDebugMobile = true;
    // tap() tells whether there was such a control, so it serves as the test for a row. Each tab
    // also has one row that must be there, which shows that a missing row isn't just a tab that
    // failed to open.
    for (auto [tab, control, isThere] : {std::tuple{SettingsTab::Graphics, "setting_fullscreen", false},
                                         {SettingsTab::Graphics, "setting_resolution", false},
                                         {SettingsTab::Graphics, "setting_refresh_rate", false},
                                         {SettingsTab::Graphics, "setting_bloom", true},
                                         {SettingsTab::Gameplay, "setting_target_hotkeys", false},
                                         {SettingsTab::Gameplay, "setting_dmg_numbers", true}}) {
        openTab(tab);
        EXPECT_EQ(tap(control), isThere) << control;
    }
}

TEST_F(SettingsScreenTest, AnotherLanguageBeginsTheSceneAnewAndThePlayerGoesOnThere) {
    open("MenuScene");
    openTab(SettingsTab::Language);
    // The number tells one loading of a scene from the next, even when the scene has the same
    // name.
    const Number before = menuGame.scene().number();
    tap("setting_language");
    tap("choose", 0);
    EXPECT_EQ(menuGame.scene().number(), before) << "it was that one already";
    tap("setting_language");
    tap("choose", 1);
    EXPECT_NE(menuGame.scene().number(), before);
    EXPECT_EQ(menuGame.interface->texts.of("btn_back"), "返回");
    // openTab() isn't called again after the change, so the settings must have come back by
    // themselves on the tab the player was using.
    EXPECT_EQ(the<MenuSettings>().model.tab, SettingsTab::Language);
    EXPECT_TRUE(tap("back"));
    EXPECT_EQ(find<MenuSettings>(), nullptr);
}

TEST_F(SettingsScreenTest, DeletedSavesAreGoneWithTheirBackupsAndTheSettingsStay) {
    namespace fs = std::filesystem;
    // The process number keeps test runs at the same time out of each other's folder.
    const fs::path folder = fs::temp_directory_path() / ("orvik_settings_" + std::to_string(getpid()));
    fs::create_directories(folder);
    useFolder(folder);
    for (double money : {1000, 2000}) {
        PrefsService::updateCurrency(ResourceType::Money, money);
        // Finishing the queue after each sum makes two separate saves, so that there is an older
        // one to be kept as a backup.
        IOService::files().finish();
    }
    // The sums are added up: 1000 and 2000 on top of the first amount, so taking 3000 away gives
    // what a new player owns.
    const double fresh = PrefsService::playerCurrencies()[ResourceType::Money] - 3000;
    openTab(SettingsTab::Audio);
    tap("setting_mute");
    openTab(SettingsTab::SaveData);

    auto money = [&] {
        // Without this the figure could come from memory and say nothing about the files. A backup
        // left behind would bring the 3000 back here.
        forget();
        return PrefsService::playerCurrencies()[ResourceType::Money];
    };
    tap("onDeleteDataBtnPressed");
    // Answer 0 declines and must leave the money alone; answer 1 further down deletes.
    tap("answer", 0);
    EXPECT_EQ(money(), fresh + 3000);
    tap("onDeleteDataBtnPressed");
    tap("answer", 1);
    for (auto& file : fs::directory_iterator(folder / "PlayerData"))
        EXPECT_TRUE(file.path().filename().string().starts_with("settings")) << file.path();
    EXPECT_EQ(money(), fresh);
    EXPECT_TRUE(PrefsService::gameSettings().audio.mute);
    EXPECT_TRUE(tap("answer")) << "the player is told";
    // The folder is given up before it is removed, so that later writes don't go there.
    useFolder({});
    fs::remove_all(folder);
}
