#pragma once

#include <string>

#include "engine/data/json.h"

/// How the player's records lie on the disk, in one of two formats: a developer's game writes files that people can
/// read, a player's compact ones under numbers. Each reads only its own, so what developers try spoils nobody's
/// progress. A file with one name for both, as the settings have, is always for people.
class PrefsData {
public:
    /// Paths in the folder of the player's files.
    struct DataFile {
        std::string readable, compact;
        /// The compact one is binary.
        bool isBinary = false;
        /// Belongs to a one-shot run.
        bool isOneShot = false;
        /// It may say nothing at all. Any other that does is damaged.
        bool canBeEmpty = false;

        /// A file among the player's progress.
        static DataFile progress(const std::string& name, const std::string& number, bool isOneShot = false);
    };

    static JsonStyle format();

    /// The text of a record in the format of the saves.
    template <class T> static std::string serialize(const T& value) { return toJson(value, format()); }

    /// None when there is nothing usable. What is damaged is kept under another name, and the version before it counts;
    /// so it does when the file is missing, because the game never leaves a backup alone. But a file for people may be
    /// deleted. Numbers, texts and lists that no game comes to are cut down to what it can handle.
    template <class T> static std::optional<T> read(const DataFile& file) {
        T value{};
        return readValue(file, ValueTypeOf<T>::value, &value) ? std::optional(std::move(value)) : std::nullopt;
    }
    /// Does nothing when the file says the same already: each change uses up the backup.
    template <class T> static void write(const DataFile& file, const T& value) {
        writeValue(file, ValueTypeOf<T>::value, &value);
    }
    static void remove(const DataFile& file);
    /// Removes everything among the player's progress.
    static void removeProgress();

    /// What went wrong with the saves, for the player: the key of a text, mostly empty, and its values.
    struct Notice {
        std::string text;
        std::vector<std::string> values;
    };
    /// Why something is not on the disk, as long as that is so.
    static Notice diskTrouble();
    /// What `diskTrouble` says, or that a save was damaged or missing. Each comes once.
    static Notice takeNotice();

private:
    static bool readValue(const DataFile& file, const ValueType& type, void* value);
    static void writeValue(const DataFile& file, const ValueType& type, const void* value);
};
