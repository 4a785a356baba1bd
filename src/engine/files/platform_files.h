#pragma once

#include <filesystem>
#include <string>

/// What each platform does with files in its own way.

/// Where a program keeps what belongs to its user: progress, pictures, logs.
std::filesystem::path userFolder(const std::string& program);
/// Returns when a file, or the list of files that a folder is, would survive a loss of power.
void flushToDisk(const std::filesystem::path& fileOrFolder);

/// Keeps a folder to one program at a time, until it ends in whatever way.
class FolderLock {
public:
    FolderLock() = default;
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;

    /// False when another program has it. Where folders cannot be locked, everybody gets it.
    bool take(const std::filesystem::path& folder);

private:
    int file = -1;
};
