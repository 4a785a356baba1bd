/*
 * Turns JSON descriptions of screens into Blueprints, and Blueprints into widget trees. ready()
 * reads a named template for one model type and keeps the result. For each widget, read() lets
 * resolved() merge the templates it uses, filled() put parameters in and kindOf() pick its kind;
 * readProperty() then stores fixed values in an example widget and the rest as Bindings. After
 * that come the item and the children, in the scope this widget made. build() copies the examples
 * into live widgets.
 */
#include "engine/interface/blueprint.h"

#include <algorithm>

#include "engine/files/resources.h"

namespace ui {
std::unique_ptr<Widget> Blueprint::build(Kit& kit, Widget* parent) const {
    auto w = kind->make();
    copyFields(kind->fields(), w.get(), example.get());
    w->kit = &kit;
    // The widget points back here, so the blueprint has to outlive it.
    w->blueprint = this;
    w->parent = parent;
    w->prepare(bindings.size());
    w->changed();
    for (const auto& c : children) w->children.push_back(c->build(kit, w.get()));
    return w;
}

bool Blueprint::follows(const void* property) const {
    // `property` must be a member of `example`, not of a built widget, because addresses are
    // compared.
    return std::any_of(bindings.begin(), bindings.end(), [&](const Binding& b) { return b.sets(example.get(), property); });
}

ScreenTemplates::ScreenTemplates(std::string variant) : variant(std::move(variant)) {
    for (const std::string& path : resources::list("Interface/screens", ".json")) {
        std::string file = path.substr(path.rfind('/') + 1);
        try {
            Json json = parseJson(resources::require(path));
            // Names are shared by all files, so a second one throws, and the message names the
            // file that had it first.
            for (auto& [name, screen] : json.get_ref<const Json::object_t&>())
                if (!all.emplace(name, Source{file, screen}).second)
                    throw ContentError("there is another '" + name + "' in " + all[name].file);
        } catch (const std::exception& e) {
            throw ContentError(file + ": " + e.what());
        }
    }
}

// Replaces a template of the same name, while the constructor refuses one. Screens that ready()
// has already read stay as they were.
void ScreenTemplates::add(const std::string& name, const std::string& json) { all[name] = {name, parseJson(json)}; }

std::vector<std::string> ScreenTemplates::names() const {
    std::vector<std::string> names;
    for (const auto& entry : all) names.push_back(entry.first);
    return names;
}

// --- Inheritance ---

static void change(Json& base, const Json& by);

static bool changePart(Json& node, const std::string& name, const Json& by) {  // everywhere below
    bool found = false;
    if (node.is_array()) {
        for (Json& n : node) found |= changePart(n, name, by);
        return found;
    }
    // Changed before the search goes on below, so children that the change brings are searched
    // too. Children that use a template are not resolved yet, so parts inside that template are
    // not found.
    if (node.value("name", "") == name) change(node, by), found = true;
    for (const char* key : {"children", "item"})
        if (node.contains(key)) found |= changePart(node[key], name, by);
    return found;
}

static void change(Json& base, const Json& by) {
    // "parts" changes named widgets below and "add" appends children; any other key replaces the
    // whole value, "children" included.
    for (const auto& [key, value] : by.get_ref<const Json::object_t&>()) {
        if (key == "parts") {
            for (const auto& [name, part] : value.get_ref<const Json::object_t&>())
                if (!changePart(base, name, part)) throw ContentError("there is no part '" + name + "'");
        } else if (key == "add") {
            for (const Json& c : value) base["children"].push_back(c);
        } else {
            base[key] = value;
        }
    }
}

/// Puts the values of parameters in: "@text" alone may become anything, inside a text it becomes words.
static Json filled(const Json& json, const Json& params) {
    if (json.is_structured()) {
        Json out = json;
        for (auto& value : out) value = filled(value, params);
        return out;
    }
    if (!json.is_string() || json.get_ref<const std::string&>().find('@') == std::string::npos) return json;
    std::string text = json;
    for (const auto& [name, value] : params.get_ref<const Json::object_t&>()) {
        const std::string mark = '@' + name;
        // Returned as it is, so a number stays a number and a list a list.
        if (text == mark) return value;
        for (size_t at = 0; (at = text.find(mark, at)) != std::string::npos;) {
            // The mark must end here: with a parameter "w" of 3, "@w of @width" becomes "3 of
            // @width".
            if (at + mark.size() < text.size() && std::isalnum(text[at + mark.size()])) {
                at += mark.size();
                continue;
            }
            const std::string word = value.is_string() ? value.get<std::string>() : value.dump();
            text.replace(at, mark.size(), word);
            // Goes on behind the inserted word, so a value that contains its own mark is not
            // filled in for ever.
            at += word.size();
        }
    }
    return text;
}

Json ScreenTemplates::resolved(const Json& d, std::string& place) const {
    Json base = Json::object(), own = d;
    if (d.contains("use")) {
        const std::string name = d["use"];
        const auto source = all.find(name);
        if (source == all.end()) throw ContentError("there is no template '" + name + "'" + nearest(name, names()));
        // Errors from here on name the template and not its user; read() passes its own copy of
        // the place.
        place = source->second.file + ", " + name;
        base = resolved(source->second.json, place);
        const Json params = base.value("params", Json::object());
        Json given = Json::object(), open = params;
        // Keys that are parameters are taken out of `own`, so they do not become properties. With
        // params title and w, and title given, `given` holds title and `open` keeps w with its
        // default.
        for (const auto& [key, unused] : params.get_ref<const Json::object_t&>())
            if (own.contains(key)) given[key] = own[key], own.erase(key), open.erase(key);
        base.erase("params");
        base = filled(base, given);
        if (own.contains("params")) open.update(own["params"]);
        own["params"] = open;  // what was not given can be given further out
        own.erase("use");
    }
    change(base, own);
    if (!variant.empty() && base.contains(variant)) {
        // A copy, because change() would otherwise write into the object it is reading from.
        const Json different = base[variant];
        change(base, different);
    }
    // Removed even when the variant is another, or it would be read as a property.
    base.erase("touch");
    return base;
}

// --- Reading ---

/// The word that a widget begins with, and what stands behind it: label "$name".
static const WidgetKind& kindOf(const Json& d, std::string& title) {
    const WidgetKind* kind = &WidgetKind::all().at("");
    title = d.contains("name") ? "widget '" + d["name"].get<std::string>() + "'" : "a widget";
    for (const auto& [key, value] : d.get_ref<const Json::object_t&>()) {
        const auto found = WidgetKind::all().find(key);
        if (found == WidgetKind::all().end()) continue;
        // Only the kind under "" counts as not chosen yet; a second word that names a kind is an
        // error.
        if (!kind->name.empty()) throw ContentError("is it a " + kind->name + " or a " + key + "?");
        kind = &found->second;
        title = key + (d.contains("name") ? " '" + d["name"].get<std::string>() + "'" : " " + value.dump());
    }
    return *kind;
}

/// Of a list, map or vector.
static const ValueType& elementOf(const ValueType& type) { return type.element ? *type.element : ValueTypeOf<float>::value; }

static void readProperty(Blueprint& b, const std::string& key, const Json& value, const DataScope& scope, const Theme& theme) {
    const Fields::Field& field = fieldNamed(b.kind->fields(), key);
    if (Binding::isOne(value)) {
        b.bindings.emplace_back(field.offset, *field.type, value, scope);
        if (key == "label" || key == "tip") b.bindings.back().read();
        return;
    }
    Json fixed = value;
    if (value.is_structured()) {
        size_t i = 0;
        for (auto it = fixed.begin(); it != fixed.end(); ++it, ++i) {
            if (!Binding::isOne(*it)) continue;
            b.bindings.push_back(
                Binding(field.offset, elementOf(*field.type), *it, scope).into(*field.type, i, value.is_object() ? it.key() : ""));
            *it = elementOf(*field.type).kind == ValueType::Kind::Text ? Json("") : Json(0);
        }
    }
    // A mark still here was neither given nor has a default.
    if (fixed.is_string() && fixed.get_ref<const std::string&>().starts_with('@'))
        throw ContentError("there is no parameter '" + fixed.get<std::string>() + "'");
    readValue(*field.type, reinterpret_cast<char*>(b.example.get()) + field.offset, fixed,
              [&](const std::string& name) { return theme.space(name); });
}

/// The names of fields that a list is chosen, sorted and filtered by.
static void checkRows(const Blueprint& b) {
    const Widget& w = *b.example;
    // A leading '-' is not part of the name: starts_with() gives 1, and substr() skips it.
    std::vector<std::string> names{w.by, w.sort.substr(w.sort.starts_with('-'))};
    for (const auto& [field, unused] : w.filter) names.push_back(field);
    const ValueType& item = *b.each->type().element;
    for (const std::string& name : names) {
        if (name.empty()) continue;
        if (item.kind != ValueType::Kind::Record) throw ContentError("its items have no fields, so none is '" + name + "'");
        fieldNamed(item.fields(), name);
    }
}

std::unique_ptr<Blueprint> ScreenTemplates::read(const Json& description, const DataScope& outer, std::string place,
                                                 Reading& reading) const {
    auto b = std::make_unique<Blueprint>();
    std::string title = "a widget", now;
    Json d;
    DataScope scope = outer;
    try {
        d = resolved(description, place);
        // Parameters that nobody gave get their defaults now, after all templates are merged.
        const Json params = d.value("params", Json::object());
        d.erase("params");
        d = filled(d, params);
        b->kind = &kindOf(d, title);
        b->example = b->kind->make();
        // Before the other keys, because their paths start in the scope it opens, while its own
        // path starts in the outer one. An optional is opened, so that names are looked up in the
        // record inside.
        if (d.contains("data")) {
            now = "data";
            b->data.emplace(d["data"].get<std::string>(), outer);
            const ValueType& type = b->data->type();
            scope = {type.kind == ValueType::Kind::Optional ? type.element : &type, nullptr, &outer};
        }
        for (const auto& [key, value] : d.get_ref<const Json::object_t&>()) {
            // Names the key at work for the error message.
            now = key;
            if (key == "each") b->each.emplace(value.get<std::string>(), scope);
            else if (key == "set") {
                const std::string text = value;
                const size_t equals = text.find('=');
                // "page=Turrets" sets the model's page to Turrets; for an enum the word is checked
                // at once.
                b->set.emplace(text.substr(0, equals), scope);
                b->setTo = text.substr(equals + 1);
                if (b->set->type().enumText) enumValue(b->set->type().enumText(), b->setTo);
            } else if (key != "children" && key != "item" && key != "data") readProperty(*b, key, value, scope, reading.kit.theme);
        }
        now.clear();
        if (b->each && (b->each->type().kind != ValueType::Kind::List || !d.contains("item")))
            throw ContentError("'each' wants a list and an 'item'");
        if (b->each) checkRows(*b);
        // The kit is lent for check() and changed() alone; build() gives each widget its own.
        b->example->kit = &reading.kit;
        b->example->check(*b);
        b->example->changed();
        b->example->kit = nullptr;
        b->place = place + ", " + title;
        for (const std::string* event : {&b->example->tap, &b->example->change}) {
            if (event->empty()) continue;
            reading.sends.push_back({*event, b->place, {}});
            // Each event is kept with the types in sight where it is sent, innermost first.
            for (const DataScope* s = &scope; s; s = s->outer) reading.sends.back().records.push_back(s->type);
        }
    } catch (const std::exception& e) {
        throw ContentError(place + ", " + title + (now.empty() ? "" : ", " + now) + ": " + e.what());
    }
    // Outside the try, so that an error from further down gets its place once and not again at
    // every level.
    if (b->each) b->item = read(d["item"], {b->each->type().element, nullptr, &scope}, place, reading);
    if (d.contains("children"))
        for (const Json& c : d["children"]) b->children.push_back(read(c, scope, place, reading));
    return b;
}

const ScreenTemplates::Ready& ScreenTemplates::ready(const std::string& name, const ValueType& model, Kit& kit) {
    // The model's type is part of the key, because the paths inside hold offsets that fit that
    // type alone.
    Ready& ready = known[{name, &model}];
    if (ready.root) return ready;
    // An earlier attempt that threw may have left some; without a root the screen is read again.
    ready.sends.clear();
    Reading reading{kit, ready.sends};
    ready.root = read({{"use", name}}, {&model, nullptr, nullptr}, "interface", reading);
    return ready;
}
}  // namespace ui
