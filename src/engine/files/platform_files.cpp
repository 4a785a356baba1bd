#include "engine/files/platform_files.h"

#include <SDL_error.h>
#include <SDL_filesystem.h>
#include <SDL_stdinc.h>
#include <fcntl.h>

#include <cerrno>
#include <stdexcept>
#include <system_error>

namespace fs = std::filesystem;

fs::path userFolder(const std::string& program) {
    char* found = SDL_GetPrefPath("", program.c_str());
    if (!found) throw std::runtime_error(std::string("there is no folder for the user's files: ") + SDL_GetError());
    fs::path folder(reinterpret_cast<const char8_t*>(found));
    SDL_free(found);
    return folder;
}

#ifdef _WIN32
    #include <io.h>
static int openFile(const fs::path& path) { return _wopen(path.c_str(), _O_RDWR); }
static int flushFile(int file) { return _commit(file); }
static void closeFile(int file) { _close(file); }
#else
    #include <unistd.h>
static int openFile(const fs::path& path) { return open(path.c_str(), O_RDONLY); }
static int flushFile(int file) { return fsync(file); }
static void closeFile(int file) { close(file); }
#endif

void flushToDisk(const fs::path& path) {
#ifdef _WIN32
    if (fs::is_directory(path)) return;  // sees to its folders itself
#endif
    int file = openFile(path);
    int error = file < 0 || flushFile(file) != 0 ? errno : 0;
    if (file >= 0) closeFile(file);
    if (error) throw fs::filesystem_error("cannot flush", path, std::error_code(error, std::generic_category()));
}
