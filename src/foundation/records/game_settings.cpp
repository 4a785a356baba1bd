/*
 * Binds the player's settings to their keys and forces loaded values into their ranges. Some
 * settings treat 0 or less as a value of its own, so limit() handles them before it clamps.
 */
#include "foundation/records/game_settings.h"

#include <algorithm>

void GameSettings::Graphics::fields(Fields& f) {
    f("graphicsQualityLevel", graphicsQualityLevel);
    f("enableFullscreen", enableFullscreen);
    f("resolution", resolution);
    f("resolutionScale", resolutionScale);
    f("uiScale", uiScale);
    f("brightness", brightness);
    f("enablePostProcessing", enablePostProcessing);
    f("enableBloom", enableBloom);
    f("enableAmbientOcclusion", enableAmbientOcclusion);
    f("maxFramerate", maxFramerate);
}

void GameSettings::Audio::fields(Fields& f) {
    f("mute", mute);
    f("musicVolume", musicVolume);
    f("effectsVolume", effectsVolume);
    f("voiceVolume", voiceVolume);
}

void GameSettings::Gameplay::fields(Fields& f) {
    f("enableTargetReticleLabels", enableTargetReticleLabels);
    f("enableFpsCounter", enableFpsCounter);
    f("mapScrollSensitivity", mapScrollSensitivity);
    f("zoomSensitivity", zoomSensitivity);
    f("skipAbilityCinematics", skipAbilityCinematics);
    f("enableDmgNumbers", enableDmgNumbers);
    f("enableUnitSelectHint", enableUnitSelectHint);
}

void GameSettings::limit() {
    Graphics& g = graphics;
    // Zero or less means full scale, not the lowest one: 0 becomes 1, while 0.1 becomes 0.2.
    g.resolutionScale = g.resolutionScale > 0 ? std::clamp(g.resolutionScale, 0.2f, 1.f) : 1;
    // Zero or less stays as it is, since it leaves the choice to the platform. A value of 1.5
    // becomes 1.25.
    if (g.uiScale > 0) g.uiScale = std::clamp(g.uiScale, 0.75f, 1.25f);
    // Only a positive limit is clamped, so 144 becomes 120 and 10 becomes 30, but 0 remains 0.
    if (g.maxFramerate > 0) g.maxFramerate = std::clamp(g.maxFramerate, 30, 120);
    for (float* part : {&g.brightness, &audio.musicVolume, &audio.effectsVolume, &audio.voiceVolume})
        *part = std::clamp(*part, 0.f, 1.f);
    // The lower bound is above zero, so a stored 0 becomes 0.05 and neither control goes dead.
    for (float* sensitivity : {&gameplay.mapScrollSensitivity, &gameplay.zoomSensitivity})
        *sensitivity = std::clamp(*sensitivity, 0.05f, 1.f);
}
