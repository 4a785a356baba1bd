/*
 * Spreads loading over many frames: small jobs are queued in `left` at the start, and `onFrame`
 * takes them from the front until its time is up. A job may add others at the back, as the one for
 * a template does for its screens and hulls. Models read in a frame stay in `models` until the
 * next one, so that `draw` can hand them on. Once both are empty, the component destroys itself.
 */
#include "foundation/startup/warm_up.h"

#include <chrono>

#include "engine/drawing/model_renderer.h"
#include "engine/drawing/painters/frame.h"
#include "engine/effects/effect.h"
#include "engine/engine.h"
#include "engine/files/resources.h"
#include "engine/interface/interface.h"
#include "engine/interface/kit.h"
#include "engine/interface/ui_controller.h"
#include "engine/interface/widgets/widget.h"
#include "engine/physics/collider.h"
#include "engine/physics/model_hull.h"
#include "foundation/constants.h"
#include "foundation/records/campaign_script.h"
#include "foundation/scenes/scene_loading_service.h"

static const RegisterComponent<WarmUp> registered;

void WarmUp::onStart() {
    left.emplace_back(CampaignScript::instance);
    for (const std::string& name : engine().templates.names())
        left.emplace_back([this, name] { warmUp(engine().templates.get(name)); });
    std::vector<std::string> letters{"冰"};  // it opens the large file that has all signs which a Latin one lacks
    // These are the 94 visible ASCII signs, so with the one above each font gets 95 jobs.
    for (char letter = '!'; letter <= '~'; ++letter) letters.emplace_back(1, letter);
    for (auto& [font, files] : engine().interface->kit().theme.fonts)
        for (const std::string& letter : letters)
            left.emplace_back([this, font, letter] {
                ui::Kit& kit = engine().interface->kit();
                for (const ui::PlacedGlyph& placed : kit.fonts.place(font, letter))
                    kit.interface.atlas.at(placed.glyph->sprite);
            });
    for (const std::string& name : Models::names())
        left.emplace_back([this, name] { models.push_back(&engine().models.get(name)); });
    for (const std::string& name : fx::effectNames()) left.emplace_back([name] { fx::effect(name); });
    for (const char* folder : {"Sound", "Voices", "Music"})
        for (std::string name : resources::list(folder, ".ogg")) {
            name.resize(name.rfind('.'));
            left.emplace_back([this, name] { engine().sound.length(name); });
            // "hit_01.ogg" queues "hit_01" and then "hit", while "hit_02.ogg" queues just
            // "hit_02": the first version stands in for the others.
            if (!name.ends_with("_1") && !name.ends_with("_01")) continue;
            name.resize(name.rfind('_'));  // what all versions of a sound share
            left.emplace_back([this, name] { engine().sound.length(name); });
        }
    for (const char* folder : {"Images", "Levels"})
        for (const std::string& file : resources::list(folder, ""))
            left.emplace_back([file] { resources::read(file); });  // from now on the system has it in its memory
}

/// What all copies of a template share.
void WarmUp::warmUp(const SceneObject& made) {
    // The jobs keep plain pointers into the template, which therefore has to outlive them.
    for (AnyUIController* controller : made.allInChildren<AnyUIController>(Which::All))
        left.emplace_back([this, controller] { controller->anyScreen().built(engine().interface->kit()); });
    for (ModelRenderer* renderer : made.allInChildren<ModelRenderer>(Which::All))
        if (!renderer->model.empty() && renderer->get<ConvexCollider>())
            left.emplace_back([this, renderer] { hullOf(engine().models.get(renderer->model)); });
}

void WarmUp::onFrame(float) {
    using Time = std::chrono::steady_clock;
    constexpr std::chrono::milliseconds most(2);
    models.clear();
    const bool isBattle = SceneLoadingService::activeScene() == Constants::Scene::BattleScene;
    const auto end = isBattle ? Time::time_point::max() : Time::now() + most;
    // A job may append to the queue while it runs: a deque keeps references to its elements valid
    // then, and the job is removed after it has returned. The clock is read between jobs, so a
    // long one overruns the 2 ms; in a battle the whole queue is worked off here.
    for (; !left.empty() && Time::now() < end; left.pop_front()) guarded([] { return "warming up"; }, left.front());
    // Models read just now have yet to pass through `draw`, so the end waits for a frame that
    // reads none.
    if (left.empty() && models.empty()) destroy();
}

void WarmUp::draw(gfx::Frame& frame) const {
    for (const Model* model : models) {
        frame.expect(*model);
        if (model->far) frame.expect(*model->far);
    }
}
