#pragma once

#include <string>

#include "engine/data/value_type.h"

/// The ships that the player can fly. Their codes are the names of their templates.
NAMED_ENUM(ShipPrefab, Orca, Proteus, Talon, Tiamat, Ironclad);
inline const char* enumCodes(ShipPrefab) {
    return "player_orca, player_proteus, player_talon, player_tiamat, player_ironclad";
}

/// The fixed values that the whole game shares.
class Constants {
public:
    /// The game as its developers run it: it logs, keeps saves that people can read, and has buttons that players never
    /// see. The program sets it at its start; tests and tools are for developers, too.
    static inline bool isEditorOrDebug = true;

#ifdef __ANDROID__
    static constexpr bool isAndroid = true;
#else
    static constexpr bool isAndroid = false;
#endif
    /// For developers: the game behaves as on a phone.
    static inline bool isForceDebugMobile = false;
    /// Whether the game is played by touch, and its texts and tutorials speak of that.
    static bool isMobilePlatform() { return isAndroid || isForceDebugMobile; }
    /// Whether the game is played with mouse and keyboard.
    static bool isPC() { return !isMobilePlatform(); }

    /// The same kind of ship or weapon has a template for each side, whose name begins with the side.
    static constexpr const char* PREFIX_ENEMY = "enemy_";
    static constexpr const char* PREFIX_PLAYER = "player_";
    static constexpr const char* PREFIX_FRIENDLY = "friendly_";
    /// The kind alone: "player_missile_fast" is a "missile_fast".
    static std::string withoutPrefix(const std::string& prefabName);

    struct Tag {
        static constexpr const char* Enemy = "Enemy";
        static constexpr const char* Player = "Player";
        static constexpr const char* Boundary = "Boundary";
        static constexpr const char* UI = "UI";
        static constexpr const char* Environment = "Environment";
        static constexpr const char* Obstacle = "Obstacle";
        static constexpr const char* Pickup = "Pickup";
        static constexpr const char* Untagged = "Untagged";
    };

    struct Layer {
        static constexpr const char* Default = "Default";
        static constexpr const char* EnemyShip = "EnemyShip";
        static constexpr const char* FriendlyShip = "FriendlyShip";
        static constexpr const char* Background = "Background";
        static constexpr const char* Camera = "Camera";
        static constexpr const char* Obstacle = "Obstacle";
        static constexpr const char* UI = "UI";
        static constexpr const char* WorldUI = "WorldUI";
    };

    struct Scene {
        static constexpr int MenuScene = 0;
        static constexpr int BattleScene = 1;
        static constexpr int TutorialScene = 2;
        static constexpr int HangarScene = 3;
        static constexpr int LevelSelectScene = 4;
        static constexpr int OutlawsMenuScene = 5;
        static constexpr int OutlawsMapScene = 6;
        /// The name of a scene; "Unknown" when there is no such scene.
        static std::string toString(int scene);
    };

    struct Color {
        struct Hex {
            static constexpr const char* OrangePrimary = "#FEB800";
            static constexpr const char* StatBuff = "#40F800";
            static constexpr const char* StatDebuff = "#D2162C";
            static constexpr const char* AP = "#11CCEE";
            static constexpr const char* HostileRed = "#EF5656";
            static constexpr const char* FriendlyBlue = "#0094FF";
            static constexpr const char* AllyGreen = "#62D9A0";
            static constexpr const char* Neutral = "#FFFFFF";
            static constexpr const char* UnknownPurple = "#4B2B57";
            static constexpr const char* RarityCommon = "#FFFFFF";
            static constexpr const char* RarityUncommon = "#3AE465";
            static constexpr const char* RarityRare = "#3FE9FF";
            static constexpr const char* RarityElite = "#CC4CFF";
        };
    };
};
