/*
 * Loads the templates of all screens and merges a template with the ones it uses. inherited()
 * follows "use" down to the innermost template and lays each user's changes over the result on the
 * way back; resolved() then fills in the defaults of parameters that nobody gave. Only the widget
 * itself is merged: a child with its own "use" keeps it until that child is resolved in turn.
 */
#include "engine/interface/templates/written_screens.h"

#include "engine/files/resources.h"
#include "engine/interface/templates/written.h"

namespace ui {

WrittenScreens::WrittenScreens(bool touch) : touch(touch) {
    for (const std::string& path : resources::list("Interface/screens", ".json")) {
        std::string file = path.substr(path.rfind('/') + 1);
        try {
            Json json = parseJson(resources::require(path));
            for (auto& [name, screen] : json.items()) {
                // emplace() leaves an existing entry alone, so `entry` is then the earlier
                // template and its file can be named.
                auto [entry, isNew] = all.emplace(name, Source{file, screen});
                if (!isNew) throw std::runtime_error("there is another '" + name + "' in " + entry->second.file);
            }
        } catch (const std::exception& e) {
            throw DataError(file, e.what());
        }
    }
}

// Unlike the constructor, this replaces a template of the same name. The name also stands in for
// the file in messages.
void WrittenScreens::add(const std::string& name, const std::string& json) { all[name] = {name, parseJson(json)}; }

// Declared ahead because change() and changePart() call each other: a part may bring "parts" of
// its own.
static void change(Json& base, Json by);

/// Changes all parts of that name, however deep. False when there is none.
static bool changePart(Json& node, const std::string& name, const Json& by) {
    bool found = false;
    if (node.is_array()) {
        // The result is joined with |=, which does not stop at the first hit, so each element is
        // visited and all parts of that name change.
        for (Json& element : node) found |= changePart(element, name, by);
        return found;
    }
    if (node.value("name", "") == name) {
        change(node, by);
        found = true;
    }
    for (const char* key : {"children", "item", "header"})
        if (node.contains(key)) found |= changePart(node[key], name, by);
    return found;
}

// `by` is a copy, so its values can be moved out. "parts" and "add" work on what is in `base`; any
// other key replaces the whole value there.
static void change(Json& base, Json by) {
    for (auto& [key, value] : by.get_ref<Json::object_t&>()) {
        if (key == "parts") {
            for (auto& [name, part] : value.items())
                if (!changePart(base, name, part)) throw std::runtime_error("there is no part '" + name + "'");
        } else if (key == "add") {
            for (Json& child : value) base["children"].push_back(std::move(child));
        } else {
            base[key] = std::move(value);
        }
    }
}

/// Puts the values of parameters in: "@text" alone may become anything, inside a text it becomes words.
static void fill(Json& json, const Json& params) {
    if (params.empty()) return;
    if (json.is_structured()) {
        for (Json& value : json) fill(value, params);
        return;
    }
    if (!json.is_string() || json.get_ref<const std::string&>().find('@') == std::string::npos) return;
    std::string text = json;
    for (auto& [name, value] : params.items()) {
        std::string mark = '@' + name;
        // A text that is nothing but the mark takes the value with its type, so "@count" can
        // become the number 3, while "Buy @count" becomes the text "Buy 3".
        if (text == mark) {
            json = value;
            return;
        }
        for (size_t at = text.find(mark); at != text.npos; at = text.find(mark, at)) {
            size_t end = at + mark.size();
            bool isLonger =
                end < text.size() && std::isalnum(static_cast<unsigned char>(text[end]));  // @text in @textColour
            std::string word = isLonger ? mark : value.is_string() ? value.get<std::string>() : value.dump();
            text.replace(at, mark.size(), word);
            // Goes on behind the inserted word, so a value that contains its own mark is not
            // filled again and a longer name is stepped over.
            at += word.size();
        }
    }
    json = text;
}

Json WrittenScreens::resolved(const Json& written, std::string& place) const {
    // What is left in "params" by now are defaults. They are taken out before filling, so that
    // they do not end up as a property.
    Json json = inherited(written, place), params = json.value("params", Json::object());
    json.erase("params");
    fill(json, params);
    return json;
}

Json WrittenScreens::inherited(const Json& written, std::string& place) const {
    Json base = Json::object(), own = written;
    if (written.contains("use")) {
        const Source& source = named(all, written["use"].get<std::string>(), "template");
        if (!place.empty()) place += " > ";
        place += source.file + ", " + written["use"].get<std::string>();
        base = inherited(source.json, place);
        // With the parameters {"text": "Hi"} and a user that says "text": "Bye", `given` gets
        // "Bye", and "text" leaves both `own` and `open`. It is then a parameter's value and no
        // longer a property.
        Json params = base.value("params", Json::object()), open = params, given = Json::object();
        for (auto& [key, value] : params.items())
            if (own.contains(key)) {
                given[key] = own[key];
                own.erase(key);
                open.erase(key);
            }
        base.erase("params");
        // Filled before `own` is laid over it, so an "@text" that the user writes is not taken for
        // the inner template's parameter. It waits for the user's own.
        fill(base, given);
        if (own.contains("params")) open.update(own["params"]);
        own["params"] = open;  // what was not given can be given further out
        own.erase("use");
    }
    change(base, std::move(own));
    // Done at every level after the user's changes, so "touch" wins over them. It is copied
    // because change() alters `base` while reading it.
    if (touch && base.contains("touch")) change(base, Json(base["touch"]));
    base.erase("touch");
    return base;
}

}  // namespace ui
