/*
 * Widens the short forms that people write into the full JSON that the type asks for, then hands
 * it to readValue().
 */
#include "engine/interface/templates/written.h"

namespace ui {

using Kind = ValueType::Kind;

/// What people have written, with all that they have left out.
static Json complete(const ValueType& type, const Json& json, const NamedNumbers& named) {
    // Any word but the empty one counts as true.
    if (type.kind == Kind::Boolean && json.is_string()) return json != "";
    if (type.kind == Kind::Real && json.is_string() && named) return named(json.get<std::string>());
    if (type.kind == Kind::Vector || type.kind == Kind::List) {
        Json given = json.is_array() ? json : Json::array({json}), all = Json::array();
        bool isVector = type.kind == Kind::Vector;
        // Numbers are repeated only when they divide the vector evenly. Three for four floats, or
        // none at all, go on unchanged to readValue().
        if (isVector && (given.empty() || type.floats % int(given.size()))) return json;
        const ValueType& element = isVector ? ValueTypeOf<float>::value : *type.element;
        size_t count = isVector ? size_t(type.floats) : given.size();
        // For four floats a single 8 gives 8, 8, 8, 8. A list keeps its length, so here the
        // remainder changes nothing.
        for (size_t i = 0; i < count; ++i)
            all.push_back(complete(element, given[i % given.size()], named));  // [16, 8] also fills four sides
        return all;
    }
    if ((type.kind == Kind::Map || type.kind == Kind::Record) && json.is_object()) {
        Json all = json;
        for (auto& [name, value] : all.get_ref<Json::object_t&>()) {
            // Names that are neither a field nor in a type with elements keep their value, and
            // readValue() gets them as written.
            const Fields::Field* field = type.fields ? type.fields().find(name) : nullptr;
            if (field || type.element) value = complete(field ? *field->type : *type.element, value, named);
        }
        return all;
    }
    return json;
}

void readWritten(const ValueType& type, void* value, const Json& json, const NamedNumbers& named) {
    readValue(type, value, complete(type, json, named));
}

}  // namespace ui
