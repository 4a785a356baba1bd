/*
 * Turns the names of resources and the text of one resource into lists of strings.
 */
#include "outlaws/content_lists.h"

#include <sstream>

#include "engine/files/resources.h"
#include "foundation/helpers/string_extensions.h"

std::vector<std::string> ContentLists::paths(const std::string& folder) {
    std::vector<std::string> names = resources::names(folder, ".json");
    for (std::string& name : names) name = folder + "/" + name;
    return names;
}

std::vector<std::string> ContentLists::entries(const std::string& name) {
    std::istringstream text(
        StringExtensions::remove(resources::require("Defaults/Outlaws/" + name + ".txt"), {"\n", "\r"}));
    std::vector<std::string> found;
    // "a,,b" gives an empty entry in the middle, while a comma at the very end adds none.
    for (std::string entry; std::getline(text, entry, ',');) found.push_back(entry);
    return found;
}
