#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "foundation/saves/io_service.h"
#include "foundation/saves/prefs_data.h"

/// What all kinds of saved records have in common.
class SavedStoreBase {
public:
    explicit SavedStoreBase(PrefsData::DataFile file) : file(std::move(file)) { all().push_back(this); }
    SavedStoreBase(const SavedStoreBase&) = delete;

    /// The next reader gets what the file says.
    virtual void forget() = 0;
    /// Makes the player's file out of the readable one, if there is any.
    virtual void takeOverReadable() = 0;
    void remove() {
        forget();
        PrefsData::remove(file);
    }

    static std::vector<SavedStoreBase*>& all() {
        static std::vector<SavedStoreBase*> stores;
        return stores;
    }

    const PrefsData::DataFile file;

protected:
    ~SavedStoreBase() = default;
};

/// One kind of the player's records: which file it is, how an older save meets the catalogue of today, and who hears of
/// changes. It is read when it is first asked for, and written whenever it differs from its file. `File` is what the
/// file holds of it.
template <class Value, class File = Value> class SavedStore : public SavedStoreBase {
public:
    /// Null stands for a new player.
    using Load = std::function<Value(const File* saved)>;
    using Changed = std::function<void(const Value& before, const Value& now)>;

    SavedStore(PrefsData::DataFile file, Load load, Changed changed = {})
        : SavedStoreBase(std::move(file)), load(std::move(load)), changed(std::move(changed)) {}

    const Value& get() {
        if (!value || folder != IOService::folderNumber()) {
            auto saved = PrefsData::read<File>(file);
            overwrite(load(saved ? &*saved : nullptr));
        }
        return *value;
    }

    template <class Edit> void change(const Edit& edit) {
        Value before = get();
        edit(*value);
        write();
        if (changed) changed(before, *value);
    }
    void set(const Value& now) {
        change([&](Value& value) { value = now; });
    }
    /// Nobody is told.
    void overwrite(const Value& now) {
        value = now;
        folder = IOService::folderNumber();
        write();
    }
    void forget() override { value.reset(); }
    void takeOverReadable() override {
        if (auto saved = PrefsData::readReadable<File>(file)) PrefsData::write(file, *saved);
    }

private:
    void write() { PrefsData::write(file, File{*value}); }

    Load load;
    Changed changed;
    std::optional<Value> value;
    /// The number of the one that it was read from.
    int folder = 0;
};
