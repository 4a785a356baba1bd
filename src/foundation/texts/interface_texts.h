#pragma once

#include <optional>
#include <string>

/// The words of the interface. Besides the keys of the game's texts, what items are called stands under their names in the
/// data: "player_turret_rail", "player_turret_rail_description". So a screen shows an item by its id, in any language.
class InterfaceTexts {
public:
    static std::optional<std::string> find(const std::string& key);
};
