#include "foundation/startup/orvik_application.h"

#include "engine/files/file_queue.h"
#include "engine/interface/interface.h"
#include "foundation/defaults_service.h"
#include "foundation/saves/io_service.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/scenes/scene_loading_service.h"
#include "foundation/startup/settings_listener.h"

/// Does the steps behind the loading screen, and is gone when they are done.
class ApplicationInitHandler : public Component {
public:
    Routine InitInBatches(std::vector<OrvikApplication::Step> steps) {
        for (auto& step : steps) {
            perform(step);
            cover(true);  // anew each time: a scene that has come takes the screen away
            co_await nextFrame();
        }
        cover(false);
        OrvikApplication::ready = true;
        if (!OrvikApplication::failure.empty() && engine().interface)
            engine().interface->ask(engine().scheduler, {.text = "msg_start_failed",
                                                         .values = {ui::plainText(OrvikApplication::failure)},
                                                         .answers = {"btn_close"}});
        object().destroy();
    }

private:
    /// A change of scene has its own cover, which is left alone.
    void cover(bool isShown) {
        SceneLoadingService* scenes = engine().interface ? SceneLoadingService::instance() : nullptr;
        if (!scenes || scenes->isLoadingScene()) return;
        if (!isShown) return scenes->removeLoadingScreen();
        scenes->spawnLoadingScreen();
        scenes->setLoadingScreenTitle("title_initializing");
    }

    static void perform(const OrvikApplication::Step& step) {
        try {
            step.work();
        } catch (const std::exception& e) {
            logError("start, " + step.name, e.what());
            if (OrvikApplication::failure.empty()) OrvikApplication::failure = step.name + ": " + e.what();
        }
    }
};

static const RegisterComponent<ApplicationInitHandler> registered;

static void tellTrouble(Engine& engine) {
    if (!engine.interface) return;
    std::string notice = PrefsService::takeNotice();
    if (!notice.empty()) engine.interface->ask(engine.scheduler, {.text = notice, .answers = {"btn_close"}});
}

void OrvikApplication::BeforeSceneLoad(Engine& engine, const std::vector<Step>& steps) {
    ready = false;
    failure.clear();
    auto readSaves = [&engine] {
        engine.scenes.lasting().create("SettingsListener").add<SettingsListener>();
        PrefsService::init();
    };
    std::vector<Step> all{{"settings and saves", readSaves}, {"catalogue and texts", DefaultsService::init}};
    all.insert(all.end(), steps.begin(), steps.end());
    engine.pausing.subscribe(engine.scheduler, [] { IOService::files().finish(); });
    every(engine.scheduler, 1, [&engine] { tellTrouble(engine); }, Timeline::Real);
    engine.scenes.lasting()
        .create("ApplicationInitHandler")
        .add<ApplicationInitHandler>()
        .InitInBatches(std::move(all));
}
