#pragma once

#include <string>

/// How a gun or a missile looks and sounds follows from its name: "enemy_turret_rail_2" is a "rail" in a better version.
struct WeaponLook {
    explicit WeaponLook(const std::string& prefabName);

    /// "turret_rail_2", "missile_fast": model and sounds have this name.
    std::string kind;
    /// "rail", "fast": so effects end.
    std::string ending;
    /// The better version is drawn larger.
    float scale = 1;
};
