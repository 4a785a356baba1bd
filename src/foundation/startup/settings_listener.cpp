/*
 * Carries the player's settings over into the engine, once when the component is made and again at
 * each update of the settings. Each applyTo translates one group, for the display, the drawing or
 * the sound; apply calls them in turn and then sees to the interface, if there is one. The texts
 * are provided anew when the language differs or the playable ships change.
 */
#include "foundation/startup/settings_listener.h"

#include "engine/engine.h"
#include "engine/interface/interface.h"
#include "foundation/constants.h"
#include "foundation/interface_texts.h"
#include "foundation/records/game_settings.h"
#include "foundation/saves/prefs_service.h"

static const RegisterComponent<SettingsListener> registered;

/// The brightness of the picture with the slider at its left end.
static constexpr float minBrightness = 0.75f;

void SettingsListener::onCreate() {
    if (engine().interface) engine().interface->setTouch(Constants::isMobilePlatform());
    apply();
    // Needed besides apply, which provides the texts only when the language differs.
    refreshTexts();
    PrefsService::onGameSettingsUpdated.subscribe(*this, &SettingsListener::apply);
    PrefsService::onPlayableShipsUpdated.subscribe(*this, &SettingsListener::refreshTexts);
}

/// Between a window in which the menu can still be read and the whole screen.
static Display::Mode limited(const SerializableResolution& size, const Display& display) {
    constexpr int leastWidth = 640, leastHeight = 360;
    Display::Mode screen = display.modes.empty() ? Display::Mode{1920, 1080} : display.modes.front();
    // On a screen of 1920 by 1080, a saved 3000 by 200 becomes 1920 by 360. The inner std::max
    // keeps the upper bound from falling below the lower one, which std::clamp does not allow: a
    // screen 600 wide gives the range 640 to 640.
    return {std::clamp(size.width, leastWidth, std::max(leastWidth, screen.width)),
            std::clamp(size.height, leastHeight, std::max(leastHeight, screen.height)), size.refreshRate};
}

/// The resolution is that of the window, or of the whole screen. Until the player chooses one, both stay as they are.
static void applyTo(Display& display, const GameSettings::Graphics& graphics) {
    display.fullScreen = graphics.enableFullscreen;
    // Reset first, so an earlier choice does not outlast settings that hold no valid resolution.
    display.chosen.reset();
    if (graphics.isResolutionValid()) display.chosen = limited(graphics.resolution, display);
    display.mostPictures = graphics.maxFramerate;
}

static void applyTo(DrawingQuality& quality, const GameSettings::Graphics& graphics) {
    quality.level = std::clamp(graphics.graphicsQualityLevel, 0, DrawingQuality::levels - 1);
    quality.scale = graphics.resolutionScale;
    // A setting of 0.5 gives 1.25, and 1 or more gives 1.75. A setting of 0 or less counts as 1.
    quality.brightness = minBrightness + (graphics.brightness > 0 ? std::min(graphics.brightness, 1.f) : 1);
    quality.bloom = graphics.enableBloom;
    quality.sharpening = graphics.enablePostProcessing;
    quality.occlusion = graphics.enableAmbientOcclusion;
}

static void applyTo(Sound& sound, const GameSettings::Audio& audio) {
    // Muting touches only the overall volume; the channels below still get their own.
    sound.volume = audio.mute ? 0 : 1;
    sound.channel(SoundChannel::Music).volume = audio.musicVolume;
    sound.channel(SoundChannel::Voices).volume = audio.voiceVolume;
    for (SoundChannel channel : {SoundChannel::Effects, SoundChannel::Interface, SoundChannel::Ambience})
        sound.channel(channel).volume = audio.effectsVolume;
}

void SettingsListener::apply() {
    const GameSettings& settings = PrefsService::gameSettings();
    applyTo(engine().display, settings.graphics);
    applyTo(engine().drawing.quality, settings.graphics);
    applyTo(engine().sound, settings.audio);
    ui::Interface* interface = engine().interface.get();
    if (!interface) return;
    // A scale of 0 or less counts as 1, so the interface cannot vanish.
    interface->zoom = settings.graphics.uiScale > 0 ? settings.graphics.uiScale : 1;
    if (interface->texts.language != DisplayLanguageExtensions::getLanguageCode(currentLanguage)) refreshTexts();
}

void SettingsListener::refreshTexts() {
    if (engine().interface) InterfaceTexts::provide(*engine().interface);
}
