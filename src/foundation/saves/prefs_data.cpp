/*
 * Turns records into the text of a file and back, guided by a ValueType that describes the record,
 * so one path serves every type. Reading decodes the file of the present format and falls back on
 * its backup; writing encodes the record and passes it to the queue of IOService when the text
 * differs. Troubles met on the way are remembered for the folder in use, until takeNotice hands
 * them to the player.
 */
#include "foundation/saves/prefs_data.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/base/letters.h"
#include "engine/base/log.h"
#include "engine/files/base64.h"
#include "engine/files/file_queue.h"
#include "engine/files/text_stream.h"
#include "engine/interface/texts.h"
#include "foundation/constants.h"
#include "foundation/saves/io_service.h"

static constexpr const char* progressFolder = "PlayerData";

namespace {
struct Trouble {
    bool foundDamage = false, toldOfDisk = false;
};
}  // namespace

/// The trouble with the present folder.
static Trouble& trouble() {
    // A new folder number brings fresh flags, so that trouble with one player's saves is not
    // reported to the next.
    static std::pair<int, Trouble> last;
    if (last.first != IOService::folderNumber()) last = {IOService::folderNumber(), {}};
    return last.second;
}

JsonStyle PrefsData::format() { return Constants::isEditorOrDebug ? JsonStyle::Readable : JsonStyle::Compact; }

// For example, "ShipData" and "1" in a one-shot run give PlayerData/OneShot_ShipData.json and
// PlayerData/osh_1.orvik. The prefixes keep the two sorts of game from sharing a file.
PrefsData::DataFile PrefsData::DataFile::progress(const std::string& name, const std::string& number, bool isOneShot) {
    std::string folder = std::string(progressFolder) + "/";
    return {folder + (isOneShot ? "OneShot_" : "") + name + ".json",
            folder + (isOneShot ? "osh_" : "") + number + ".orvik", false, isOneShot};
}

static bool isCompact() { return PrefsData::format() == JsonStyle::Compact; }
static const std::string& pathOf(const PrefsData::DataFile& file) { return isCompact() ? file.compact : file.readable; }

static bool isForPeople(const PrefsData::DataFile& file) { return file.readable == file.compact; }

// Binary content exists only in the compact format, and is wrapped as Base64 text. decode must
// undo these steps in the opposite order under the same condition.
static std::string encode(const PrefsData::DataFile& file, const ValueType& type, const void* value) {
    return file.isBinary && isCompact()
               ? toTextStream(toBase64(valueToBson(type, value)))
               : valueToJson(type, value, isForPeople(file) ? JsonStyle::Readable : PrefsData::format());
}

/// No game comes that far, and sums of larger ones would leave what a number can hold.
static constexpr int64_t largestInteger = 1'000'000'000;
static constexpr double largestReal = 1e15;
static constexpr size_t longestText = 10'000;  // letters

// Walks down through fields and list items and changes the values in place: 5,000,000,000 in an
// integer becomes 1,000,000,000.
static void limit(const ValueType& type, void* value) {
    if (type.kind == ValueType::Kind::Integer) {
        type.setInteger(value, std::clamp(type.integer(value), -largestInteger, largestInteger));
    } else if (type.kind == ValueType::Kind::Real) {
        double number = type.real(value);
        // Clamping would let a NaN through, because each comparison with it is false; so it
        // becomes 0 first.
        type.setReal(value, std::isnan(number) ? 0 : std::clamp(number, -largestReal, largestReal));
    } else if (type.kind == ValueType::Kind::Text) {
        auto& text = *static_cast<std::string*>(value);
        // The size counts bytes and the limit counts letters. A text within the limit in bytes is
        // within it in letters too, so most texts need no counting.
        if (text.size() > longestText) text = firstLetters(text, longestText);
    } else if (type.fields) {
        for (auto& field : type.fields().list()) limit(*field.type, field.in(value));
    } else if (type.element) {
        for (auto& item : type.items(value)) limit(*type.element, item.value);
    }
}

/// The first versions wrote also the files for people in one line, without what is 0.
static JsonSource sourceOf(const PrefsData::DataFile& file, const std::string& content) {
    return isForPeople(file) && content.find('\n') != content.npos ? JsonSource::CompleteGame : JsonSource::Game;
}

/// False when there is no such file.
static bool decode(const PrefsData::DataFile& file, const std::optional<std::string>& content, const ValueType& type,
                   void* value) {
    if (!content) return false;
    const std::string& path = pathOf(file);
    if (file.isBinary && isCompact()) valueFromBson(type, value, fromBase64(fromTextStream(*content)), path);
    else valueFromJson(type, value, *content, path, sourceOf(file, *content));
    // A blank record takes the same way as broken text: the exception makes readValue put the file
    // aside and try the backup.
    if (!file.canBeEmpty && isBlank(type, value)) throw std::runtime_error(path + " says nothing");
    limit(type, value);
    return true;
}

// Returns true from the file or its backup, and false when the caller has to do without. A missing
// file for people ends the search at once, while a missing one of the game goes on to the backup.
bool PrefsData::readValue(const DataFile& file, const ValueType& type, void* value) {
    FileQueue& files = IOService::files();
    const std::string& path = pathOf(file);
    bool isMissing = false;
    try {
        if (decode(file, files.read(path), type, value)) return true;
        if (isForPeople(file)) return false;  // somebody has deleted it, to begin anew
        isMissing = true;
    } catch (const std::filesystem::filesystem_error& e) {
        // Failing to read says nothing about the content, so the file stays where it is and does
        // not count as damaged. This handler must stand before the general one, which would catch
        // the same exception.
        logError("saves", e.what());
    } catch (const std::exception& e) {
        logInfo(std::string("PrefsUtil.safeDeserialize failed! returning default value. ") + e.what());
        files.putAside(path);
        trouble().foundDamage = true;
    }
    try {
        const bool isRecovered = decode(file, files.readBackup(path), type, value);
        // A missing file counts as damage only when a backup turns up. With neither, the player
        // may simply be new, and no notice is due.
        trouble().foundDamage |= isRecovered && isMissing;
        return isRecovered;
    } catch (const std::exception& e) {
        logWarning(std::string("saves: no backup either: ") + e.what());
        return false;
    }
}

// A file that cannot be read counts as different, so writeValue goes on to write it.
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

void PrefsData::remove(const DataFile& file) { IOService::files().remove(pathOf(file)); }

void PrefsData::removeProgress() { IOService::files().removeAll(progressFolder); }

PrefsData::Notice PrefsData::diskTrouble() {
    const FileQueue::Problem problem = IOService::files().problem();
    if (!problem.kind) return {};
    const char* text = problem.kind == FileQueue::Problem::Unreadable ? "msg_load_failed" : "msg_save_failed";
    return {text, {ui::plainText(problem.reason), ui::plainText(problem.place.string())}};
}

PrefsData::Notice PrefsData::takeNotice() {
    // Damage is told first and its flag cleared; trouble with the disk then waits for the next
    // call.
    if (std::exchange(trouble().foundDamage, false)) return {"msg_save_damaged", {}};
    Notice notice = diskTrouble();
    // The flag takes on whether there is trouble now, and its old value decides the answer. The
    // first call during a problem returns the notice, the next ones an empty one; once a call
    // finds the problem gone, a later problem is told again.
    return std::exchange(trouble().toldOfDisk, !notice.text.empty()) ? Notice() : notice;
}
