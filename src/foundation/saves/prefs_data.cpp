#include "foundation/saves/prefs_data.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/base/log.h"
#include "engine/files/base64.h"
#include "engine/files/file_queue.h"
#include "engine/files/text_stream.h"
#include "engine/interface/texts.h"
#include "foundation/constants.h"
#include "foundation/debug_utils.h"
#include "foundation/saves/io_service.h"

static constexpr const char* progressFolder = "PlayerData";

namespace {
struct Trouble {
    bool foundDamage = false, toldOfDisk = false;
};
}  // namespace

/// Of the present folder.
static Trouble& trouble() {
    static std::pair<int, Trouble> last;
    if (last.first != IOService::folderNumber()) last = {IOService::folderNumber(), {}};
    return last.second;
}

JsonStyle PrefsData::format() { return Constants::isEditorOrDebug ? JsonStyle::Readable : JsonStyle::Compact; }

PrefsData::DataFile PrefsData::DataFile::progress(const std::string& name, const std::string& number, bool isOneShot) {
    std::string folder = std::string(progressFolder) + "/";
    return {folder + (isOneShot ? "OneShot_" : "") + name + ".json",
            folder + (isOneShot ? "osh_" : "") + number + ".orvik", false, isOneShot};
}

static bool isCompact() { return PrefsData::format() == JsonStyle::Compact; }
static const std::string& pathOf(const PrefsData::DataFile& file) { return isCompact() ? file.compact : file.readable; }

static std::string encode(const PrefsData::DataFile& file, const ValueType& type, const void* value) {
    return file.isBinary && isCompact() ? toTextStream(toBase64(valueToBson(type, value)))
                                        : valueToJson(type, value, PrefsData::format());
}

/// No game comes that far, and sums of larger ones would leave what a number can hold.
static constexpr int64_t largestInteger = 1'000'000'000;
static constexpr double largestReal = 1e15;

static void limitNumbers(const ValueType& type, void* value) {
    if (type.kind == ValueType::Kind::Integer) {
        type.setInteger(value, std::clamp(type.integer(value), -largestInteger, largestInteger));
    } else if (type.kind == ValueType::Kind::Real) {
        double number = type.real(value);
        type.setReal(value, std::isnan(number) ? 0 : std::clamp(number, -largestReal, largestReal));
    } else if (type.fields) {
        for (auto& field : type.fields().list()) limitNumbers(*field.type, field.in(value));
    } else if (type.element) {
        for (auto& item : type.items(value)) limitNumbers(*type.element, item.value);
    }
}

/// False when there is no such file.
static bool decode(const PrefsData::DataFile& file, const std::optional<std::string>& content, const ValueType& type,
                   void* value) {
    if (!content) return false;
    if (file.isBinary && isCompact()) valueFromBson(type, value, fromBase64(fromTextStream(*content)), pathOf(file));
    else valueFromJson(type, value, *content, pathOf(file), JsonSource::Game);
    limitNumbers(type, value);
    return true;
}

bool PrefsData::readValue(const DataFile& file, const ValueType& type, void* value) {
    FileQueue& files = IOService::files();
    const std::string& path = pathOf(file);
    try {
        std::optional<std::string> content = files.read(path);
        if (decode(file, content, type, value)) return true;
        files.remove(path);  // whoever removed the file did not want its backup, either
        return false;
    } catch (const std::filesystem::filesystem_error& e) {
        logError("saves", e.what());
    } catch (const std::exception& e) {
        DebugUtils::print(std::string("PrefsUtil.safeDeserialize failed! returning default value. ") + e.what());
        files.putAside(path);
        trouble().foundDamage = true;
    }
    try {
        return decode(file, files.readBackup(path), type, value);
    } catch (const std::exception& e) {
        logWarning(std::string("saves: no backup either: ") + e.what());
        return false;
    }
}

bool PrefsData::readReadableValue(const DataFile& file, const ValueType& type, void* value) {
    try {
        std::optional<std::string> content = IOService::files().read(file.readable);
        if (!content) return false;
        valueFromJson(type, value, *content, file.readable, JsonSource::Game);
        limitNumbers(type, value);
        return true;
    } catch (const std::exception& e) {
        logWarning(std::string("saves: ") + e.what());
        return false;
    }
}

static bool isOnDisk(const std::string& path, const std::string& content) {
    try {
        return IOService::files().read(path) == content;
    } catch (const std::exception&) {
        return false;  // it has been reported when it was loaded
    }
}

void PrefsData::writeValue(const DataFile& file, const ValueType& type, const void* value) {
    std::string content = encode(file, type, value);
    if (!isOnDisk(pathOf(file), content)) IOService::files().write(pathOf(file), std::move(content));
}

bool PrefsData::exists(const DataFile& file) {
    try {
        return IOService::files().read(pathOf(file)).has_value();
    } catch (const std::exception&) {
        return true;  // it cannot be read
    }
}

void PrefsData::remove(const DataFile& file) { IOService::files().remove(pathOf(file)); }

void PrefsData::removeProgress() { IOService::files().removeAll(progressFolder); }

PrefsData::Notice PrefsData::diskTrouble() {
    const FileQueue::Problem problem = IOService::files().problem();
    if (!problem.kind) return {};
    const char* text = problem.kind == FileQueue::Problem::Unreadable ? "msg_load_failed" : "msg_save_failed";
    return {text, {ui::plainText(problem.reason), ui::plainText(problem.place.string())}};
}

PrefsData::Notice PrefsData::takeNotice() {
    if (std::exchange(trouble().foundDamage, false)) return {"msg_save_damaged", {}};
    Notice notice = diskTrouble();
    return std::exchange(trouble().toldOfDisk, !notice.text.empty()) ? Notice() : notice;
}
