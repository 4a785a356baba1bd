/*
 * Keeps the keys of one JSON file in memory for look-up by name; each readFrom replaces the whole
 * set, and a file that is missing or unreadable leaves it empty.
 */
#include "foundation/service_keys.h"

#include <fstream>
#include <iterator>

#include "engine/base/log.h"
#include "engine/data/json.h"
#include "engine/files/resources.h"

using Keys = OrderedMap<std::string, std::string>;

static Keys& keys() {
    static Keys keys;
    return keys;
}

void ServiceKeys::readFrom(const std::filesystem::path& file) {
    keys().clear();
    std::ifstream in(file);
    if (!in) return;
    try {
        keys() = fromJson<Keys>({std::istreambuf_iterator(in), {}}, file.filename());
    } catch (const std::exception&) {
        logError("ServiceKeys", file.filename().string() + " cannot be read");  // without what stands in it
    }
}

std::string ServiceKeys::get(const std::string& name) {
    static bool isFirst = true;
    // Only the first call tries the default file, and not when readFrom has brought keys before.
    if (std::exchange(isFirst, false) && keys().empty())
        readFrom(resources::folder().parent_path() / "service_keys.json");
    return keys().contains(name) ? keys().at(name) : "";
}
