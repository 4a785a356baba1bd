#include <algorithm>

#include "devtools/content/content_checks.h"
#include "engine/engine.h"
#include "engine/files/resources.h"
#include "engine/timelines/timeline_director.h"
#include "missions/frame/mission_helper_controller.h"

/// The template may have neither a battle around it nor a player, so what its other components say does not matter
/// here.
static bool isByTimeline(const std::string& error) { return error.starts_with("TimelineDirector of "); }

/// A timeline that repeats plays once.
static void playToTheEnd(Engine& engine, Handle<TimelineDirector> director) {
    for (SceneObject* above = &director->object(); above; above = above->parent()) above->setActive(true);
    constexpr double slack = 0.1;
    director->play();
    engine.runUntil([&] { return !director || !director->playing(); }, director->duration() + slack);
}

content::Faults content::playTimelines(Engine& engine, const std::string& name) {
    Faults faults;
    auto usual = std::exchange(logSink, [&](LogLevel level, const std::string& line) {
        if (level >= LogLevel::Error && isByTimeline(line)) faults.push_back(name + ", " + line);
    });
    Handle<SceneObject> object = engine.scene().instantiate(name);
    engine.runFrames(1);  // scripts say at the start which signals they allow
    for (Handle<TimelineDirector> director : object->allInChildren<TimelineDirector>(Which::All))
        if (director) playToTheEnd(engine, director);
    logSink = usual;
    return faults;
}

content::Faults content::checkTimelines() {
    Faults faults;
    Templates templates(resources::templateFolders());
    for (const std::string& name : templates.names()) {
        const SceneObject& object = templates.get(name);
        if (!object.getInChildren<TimelineDirector>(Which::All)) continue;
        // A film gets its signals from the module that shows it; the tests of modules watch them all. The script of a
        // map needs a battle.
        if (name.starts_with("film_") || object.getInChildren<MissionHelperController>(Which::All)) continue;
        Engine engine(resources::templateFolders());
        std::ranges::move(playTimelines(engine, name), std::back_inserter(faults));
    }
    return faults;
}
