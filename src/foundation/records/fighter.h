#pragma once

#include "engine/data/fields.h"
#include "foundation/records/display_language.h"

/// A kind of squadron, and what each of its fighters can do.
struct Fighter {
    static constexpr const char* listName = "fighters";

    struct DisplayStats {
        LocalizedText names;
        /// Ratings from 0 to 1, for the squadron picker.
        float statDurability = 0, statRange = 0, statAntiCapital = 0, statAntiStrike = 0;
        std::string spritePath;
        void fields(Fields& f);
    };

    /// The name of its template without the side.
    std::string prefabName;
    DisplayStats display;
    /// Fighters in a squadron.
    int count = 0;
    float maxHitPoints = 0;
    int maxAmmo = 0;
    int ammoConsumption = 0;  // per shot
    float forwardAcceleration = 0, maxForwardSpeed = 0, rotateSpeed = 0;
    float flyawaySpeedBuff = 0;
    float flyawayDuration = 0;  // seconds
    float evasion = 0;
    // Its gun.
    float accuracy = 0;
    float reloadTime = 0;  // seconds
    float range = 1;
    float projectileDamage = 0;
    float shipMinDamage = 0, shipMaxDamage = 0;
    float critChance = 0, critMultiplier = 1;
    std::vector<std::string> abilityPrefabNames;

    /// The kind that a template of any side stands for; null when there is none.
    static const Fighter* findPlayableFighter(const std::string& prefabName);
    void fields(Fields& f);
};
