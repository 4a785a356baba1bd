#include <algorithm>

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
    /// Day, month, year, time to a hundredth of a second: "26122024_19453012".
    static std::string getTimestamp() {
        using namespace std::chrono;
        const auto now = system_clock::now();
        const std::time_t time = system_clock::to_time_t(now);
        char text[32];
        const size_t length = std::strftime(text, sizeof text, "%d%m%Y_%H%M%S", std::localtime(&time));
        const int hundredths = int(duration_cast<milliseconds>(now.time_since_epoch()).count() % 1000 / 10);
        std::snprintf(text + length, sizeof text - length, "%02d", hundredths);
        return text;
    }

    void write(const LogEntry& entry) {
        static constexpr const char* kinds[] = {"Log", "Warning", "Error", "Exception"};
        if (!Constants::isEditorOrDebug || !Constants::isPC()) return;
        if (errorsOnly && entry.level == LogLevel::Info) return;
        if (fileName.empty()) {
            fileName = object().name + "-" + getTimestamp() + ".txt";
            std::ranges::replace_if(
                fileName, [](char sign) { return std::strchr("/\\:*?\"<>|", sign) != nullptr; }, '_');
        }
        const std::string begin = std::string("[") + kinds[size_t(entry.level)] + "][" + getTimestamp() + "]: ";
        IOService::files().append("Logs/log/" + fileName, begin + entry.text + "\n");
        IOService::files().append("Logs/stacktrace/" + fileName, begin + entry.trace + "\n");
    }

    std::string fileName;
};
static const RegisterComponent<DebugConsoleGUI> registered;
