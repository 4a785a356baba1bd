#pragma once

#include <algorithm>
#include <functional>
#include <optional>
#include <set>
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
    /// Remembers the records as they are now: whoever calls what this returns has them back.
    virtual std::function<void()> keep() = 0;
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

template <class File>
concept HoldsList = requires(File& file) { file.list; };

/// One kind of the player's records: which file it is, how an older save meets the catalogue of today, and who hears of
/// changes. It is read when it is first asked for, and written whenever it differs from its file. `File` is what the
/// file holds of it.
///
/// Entries of a saved list that the game does not know, by their `identityOf` in saved_list.h, stay in the file,
/// unseen, until a version comes that does: an older one, or half an update, costs nobody his guns.
template <class Value, class File = Value> class SavedStore : public SavedStoreBase {
public:
    /// Null stands for a new player.
    using Load = std::function<Value(const File* saved)>;
    using Changed = std::function<void(const Value& before, const Value& now)>;

    SavedStore(PrefsData::DataFile file, Load load, Changed changed = {})
        : SavedStoreBase(std::move(file)), load(std::move(load)), changed(std::move(changed)) {}

    const Value& get() {
        if (!value || folder != IOService::folderNumber()) read();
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
    /// Changes the value without telling anybody.
    void overwrite(const Value& now) {
        get();
        value = now;
        write();
    }
    void forget() override { value.reset(); }
    std::function<void()> keep() override {
        return [this, kept = get()] {
            const bool hasChanged = PrefsData::serialize(File{get()}) != PrefsData::serialize(File{kept});
            if (hasChanged) set(kept);
        };
    }

private:
    void read() {
        const std::optional<File> saved = PrefsData::read<File>(file);
        value = load(saved ? &*saved : nullptr);
        folder = IOService::folderNumber();
        unknown.reset();
        if constexpr (HoldsList<File>)
            if (saved) unknown.emplace().list = without(File{*value}.list, saved->list);
        write();
    }

    void write() {
        File now{*value};
        if constexpr (HoldsList<File>)
            if (unknown) std::ranges::copy(unknown->list, std::back_inserter(now.list));
        PrefsData::write(file, now);
    }

    /// What has no identity is nothing that could come back.
    template <class List> static List without(const List& known, List list) {
        std::set<std::decay_t<decltype(identityOf(list.front()))>> identities;
        identities.emplace();
        for (auto& entry : known) identities.insert(identityOf(entry));
        std::erase_if(list, [&](auto& entry) { return identities.contains(identityOf(entry)); });
        return list;
    }

    Load load;
    Changed changed;
    std::optional<Value> value;
    /// The entries of a saved list that `value` leaves out.
    std::optional<File> unknown;
    /// The number of the folder that it was read from.
    int folder = 0;
};
