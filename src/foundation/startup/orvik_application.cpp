/*
 * Takes the game through its start, one step a frame. BeforeSceneLoad holds the saves back, puts
 * the reading of saves and ships ahead of the caller's steps, and gives the list to a handler
 * object. When all steps are done and there is something to see, the handler lets the saves go and
 * destroys itself, which is what turns isReady true. After a failure the handler stays and the
 * engine is told to quit.
 */
#include "foundation/startup/orvik_application.h"

#include "engine/files/file_queue.h"
#include "engine/interface/interface.h"
#include "foundation/records/ship.h"
#include "foundation/saves/io_service.h"
#include "foundation/saves/prefs_data.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/scenes/scene_loading_service.h"
#include "foundation/startup/settings_listener.h"

/// Does the steps behind the loading screen, and is gone when they are done.
class ApplicationInitHandler : public Component {
public:
    void onCreate() override {
        engine().logged.subscribe(*this, [this](const LogEntry& entry) {
            // Later errors do not replace the first one, which is given as the reason if nothing
            // can be seen in the end.
            if (entry.level >= LogLevel::Error && firstError.empty()) firstError = entry.text;
        });
        engine().scenes.failed.subscribe(*this, [this](const std::string&) { hasScene = false; });
    }

    Routine InitInBatches(std::vector<OrvikApplication::Step> steps) {
        for (auto& step : steps) {
            if (!perform(step)) co_return;
            cover(true);  // anew each time: a scene that has come takes the screen away
            co_await nextFrame();
        }
        cover(false);
        // Lets a frame pass after the cover is lifted, before the result is judged.
        co_await nextFrame();
        if (!canBeSeen()) co_return fail(firstError);
        // Must stay behind the last check: a start that fails returns earlier, with the saves
        // still held back.
        IOService::letGo();
        object().destroy();
    }

private:
    /// A change of scene has its own cover, which is left alone.
    void cover(bool isShown) {
        SceneLoadingService* scenes = engine().interface ? SceneLoadingService::instance() : nullptr;
        if (!scenes || scenes->isLoadingScene()) return;
        isShown ? scenes->spawnLoadingScreen() : scenes->removeLoadingScreen();
    }

    bool perform(const OrvikApplication::Step& step) {
        try {
            step.work();
            return true;
        } catch (const std::exception& e) {
            logError("start, " + step.name, e.what());
            fail(e.what());
            return false;
        }
    }

    /// A scene may do without a screen, but not for an error.
    bool canBeSeen() const {
        // Without an interface, no screen is expected. With one, a drawn scene that has nothing
        // reachable still passes as long as no error was logged; a single logged error makes it
        // fail.
        bool hasScreen = !engine().interface || !engine().interface->reachable().empty();
        return hasScene && engine().isDrawn && (hasScreen || firstError.empty());
    }

    void fail(const std::string& reason) {
        OrvikApplication::failure = reason;
        engine().quitting = true;
    }

    std::string firstError;
    bool hasScene = true;
};

static const RegisterComponent<ApplicationInitHandler> registered;

static void tellTrouble(Engine& engine) {
    // These checks come before the notice is taken, so it is taken only when it can be shown at
    // once; otherwise the next second tries again.
    if (!engine.interface || !OrvikApplication::isReady() || OrvikApplication::messagesOff.held()) return;
    auto [text, values] = PrefsData::takeNotice();
    if (!text.empty())
        engine.interface->ask(engine.scheduler, {.text = text, .values = values, .answers = {"btn_close"}});
}

void OrvikApplication::BeforeSceneLoad(Engine& engine, const std::vector<Step>& steps) {
    failure.clear();
    IOService::holdBack();
    auto readSaves = [&engine] {
        PrefsService::init();
        engine.scenes.lasting().create("SettingsListener").add<SettingsListener>();
    };
    auto readShips = [&engine] {
        // The result is not used: the look-up itself is the work of this step.
        for (const Ship& ship : PrefsService::playableShips()) engine.templates.find(ship.prefabName);
    };
    std::vector<Step> all{{"settings and saves", readSaves}, {"the player's ships", readShips}};
    all.insert(all.end(), steps.begin(), steps.end());
    engine.pausing.subscribe(engine.scheduler, [] {
        // Left out during the start, while the saves are held back, and after a start that failed.
        if (isReady()) IOService::files().finish();
    });
    every(engine.scheduler, 1, [&engine] { tellTrouble(engine); }, Timeline::Real);
    auto& start = engine.scenes.lasting().create("ApplicationInitHandler").add<ApplicationInitHandler>();
    // Set before the steps are handed over, so isReady is already false when the first one runs.
    handler = start;
    start.InitInBatches(std::move(all));
}
