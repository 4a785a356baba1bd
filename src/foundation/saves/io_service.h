#pragma once

#include <filesystem>

class FileQueue;

/// The folder in which the game keeps what belongs to its player: progress, settings, pictures, logs.
class IOService {
public:
    /// The program names it at its start. Until then everything stays in memory, so tests and tools touch nobody's
    /// saves. Changing it waits until all is written, and so does the end of the program.
    static void setPersistentDataFolder(const std::filesystem::path& folder);
    /// Empty while there is none.
    static const std::filesystem::path& persistentDataFolder();
    /// Grows whenever the folder is set: what was read before belongs to another player.
    static int folderNumber();
    /// What changes in one frame reaches the disk together: the price, what was bought, and what that unlocks.
    static FileQueue& files();

    /// While the game starts, changes wait in the memory: a start that fails leaves every save as it was.
    static void holdBack();
    static void letGo();
};
