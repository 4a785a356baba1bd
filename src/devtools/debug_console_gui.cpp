#include <algorithm>

#include "engine/data/date_time.h"
#include "engine/engine.h"
#include "engine/files/file_queue.h"
#include "foundation/constants.h"
#include "foundation/saves/io_service.h"

/// Copies the log of a developer's game into two files in the player's folder, one for what was said and one for where
/// it came from: Logs/log and Logs/stacktrace. Each run begins new ones, named after the object that writes them.
class DebugConsoleGUI : public Component {
public:
    /// Leaves out what is only told, and not wrong.
    bool errorsOnly = true;

    void fields(Fields& f) override { f("errorsOnly", errorsOnly); }
    void onEnable() override { engine().logged.subscribe(*this, &DebugConsoleGUI::write); }
    void onDisable() override { engine().logged.unsubscribe(*this); }

private:
    void write(const LogEntry& entry) {
        static constexpr const char* kinds[] = {"Log", "Warning", "Error", "Exception"};
        if (!Constants::isEditorOrDebug || !Constants::isPC()) return;
        if (errorsOnly && entry.level == LogLevel::Info) return;
        if (fileName.empty()) {
            fileName = object().name + "-" + DateTime::toStamp(DateTime::now()) + ".txt";
            std::ranges::replace_if(
                fileName, [](char sign) { return std::strchr("/\\:*?\"<>|", sign) != nullptr; }, '_');
        }
        const std::string begin =
            std::string("[") + kinds[size_t(entry.level)] + "][" + DateTime::toStamp(DateTime::now()) + "]: ";
        IOService::files().append("Logs/log/" + fileName, begin + entry.text + "\n");
        IOService::files().append("Logs/stacktrace/" + fileName, begin + entry.trace + "\n");
    }

    std::string fileName;
};
static const RegisterComponent<DebugConsoleGUI> registered;
