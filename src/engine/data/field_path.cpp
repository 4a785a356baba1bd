/*
 * Looks up each part of a dotted name in the tables of fields once, in the constructor, and keeps
 * the offsets, which `in` then adds up for whatever record it is given.
 */
#include "engine/data/field_path.h"

#include <stdexcept>

FieldPath::FieldPath(const ValueType& record, std::string_view names) : end(&record) {
    for (size_t from = 0, dot = 0; dot != names.npos; from = dot + 1) {
        dot = names.find('.', from);
        // An optional is opened only when another name follows; one at the end of the path stays
        // closed, and `in` points at the optional itself.
        const ValueType* optional = end->kind == ValueType::Kind::Optional ? end : nullptr;
        if (optional) end = end->element;
        if (!end->fields)
            throw std::runtime_error("nothing is inside '" + std::string(names.substr(0, from - 1)) + "'");
        const Fields::Field& field = end->fields().named(std::string(names.substr(from, dot - from)));
        steps.push_back({optional, field.offset});
        end = field.type;
    }
}

void* FieldPath::in(const void* record) const {
    auto* at = static_cast<char*>(const_cast<void*>(record));
    for (const Step& step : steps) {
        if (at && step.optional) at = static_cast<char*>(insideOf(*step.optional, at));
        if (!at) return nullptr;
        at += step.offset;
    }
    return at;
}
