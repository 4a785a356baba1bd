#pragma once

#include "engine/data/fields.h"
#include "foundation/records/display_language.h"

struct SerializableResolution {
    int width = 0, height = 0, refreshRate = 0;
    void fields(Fields& f) {
        f("width", width);
        f("height", height);
        f("refreshRate", refreshRate);
    }
};

/// What the player has set. The game's own defaults are data, Defaults/defaultGameSettings.
struct GameSettings {
    struct Graphics {
        int graphicsQualityLevel = 0;
        /// A window without borders that covers the screen.
        bool enableFullscreen = false;
        SerializableResolution resolution;
        float resolutionScale = 0;
        /// Above 0 it counts instead of the platform's.
        float uiScale = 0;
        float brightness = 0;  // from 0 to 1
        bool enablePostProcessing = false;
        bool enableBloom = false;
        bool enableAmbientOcclusion = false;
        int maxFramerate = 0;

        bool isResolutionValid() const {
            return resolution.width > 0 && resolution.height > 0 && resolution.refreshRate > 0;
        }
        void fields(Fields& f);
    };
    struct Audio {
        bool mute = false;
        float musicVolume = 0, effectsVolume = 0, voiceVolume = 0;
        void fields(Fields& f);
    };
    struct Language {
        DisplayLanguage displayLanguage = DisplayLanguage::English;
        void fields(Fields& f) { f("displayLanguage", displayLanguage); }
    };
    struct Gameplay {
        bool enableTargetReticleLabels = false;
        bool enableFpsCounter = false;
        float mapScrollSensitivity = 0, zoomSensitivity = 0;
        bool skipAbilityCinematics = false;
        bool enableDmgNumbers = false;
        bool enableUnitSelectHint = false;
        void fields(Fields& f);
    };

    Graphics graphics;
    Audio audio;
    Language language;
    Gameplay gameplay;

    /// Brings every value back to where its control could have put it, so that no file makes the game unusable.
    void limit();
    void fields(Fields& f) {
        f("graphics", graphics);
        f("audio", audio);
        f("language", language);
        f("gameplay", gameplay);
    }
};
