/*
 * Gives tests a new player whose files lie in memory, and acts out a restart by emptying the
 * stores so that the next access reads the files again.
 */
#pragma once

#include "engine/files/file_queue.h"
#include "foundation/constants.h"
#include "foundation/records/reward.h"
#include "foundation/saves/io_service.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/saves/saved_store.h"
#include "tests/engine/recorder.h"

/// A new player, whose files lie in memory, in the game as players have it.
struct SavesTest : EngineTest {
    explicit SavesTest(const std::vector<std::string>& templateFolders = {}) : EngineTest(templateFolders) {
        useFolder({});
        Constants::isEditorOrDebug = false;
    }
    // The next test must not go on in a folder that this one has chosen.
    ~SavesTest() override { useFolder({}); }
    void useFolder(const std::filesystem::path& folder) { IOService::setPersistentDataFolder(folder); }
    void forget() {
        for (SavedStoreBase* store : SavedStoreBase::all()) store->forget();
    }
    // Forgetting comes first; otherwise init() would meet the values still in memory and the files
    // would not be put to the test.
    void restart() {
        forget();
        PrefsService::init();
    }
    static double money() { return PrefsService::playerCurrencies()[ResourceType::Money]; }
    std::optional<std::string> file(const std::string& name) { return IOService::files().read("PlayerData/" + name); }
};
