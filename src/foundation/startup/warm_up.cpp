#include "foundation/startup/warm_up.h"

#include <chrono>

#include "engine/engine.h"
#include "engine/interface/interface.h"
#include "engine/interface/kit.h"
#include "foundation/constants.h"
#include "foundation/scenes/scene_loading_service.h"

static const RegisterComponent<WarmUp> registered;

void WarmUp::onStart() {
    for (const std::string& name : engine().templates.names())
        left.emplace_back([this, name] { engine().templates.get(name); });
    ui::Kit& kit = engine().interface->kit();
    for (auto& [font, files] : kit.theme.fonts)
        for (char letter = '!'; letter <= '~'; ++letter)
            left.emplace_back([&fonts = kit.fonts, font, letter] { fonts.place(font, std::string(1, letter)); });
    for (const std::string& name : Models::names()) left.emplace_back([this, name] { engine().models.get(name); });
}

void WarmUp::onFrame(float) {
    using Time = std::chrono::steady_clock;
    constexpr std::chrono::milliseconds most(2);
    if (SceneLoadingService::activeScene() == Constants::Scene::BattleScene) return;
    for (const auto end = Time::now() + most; !left.empty() && Time::now() < end; left.pop_front())
        guarded([] { return "warming up"; }, left.front());
    if (left.empty()) destroy();
}
