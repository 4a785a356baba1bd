#pragma once

#include <optional>
#include <string>

namespace ui {
class Interface;
}

/// The words of the interface. Besides the keys of the game's texts, what items are called stands under their names in
/// the data: "player_turret_rail", "player_turret_rail_description". So a screen shows an item by its id, in any
/// language.
class InterfaceTexts {
public:
    /// Gives an interface its words, once for each. The SettingsListener calls it again when the language or the ship's
    /// name changes.
    static void provide(ui::Interface& interface);
    static std::optional<std::string> find(const std::string& key);
};
