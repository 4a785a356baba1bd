/*
 * Facts about the machine are gathered from system files and SDL, and a few requests are passed on
 * to the system: a message box, a web page, a permission. The facts are read once and kept, and
 * whatever cannot be found has a substitute, so callers need not check for gaps.
 */
#include "engine/application/device.h"

#include <SDL.h>

#include <cstdio>
#include <fstream>
#include <sstream>

#include "engine/base/letters.h"

/// What stands behind a name in one of the system's own lists, without quotes: "model name : …", PRETTY_NAME="…".
static std::string valueIn(const char* file, const std::string& name) {
    // A file that cannot be opened yields no lines, and so the empty text at the end.
    std::ifstream in(file);
    for (std::string line; std::getline(in, line);) {
        if (!line.starts_with(name)) continue;
        // An empty name fits the first line, which is how a file holding just a value is read. A
        // line with nothing behind the name is passed over, and the search goes on.
        size_t from = line.find_first_not_of("\t :=\"", name.size()), to = line.find_last_not_of("\" ");
        if (from != std::string::npos) return line.substr(from, to + 1 - from);
    }
    return "";
}

static std::string orElse(std::string text, const char* otherwise) { return text.empty() ? otherwise : text; }

const device::Facts& device::facts() {
#ifdef __ANDROID__
    const char* kind = "Handheld";
#else
    const char* kind = "Desktop";
#endif
    // Being static, this is filled at the first call; later calls return the same object without
    // touching the files.
    static const Facts found{.kind = kind,
                             .model = orElse(valueIn("/sys/devices/virtual/dmi/id/product_name", ""), "unknown"),
                             .system = orElse(valueIn("/etc/os-release", "PRETTY_NAME"), SDL_GetPlatform()),
                             .processor = orElse(valueIn("/proc/cpuinfo", "model name"), "unknown"),
                             .megabytes = SDL_GetSystemRAM()};
    return found;
}

/// A message box is as wide as its longest line, and as high as all of them.
static std::string fitted(const std::string& text) {
    constexpr size_t widest = 80, most = 1200;  // letters
    std::string fits;
    std::istringstream lines(firstLetters(text, most));
    for (std::string line; std::getline(lines, line); fits += line + '\n')
        while (line.size() > firstLetters(line, widest).size()) {
            // The search begins at end itself, so a space right after the 80th letter still
            // counts. In 100 plain letters with spaces at 75 and 90, the cut falls at 75 and 24
            // letters remain. A space at 0 is refused, as it would give an empty line; without a
            // usable space the word is cut at 80.
            const size_t end = firstLetters(line, widest).size(), space = line.rfind(' ', end);
            const bool hasWords = space != line.npos && space > 0;
            fits += line.substr(0, hasWords ? space : end) + '\n';
            line.erase(0, hasWords ? space + 1 : end);
        }
    return fits;
}

void device::showMessage(const std::string& title, const std::string& text) {
    // Written first and in full, because the box shows a shortened text and holds the caller until
    // it is closed.
    std::fprintf(stderr, "%s: %s\n", title.c_str(), text.c_str());
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), fitted(text).c_str(), nullptr);
}

bool device::openPage(const std::string& address) {
    // Addresses of another kind return false without reaching the system. The comparison minds
    // capitals.
    bool isPage = address.starts_with("https://") || address.starts_with("http://");
    return isPage && SDL_OpenURL(address.c_str()) == 0;
}

#ifdef __ANDROID__
bool device::requestPermission(const std::string& name) { return SDL_AndroidRequestPermission(name.c_str()); }
#else
bool device::requestPermission(const std::string&) { return true; }
#endif
