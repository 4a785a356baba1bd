/*
 * Looks through all templates for fields that name a model, an icon, a sound or the like, and
 * reports names that do not exist. The lists of known names are built once, then one checkNames
 * walks down the objects and their components while the other walks down the values of a field. A
 * field's kind is told by the ending of its name alone. Scenes are tested differently: each runs
 * for some frames, and errors in the log become faults.
 */
#include <algorithm>
#include <filesystem>

#include "devtools/content/content_checks.h"
#include "engine/base/letters.h"
#include "engine/effects/effect.h"
#include "engine/engine.h"
#include "engine/files/resources.h"
#include "engine/interface/interface.h"
#include "foundation/interface_texts.h"

/// A text field whose name ends like this names something of that kind: `model`, `deathEffect`, `shotTemplate`,
/// `debrisTemplates`.
struct NamedKind {
    std::string ending;
    std::vector<std::string> names;
};

static void checkNames(const std::vector<NamedKind>& kinds, const std::string& field, const std::string& place,
                       const ValueType& type, void* value, content::Faults& faults) {
    if (type.kind == ValueType::Kind::Record)
        for (auto& inner : type.fields().list())
            checkNames(kinds, inner.name, place + "." + inner.name, *inner.type, inner.in(value), faults);
    // The items of a list keep the name of the list's field, since they have none themselves. So
    // each text in `debrisTemplates` is looked up as a template.
    if (type.items)
        for (auto& item : type.items(value)) checkNames(kinds, field, place, *type.element, item.value, faults);
    if (type.kind != ValueType::Kind::Text) return;
    const std::string& name = *static_cast<std::string*>(value);
    for (auto& kind : kinds)
        if (!name.empty() &&
            (lowerCase(field).ends_with(kind.ending) || lowerCase(field).ends_with(kind.ending + "s")) &&
            !std::ranges::count(kind.names, name))
            faults.push_back(place + ": there is no " + kind.ending + " '" + name + "'");
}

static void checkNames(const std::vector<NamedKind>& kinds, const std::string& place, const SceneObject& object,
                       content::Faults& faults) {
    for (auto& component : object.components()) {
        const Fields& fields = component->type().fields();
        const std::string where = place + "/" + component->type().name;
        // The values are checked here too, so a caller that checks templates need not do it again.
        content::checkValues(faults, where, fields, component);
        for (auto& field : fields.list())
            checkNames(kinds, field.name, where + "." + field.name, *field.type, field.in(component), faults);
    }
    for (auto& child : object.children()) checkNames(kinds, place + "/" + child->name, *child, faults);
}

/// The names of all sounds. One with versions, "hit_1" and "hit_2", is called "hit". What lies in the folder Sound may
/// leave that out.
static std::vector<std::string> soundNames() {
    std::vector<std::string> names;
    for (const char* folder : {"Sound", "Music", "Voices"})
        for (const std::string& file : resources::list(folder, ".ogg")) {
            // "Sound/hit_1.ogg" gives the clip "Sound/hit_1" and, without its digits,
            // "Sound/hit_", which loses its last mark below.
            std::string clip = file.substr(0, file.rfind('.')),
                        name = clip.substr(0, clip.find_last_not_of("0123456789") + 1);
            if (name.ends_with('_')) name.pop_back();
            // Each name goes in whole and from behind its first slash: "Sound/hit" and "hit".
            // Without a slash, npos + 1 is 0 and the same name goes in twice, which does not
            // matter as the list is only searched.
            for (auto& known : {clip, name}) names.insert(names.end(), {known, known.substr(known.find('/') + 1)});
        }
    return names;
}

/// Those of the interface, "ic_hull" is called "hull", and those of the map.
static std::vector<std::string> iconNames() {
    std::vector<std::string> names;
    for (auto& [folder, beginning] :
         {std::pair<std::string, std::string>{"Images/Interface", "ic_"}, {"Images/Units", "ic_map_indicator_"}})
        for (const std::string& name : resources::names(folder, ".svg"))
            if (name.starts_with(beginning)) names.push_back(name.substr(beginning.size()));
    return names;
}

content::Faults content::checkTemplates() {
    Templates templates(resources::templateFolders());
    return checkTemplates(templates);
}

content::Faults content::checkTemplates(Templates& templates) {
    Faults faults;
    const std::vector<std::string> sounds = soundNames();
    // The endings are in lower case because the names of fields are compared that way. Four of
    // them share the list of sounds.
    const std::vector<NamedKind> kinds{{"model", Models::names()},
                                       {"icon", iconNames()},
                                       {"effect", fx::effectNames()},
                                       {"template", templates.names()},
                                       {"sound", sounds},
                                       {"clip", sounds},
                                       {"music", sounds},
                                       {"bgm", sounds}};
    for (auto& name : templates.names()) collect(faults, [&] { checkNames(kinds, name, templates.get(name), faults); });
    return faults;
}

content::Faults content::checkScenes() {
    Faults faults;
    // The sink writes into the local list, so the usual one must be back before this function
    // returns.
    auto usual = std::exchange(logSink, [&](LogLevel level, const std::string& line) {
        if (level >= LogLevel::Error) faults.push_back(line);
    });
    {
        // The engine has a block of its own so that it is gone before the usual sink returns;
        // errors logged while it shuts down still count.
        Engine engine(resources::templateFolders());
        engine.interface = std::make_unique<ui::Interface>(engine);
        InterfaceTexts::provide(*engine.interface);
        for (auto& file : resources::list("Scenes", ".json")) {
            // One engine goes through all scenes in turn, so each starts in the place of the one
            // before.
            engine.scenes.change(std::filesystem::path(file).stem());
            engine.runFrames(60);
        }
    }
    logSink = usual;
    return faults;
}
