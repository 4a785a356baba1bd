#include "foundation/saves/prefs_data.h"

#include <utility>

#include "engine/base/log.h"
#include "engine/files/base64.h"
#include "engine/files/file_queue.h"
#include "engine/files/text_stream.h"
#include "foundation/constants.h"
#include "foundation/debug_utils.h"
#include "foundation/saves/io_service.h"

static constexpr const char* progressFolder = "PlayerData";

static JsonStyle currentFormat = Constants::isEditorOrDebug ? JsonStyle::Readable : JsonStyle::Compact;
static bool foundDamage = false, toldOfDisk = false;

JsonStyle PrefsData::format() { return currentFormat; }
void PrefsData::setFormat(JsonStyle format) { currentFormat = format; }

PrefsData::DataFile PrefsData::DataFile::progress(const std::string& name, const std::string& number, bool isOneShot) {
    std::string folder = std::string(progressFolder) + "/";
    return {folder + (isOneShot ? "OneShot_" : "") + name + ".json",
            folder + (isOneShot ? "osh_" : "") + number + ".orvik", false, isOneShot};
}

static bool isCompact() { return currentFormat == JsonStyle::Compact; }
static const std::string& pathOf(const PrefsData::DataFile& file) { return isCompact() ? file.compact : file.readable; }

static std::string encode(const PrefsData::DataFile& file, const ValueType& type, const void* value) {
    return file.isBinary && isCompact() ? toTextStream(toBase64(valueToBson(type, value)))
                                        : valueToJson(type, value, currentFormat);
}

/// False when there is no such file.
static bool decode(const PrefsData::DataFile& file, const std::optional<std::string>& content, const ValueType& type,
                   void* value) {
    if (!content) return false;
    if (file.isBinary && isCompact()) valueFromBson(type, value, fromBase64(fromTextStream(*content)), pathOf(file));
    else valueFromJson(type, value, *content, pathOf(file), JsonSource::Game);
    return true;
}

bool PrefsData::readValue(const DataFile& file, const ValueType& type, void* value) {
    FileQueue& files = IOService::files();
    std::optional<std::string> content;
    try {
        content = files.read(pathOf(file));
    } catch (const std::exception& e) {
        logError("saves", e.what());
    }
    try {
        if (decode(file, content, type, value)) return true;
    } catch (const std::exception& e) {
        DebugUtils::print(std::string("PrefsUtil.safeDeserialize failed! returning default value. ") + e.what());
        files.putAside(pathOf(file));
        foundDamage = true;
    }
    try {
        return decode(file, files.readBackup(pathOf(file)), type, value);
    } catch (const std::exception& e) {
        logWarning(std::string("saves: no backup either: ") + e.what());
        return false;
    }
}

void PrefsData::writeValue(const DataFile& file, const ValueType& type, const void* value) {
    IOService::files().write(pathOf(file), encode(file, type, value));
}

void PrefsData::remove(const DataFile& file) { IOService::files().remove(pathOf(file)); }

void PrefsData::removeProgress() { IOService::files().removeAll(progressFolder); }

std::string PrefsData::takeNotice() {
    if (std::exchange(foundDamage, false)) return "msg_save_damaged";
    bool diskFails = !IOService::files().problem().empty();
    bool isNews = diskFails && !toldOfDisk;
    toldOfDisk = diskFails;
    return isNews ? "msg_save_failed" : "";
}
