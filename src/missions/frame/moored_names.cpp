/*
 * Deals names like a shuffled deck: an empty pile is refilled from the list and shuffled, then
 * each call takes one off the back.
 */
#include "missions/frame/moored_names.h"

#include <sstream>

#include "engine/math/random.h"
#include "foundation/defaults_service.h"

std::string MooredNames::next() {
    if (left.empty()) {
        std::istringstream names(DefaultsService::getDefaultString(list));
        for (std::string name; std::getline(names, name, ',');) left.push_back(name);
        Random::shuffle(left);
    }
    std::string name = "MFS " + left.back();
    left.pop_back();
    return name;
}
