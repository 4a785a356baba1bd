#pragma once

#include <string>

/// The key that does this, as resources/Interface/keys.json has it: "support" is "t". What the file does not name is
/// the key itself.
const std::string& keyFor(const std::string& deed);

/// Whether a key or mouse button is called so: see InputEvent.
bool isKey(const std::string& name);
