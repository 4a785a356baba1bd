#include "foundation/records/game_settings.h"

std::string SerializableResolution::toString() const {
    return std::to_string(width) + " x " + std::to_string(height) + " @ " + std::to_string(refreshRate) + "Hz";
}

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
