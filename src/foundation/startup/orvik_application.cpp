#include "foundation/startup/orvik_application.h"

#include "foundation/defaults_service.h"
#include "foundation/saves/prefs_service.h"

/// Does the steps, and is gone when they are done.
class ApplicationInitHandler : public Component {
public:
    Routine InitInBatches(std::vector<OrvikApplication::Step> steps) {
        for (auto& step : steps) {
            perform(step);
            co_await nextFrame();
        }
        OrvikApplication::ready = true;
        object().destroy();
    }

private:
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

void OrvikApplication::BeforeSceneLoad(Engine& engine, const std::vector<Step>& steps) {
    ready = false;
    failure.clear();
    std::vector<Step> all{
        {"settings", [] { PrefsService::gameSettings(); }}, {"saves", PrefsService::init}, {"catalogue and texts", DefaultsService::init}};
    all.insert(all.end(), steps.begin(), steps.end());
    engine.scenes.lasting().create("ApplicationInitHandler").add<ApplicationInitHandler>().InitInBatches(std::move(all));
}
