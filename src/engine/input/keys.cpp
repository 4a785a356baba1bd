/*
 * Looks up the key bound to an action in a table parsed once, on the first call, and tells whether
 * a text names a key.
 */
#include "engine/input/keys.h"

#include <map>
#include <set>

#include "engine/data/json_values.h"
#include "engine/files/resources.h"

const std::string& keyFor(const std::string& deed) {
    static const std::map<std::string, std::string> keys = parseJson(resources::require("Interface/keys.json"));
    auto found = keys.find(deed);
    // For an unnamed deed the reference is to the argument itself, so it must not outlive that
    // string.
    return found == keys.end() ? deed : found->second;
}

/// One sign, "f1" to "f12", or one of these.
bool isKey(const std::string& name) {
    static const std::set<std::string> words{
        "escape",        "enter",        "tab",  "space",   "backspace", "delete", "insert", "home",
        "end",           "up",           "down", "left",    "right",     "pageup", "shift",  "left button",
        "middle button", "right button", "alt",  "control", "pagedown"};
    return name.size() == 1 || words.contains(name) || (name.size() <= 3 && name[0] == 'f');
}
