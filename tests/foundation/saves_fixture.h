#pragma once

#include "engine/files/file_queue.h"
#include "foundation/saves/io_service.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/saves/saved_store.h"
#include "tests/engine/recorder.h"

/// A new player, whose files lie in memory.
struct SavesTest : EngineTest {
    explicit SavesTest(const std::vector<std::string>& templateFolders = {}) : EngineTest(templateFolders) {
        useFolder({});
        PrefsData::setFormat(JsonStyle::Compact);
    }
    ~SavesTest() override {
        useFolder({});
        PrefsData::setFormat(usualFormat);
        PrefsService::setOutlawsContext({});
    }
    void useFolder(const std::filesystem::path& folder) {
        IOService::setPersistentDataFolder(folder);
        forget();
    }
    void forget() {
        for (SavedStoreBase* store : SavedStoreBase::all()) store->forget();
    }
    void restart() {
        forget();
        PrefsService::init();
    }
    const JsonStyle usualFormat = PrefsData::format();
    std::optional<std::string> file(const std::string& name) { return IOService::files().read("PlayerData/" + name); }
};
