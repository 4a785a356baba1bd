#pragma once

#include <string>

#include "engine/data/json.h"

/// How the player's records lie on the disk, in one of two formats: development builds write files that people can
/// read, the others compact ones under numbers. A build reads only its own.
class PrefsData {
public:
    /// Paths in the folder of the player's files.
    struct DataFile {
        std::string readable, compact;
        /// The compact one is binary.
        bool isBinary = false;
        /// Belongs to a one-shot run.
        bool isOneShot = false;

        /// Among the player's progress.
        static DataFile progress(const std::string& name, const std::string& number, bool isOneShot = false);
    };

    static JsonStyle format();
    /// For tests and tools that look at both.
    static void setFormat(JsonStyle format);

    /// The text of a record in the format of the saves.
    template <class T> static std::string serialize(const T& value) { return toJson(value, format()); }

    /// None when there is nothing usable. What is damaged is kept under another name, and the version before it counts.
    template <class T> static std::optional<T> read(const DataFile& file) {
        T value{};
        return readValue(file, ValueTypeOf<T>::value, &value) ? std::optional(std::move(value)) : std::nullopt;
    }
    template <class T> static void write(const DataFile& file, const T& value) {
        writeValue(file, ValueTypeOf<T>::value, &value);
    }
    static void remove(const DataFile& file);
    /// Everything among the progress.
    static void removeProgress();

    /// The key of a text that tells the player what went wrong with the saves; mostly empty. Each comes once.
    static std::string takeNotice();

private:
    static bool readValue(const DataFile& file, const ValueType& type, void* value);
    static void writeValue(const DataFile& file, const ValueType& type, const void* value);
};
