#include "devtools/content/content_checks.h"

#include "engine/data/json.h"
#include "engine/effects/effect.h"
#include "engine/files/resources.h"

void content::collect(Faults& faults, const std::function<void()>& check) {
    try {
        check();
    } catch (const std::exception& e) {
        faults.push_back(e.what());
    }
}

static content::Faults checkJson() {
    content::Faults faults;
    for (auto& file : resources::list("", ".json")) content::collect(faults, [&] { requireJson(resources::require(file), file); });
    return faults;
}

static content::Faults checkEffects() {
    content::Faults faults;
    for (auto& name : fx::effectNames()) content::collect(faults, [&] { fx::effect(name); });
    return faults;
}

const std::vector<content::Check>& content::checks() {
    static const std::vector<Check> all{
        {"json", checkJson},           {"templates", [] { return checkTemplates(); }},
        {"scenes", checkScenes},       {"screens", checkScreens},
        {"models", checkModels},       {"effects", checkEffects},
        {"catalogue", checkCatalogue}, {"missions", checkMissions},
        {"dialogues", checkDialogues}, {"texts", checkAllTexts},
    };
    return all;
}
