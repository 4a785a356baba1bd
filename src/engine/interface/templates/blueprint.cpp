/*
 * Turns the JSON of a screen into a tree of blueprints for one type of model, and blueprints into
 * widgets. ready() keeps one result per name and model type; the Reader behind it resolves each
 * widget's JSON, puts fixed values into an example widget and turns the changing ones into
 * bindings, then goes on to its rows and children. It also gathers the events that the widgets can
 * send. build() copies the examples later, without looking at JSON again.
 */
#include "engine/interface/templates/blueprint.h"

#include <algorithm>
#include <set>

#include "engine/files/resources.h"
#include "engine/interface/kit.h"
#include "engine/interface/templates/written.h"
#include "engine/interface/templates/written_screens.h"
#include "engine/interface/widgets/widget.h"

namespace ui {

using Kind = ValueType::Kind;

// Both are defined here because the header only declares Widget, and destroying the example needs
// the whole type.
Blueprint::Blueprint() = default;
Blueprint::~Blueprint() = default;

// Copies the example's fields first and calls changed() after kit, blueprint and parent are set,
// then builds the children. The widget keeps a plain pointer to this blueprint, which therefore
// has to outlive it. Rows and headers are not built here.
std::unique_ptr<Widget> Blueprint::build(Kit& kit, Widget* parent) const {
    auto widget = kind->make();
    copyFields(kind->fields(), widget.get(), example.get());
    widget->kit = &kit;
    widget->blueprint = this;
    widget->parent = parent;
    widget->changed();
    for (auto& child : children) widget->children.push_back(child->build(kit, widget.get()));
    return widget;
}

// `property` must be an address inside the example, not inside a built widget, since addresses are
// compared.
bool Blueprint::follows(const void* property) const {
    return std::ranges::any_of(bindings, [&](const Binding& binding) { return binding.sets(example.get(), property); });
}

/// Reads one template for one type of model.
struct ScreenTemplates::Reader {
    const WrittenScreens& screens;
    Kit& kit;
    std::vector<Sends>& sends;

    std::unique_ptr<Blueprint> read(const Json& written, const DataScope& outer, const std::string& writtenAt) const {
        auto blueprint = std::make_unique<Blueprint>();
        Blueprint& b = *blueprint;
        // `now` is the key being read, for the message if it fails. `place` grows with every
        // template used, while `writtenAt` stays where the widget itself stands.
        std::string title = "a widget", now, place = writtenAt;
        // What the widget does not say itself comes from the templates that it uses.
        auto placeOf = [&](const std::string& key) { return written.contains(key) ? writtenAt : place; };
        DataScope scope = outer;
        Json json;
        try {
            json = screens.resolved(written, place);
            b.kind = &kindOf(json, title);
            b.example = b.kind->make();
            if (json.contains("data")) {
                now = "data";
                b.data.emplace(json["data"].get<std::string>(), outer);
                const ValueType& type = b.data->type();
                // The children see the record inside an optional, not the optional. The pointer to
                // `outer` lives on the stack, which is enough: paths keep only a count of steps.
                scope = {type.kind == Kind::Optional ? type.element : &type, nullptr, &outer};
            }
            for (auto& [key, value] : json.items()) {
                now = key;
                if (key == "each") b.each.emplace(value.get<std::string>(), scope);
                else if (key == "set") readSet(b, value, scope);
                else if (!isStructure(key)) readProperty(b, key, value, scope);
            }
            // From here on a failure concerns the whole widget, so the message names no key.
            now.clear();
            b.place = place + ", " + title;
            checkRows(b, json);
            if (const std::string& sound = b.example->sound;
                !sound.empty() && resources::find("Sound/ui_" + sound + ".ogg").empty())
                throw std::runtime_error("there is no sound 'ui_" + sound + "'");
            // The example has a kit just for these two calls; each built widget gets its own from
            // build().
            b.example->kit = &kit;
            b.example->check(b);
            b.example->changed();
            b.example->kit = nullptr;
        } catch (const std::exception& e) {
            throw DataError(placeOf(now) + ", " + title + (now.empty() ? "" : ", " + now), e.what());
        }
        // Rows, headers and children are read outside the try block, since their errors already
        // carry their own place and would be wrapped a second time.
        noteEvents(b, scope);
        // Rows and headers get one scope more than the list itself: the element, with the list's
        // scope around it. The scopes used with real data need the same step.
        DataScope row{b.each ? b.each->type().element : nullptr, nullptr, &scope};
        if (json.contains("item")) b.item = read(json["item"], row, placeOf("item"));
        if (json.contains("header")) b.header = read(json["header"], row, placeOf("header"));
        if (json.contains("children"))
            for (const Json& child : json["children"]) b.children.push_back(read(child, scope, placeOf("children")));
        return blueprint;
    }

    // Keys that are no properties of the widget: read() and ready() fetch them by name. "each" and
    // "set" are missing here because the loop in read() takes them before it asks.
    static bool isStructure(const std::string& key) {
        static const std::set<std::string> keys{"children", "item", "header", "data", "modal", "layer"};
        return keys.contains(key);
    }

    /// The word that a widget begins with, and what stands behind it: label "$name".
    static const WidgetKind& kindOf(const Json& json, std::string& title) {
        const WidgetKind* kind = &WidgetKind::all().at("");
        bool isNamed = json.contains("name");
        if (isNamed) title = "widget '" + json["name"].get<std::string>() + "'";
        for (auto& [key, value] : json.items()) {
            auto found = WidgetKind::all().find(key);
            if (found == WidgetKind::all().end()) continue;
            // The kind found first has a name, so a second kind word in the same widget ends here.
            // Without any, the nameless kind remains.
            if (!kind->name.empty()) throw std::runtime_error("is it a " + kind->name + " or a " + key + "?");
            kind = &found->second;
            title = key + (isNamed ? " '" + json["name"].get<std::string>() + "'" : " " + value.dump());
        }
        return *kind;
    }

    /// "page=Turrets"
    static void readSet(Blueprint& b, const std::string& text, const DataScope& scope) {
        // "page=Turrets" gives the path "page" and the value "Turrets". For an enum the value is
        // looked up only to check it; the result is dropped.
        size_t equals = text.find('=');
        b.set.emplace(text.substr(0, equals), scope);
        b.setTo = text.substr(std::min(equals + 1, text.size()));
        if (b.set->type().enumText) enumValue(b.set->type().enumText(), b.setTo);
        else if (b.set->type().kind != Kind::Text) throw std::runtime_error("a tap can only set names and texts");
    }

    void readProperty(Blueprint& b, const std::string& key, const Json& written, const DataScope& scope) const {
        // Looked up before anything else, so that a bound property is checked by name like a fixed
        // one.
        const Fields::Field& field = b.kind->fields().named(key);
        auto isBinding = [](const Json& value) {
            return value.is_string() && Binding::isOne(value.get_ref<const std::string&>());
        };
        if (isBinding(written)) {
            b.bindings.emplace_back(field, written.get<std::string>(), scope);
            if (key == "label" || key == "tip") b.bindings.back().markAsWords();
            return;
        }
        Json fixed = written;
        // Single entries can be bound as well: in ["$name", "b"] the first becomes a binding for
        // item 0 and leaves "" or 0 behind. The placeholder keeps the number and order of entries,
        // on which the binding's index relies.
        if (written.is_structured()) {
            size_t index = 0;
            for (auto entry = fixed.begin(); entry != fixed.end(); ++entry, ++index) {
                if (!isBinding(*entry)) continue;
                b.bindings.emplace_back(field, index, written.is_object() ? entry.key() : "", entry->get<std::string>(),
                                        scope);
                *entry = field.type->element && field.type->element->kind == Kind::Text ? Json("") : Json(0);
            }
        }
        // Parameters were filled in by resolved(), so a leading '@' that is still here had no
        // value to take.
        if (fixed.is_string() && fixed.get_ref<const std::string&>().starts_with('@'))
            throw std::runtime_error("there is no parameter '" + fixed.get<std::string>() + "'");
        readWritten(*field.type, field.in(b.example.get()), fixed,
                    [&](const std::string& name) { return placeOrDistance(name); });
    }

    /// "center" is 0.5 of the way, "xl" the theme's largest distance.
    float placeOrDistance(const std::string& name) const {
        static const std::map<std::string, float> places{{"left", 0},  {"top", 0},    {"start", 0}, {"center", 0.5f},
                                                         {"right", 1}, {"bottom", 1}, {"end", 1}};
        auto found = places.find(name);
        // The fixed places come first; the theme is asked only for other names.
        return found == places.end() ? kit.theme.distance(name) : found->second;
    }

    static void checkRows(const Blueprint& b, const Json& json) {
        if (!b.each) return;
        if (b.each->type().kind != Kind::List || !json.contains("item"))
            throw std::runtime_error("'each' wants a list and an 'item'");
        const Widget& w = *b.example;
        // Throws when just one of the two is given: a header without a section, or a section
        // without a header.
        if (json.contains("header") == w.section.empty())
            throw std::runtime_error("a 'section' and a 'header' belong together");
        // "-hull" sorts by the field "hull": starts_with gives 1 for the sign, and that many
        // characters are cut off. Every name that is not empty must be a field of the items.
        std::vector<std::string> names{w.by, w.section, w.sort.substr(w.sort.starts_with('-'))};
        for (auto& [field, wanted] : w.filter) names.push_back(field);
        const ValueType& item = *b.each->type().element;
        for (const std::string& name : names) {
            if (name.empty()) continue;
            if (!item.fields) throw std::runtime_error("its items have no fields, so none is '" + name + "'");
            item.fields().named(name);
        }
    }

    void noteEvents(const Blueprint& b, const DataScope& scope) const {
        const Widget& w = *b.example;
        for (const std::string* event : w.events()) {
            if (event->empty()) continue;
            sends.push_back({*event, b.place, {}});
            // Walks from the widget's own scope outwards, which gives the records innermost first.
            for (const DataScope* s = &scope; s; s = s->outer) sends.back().records.push_back(s->type);
        }
    }
};

ScreenTemplates::ScreenTemplates(bool touch) : screens(std::make_unique<WrittenScreens>(touch)) {}
ScreenTemplates::~ScreenTemplates() = default;

void ScreenTemplates::add(const std::string& name, const std::string& json) { screens->add(name, json); }

const ScreenTemplates::Ready& ScreenTemplates::ready(const std::string& name, const ValueType& model, Kit& kit) {
    // The type counts by its address, so one template is read separately for each model type. The
    // reference stays good when others are added, as a std::map does not move its entries.
    Ready& ready = known[{name, &model}];
    if (ready.root) return ready;
    // If an earlier reading threw, `root` is still null and events noted before the failure would
    // be here twice.
    ready.sends.clear();
    Json written{{"use", name}};
    std::string place;
    // Resolved here only for "modal" and "layer" of the outermost widget; read() resolves
    // `written` again and keeps its own place.
    Json root = screens->resolved(written, place);
    ready.isModal = root.value("modal", false);
    ready.layer = root.value("layer", 0);
    ready.root = Reader{*screens, kit, ready.sends}.read(written, {&model, nullptr, nullptr}, "");
    return ready;
}

}  // namespace ui
