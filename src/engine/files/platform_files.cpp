/*
 * Hides the file calls that differ between Windows and POSIX systems behind a few small helpers,
 * so that flushing and locking are written once. A failed call leaves its reason in the system's
 * error variable, which must be read before another call replaces it. A FolderLock is an open
 * file: as long as it stays open the folder is taken, and closing it, also by the end of the
 * process, gives it free.
 */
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
    // SDL gives UTF-8. As char8_t the path is read as such on Windows too, instead of in the local
    // code page.
    fs::path folder(reinterpret_cast<const char8_t*>(found));
    SDL_free(found);
    return folder;
}

#ifdef _WIN32
    #include <io.h>
    #include <share.h>
    #include <sys/stat.h>
static int openFile(const fs::path& path) { return _wopen(path.c_str(), _O_RDWR); }
static int flushFile(int file) { return _commit(file); }
static void closeFile(int file) { _close(file); }
/// The number of the open file. Below 0 when it is locked or cannot be opened.
static int openLocked(const fs::path& path) {
    int file = -1;
    // Here opening is the locking: while this file is open, sharing is denied and a second open
    // fails.
    _wsopen_s(&file, path.c_str(), _O_RDWR | _O_CREAT | _O_NOINHERIT, _SH_DENYRW, _S_IREAD | _S_IWRITE);
    return file;
}
static bool isLockedByAnother() {
    constexpr unsigned long sharingViolation = 32;
    return _doserrno == sharingViolation;
}
#else
    #include <sys/file.h>
    #include <unistd.h>
// Read-only, because a folder cannot be opened for writing, while fsync takes it this way.
static int openFile(const fs::path& path) { return open(path.c_str(), O_RDONLY); }
static int flushFile(int file) { return fsync(file); }
static void closeFile(int file) { close(file); }
/// The number of the open file. Below 0 when it is locked or cannot be opened.
static int openLocked(const fs::path& path) {
    int file = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (file < 0 || flock(file, LOCK_EX | LOCK_NB) == 0) return file;
    // close may change errno, which isLockedByAnother reads after this.
    int error = errno;
    close(file);
    errno = error;
    return -1;
}
static bool isLockedByAnother() { return errno == EWOULDBLOCK; }
#endif

void flushToDisk(const fs::path& path) {
#ifdef _WIN32
    if (fs::is_directory(path)) return;  // sees to its folders itself
#endif
    int file = openFile(path);
    // The error is kept before the file is closed, as closing may overwrite it.
    int error = file < 0 || flushFile(file) != 0 ? errno : 0;
    if (file >= 0) closeFile(file);
    if (error) throw fs::filesystem_error("cannot flush", path, std::error_code(error, std::generic_category()));
}

bool FolderLock::take(const fs::path& folder) {
    file = openLocked(folder / ".lock");
    // Only a lock held by another counts as a refusal. After any other failure the file stays
    // below 0, and the destructor has nothing to close.
    return file >= 0 || !isLockedByAnother();
}

FolderLock::~FolderLock() {
    if (file >= 0) closeFile(file);
}
