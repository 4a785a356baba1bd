/*
 * Keeps one queue of file changes for the folder in use and lets it commit at the end of a frame.
 * Asking for the queue is what schedules the commit, so a caller that only reads schedules one
 * too. Without a scheduler, or while changes are held back, no commit is scheduled.
 */
#include "foundation/saves/io_service.h"

#include <memory>

#include "engine/files/file_queue.h"
#include "engine/time/routine.h"
#include "engine/time/scheduler.h"

namespace {
struct State {
    std::filesystem::path folder;
    int folderNumber = 0;
    std::unique_ptr<FileQueue> files = std::make_unique<FileQueue>();
    /// Comes at the end of this frame.
    Routine commit;
    bool isHeldBack = false;
};
}  // namespace

static State& state() {
    static State only;
    return only;
}

void IOService::setPersistentDataFolder(const std::filesystem::path& folder) {
    state().files.reset();  // the old queue ends before a new one opens the same folder
    state().folder = folder;
    ++state().folderNumber;
    state().isHeldBack = false;
    state().files = std::make_unique<FileQueue>(folder);
}

const std::filesystem::path& IOService::persistentDataFolder() { return state().folder; }
int IOService::folderNumber() { return state().folderNumber; }

FileQueue& IOService::files() {
    Scheduler* game = Scheduler::find();
    if (game && !state().isHeldBack && !state().commit.running())
        state().commit = atEndOfFrame(*game, [] { state().files->commit(); });
    return *state().files;
}

void IOService::holdBack() { state().isHeldBack = true; }

void IOService::letGo() {
    state().isHeldBack = false;
    // Changes queued while held back have no commit of their own; asking for the queue once more
    // schedules it.
    files();
}
