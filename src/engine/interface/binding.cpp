/*
 * Ties widget properties to model data through type tables and byte offsets. A ModelPath turns a
 * dotted name into a number of scopes to go outwards and a list of offsets, using types alone;
 * in() walks the same way over real data. A Binding parses its pattern when it is made, so that
 * wrong names and formats throw then. Afterwards stamp() sums up the values it depends on, apply()
 * sets the property from them, and write() takes a control's value back. Scopes passed later must
 * nest like those it was made with.
 */
#include "engine/interface/binding.h"

#include <algorithm>
#include <cmath>

namespace ui {
using Kind = ValueType::Kind;

ModelPath::ModelPath(std::string_view names, const DataScope& scope) {
    std::vector<std::string> known;
    if (names == "this") {
        end = scope.type;
        return;
    }
    const std::string_view first = names.substr(0, names.find('.'));
    // The nearest record with the first name wins. Scopes of other kinds are passed over but still
    // counted, because in() counts them too.
    for (const DataScope* s = &scope; s; s = s->outer, ++outwards) {
        if (s->type->kind != Kind::Record) continue;
        const auto& fields = s->type->fields().list();
        for (const Fields::Field& f : fields) known.push_back(f.name);
        if (std::none_of(fields.begin(), fields.end(), [&](auto& f) { return f.name == first; })) continue;
        end = s->type;
        for (std::string_view rest = names; !rest.empty();) {
            const size_t dot = rest.find('.');
            // An optional is opened when the path goes on behind it. For "flagship.hull" with an
            // optional flagship, the second step carries the optional; one at the path's end stays
            // closed and is the type itself.
            const ValueType* optional = end->kind == Kind::Optional ? end : nullptr;
            if (optional) end = end->element;
            if (end->kind != Kind::Record) throw ContentError("the model's '" + std::string(names) + "' goes on where a value stands");
            const Fields::Field& field = fieldNamed(end->fields(), rest.substr(0, dot));
            steps.push_back({optional, field.offset});
            end = field.type;
            rest = dot == std::string_view::npos ? "" : rest.substr(dot + 1);
        }
        return;
    }
    throw ContentError("the model has no '" + std::string(names) + "'" + nearest(std::string(first), known));
}

void* ModelPath::in(const DataScope& scope) const {
    const DataScope* s = &scope;
    for (int i = 0; i < outwards; ++i) s = s->outer;
    void* at = s->data;
    for (const Step& step : steps) {
        if (at && step.optional) at = insideOf(*step.optional, at);
        // Checked before the offset is added, since null plus an offset would no longer look like
        // null.
        if (!at) return nullptr;
        at = static_cast<char*>(at) + step.offset;
    }
    return at;
}

std::string formatted(double n, const std::string& format) {
    char text[48];
    // Examples: .25 with "%" is 25%, 125 with ":" is 2:05, and 2.1 with "0" is 3, because that one
    // rounds up.
    if (format == "%") std::snprintf(text, sizeof text, "%.0f%%", n * 100);
    else if (format == "1") std::snprintf(text, sizeof text, "%.1f", n);
    else if (format == "+") std::snprintf(text, sizeof text, n < 0 ? "−%g" : "+%g", std::abs(n));
    else if (format == "2") std::snprintf(text, sizeof text, "%02.0f", n);
    else if (format == ":") std::snprintf(text, sizeof text, "%d:%02d", int(n) / 60, int(n) % 60);
    else if (format == "0") std::snprintf(text, sizeof text, "%.0f", std::ceil(n));
    else if (format == ",") std::snprintf(text, sizeof text, "%.0f", n);
    else if (format.empty()) std::snprintf(text, sizeof text, "%g", n);
    else throw ContentError("numbers cannot be written as '" + format + "'");
    std::string s = text;
    if (format == ",")
        for (int i = int(s.size()) - 3; i > (s[0] == '-'); i -= 3) s.insert(size_t(i), ",");
    return s;
}

bool Binding::isOne(const Json& value) {
    if (!value.is_string()) return false;
    const std::string& s = value.get_ref<const std::string&>();
    const size_t open = s.find('{');
    return (s.size() > 1 && s[0] == '$') || (open != std::string::npos && s.find('}', open) != std::string::npos);
}

Binding::Binding(size_t property, const ValueType& type, const Json& json, const DataScope& scope) : offset(property), type(&type) {
    std::string pattern = json;
    if (pattern[0] == '$') {
        pattern.erase(0, 1);
        if ((negated = pattern[0] == '!')) pattern.erase(0, 1);
        if (const size_t equals = pattern.find('='); equals != std::string::npos) {
            wanted = pattern.substr(equals + 1);
            pattern.resize(equals);
        }
        parts.push_back({"", ModelPath(pattern, scope), ""});
        const ValueType& from = parts[0].path->type();
        // The result is dropped; the call checks the word while the template is read.
        if (wanted && from.enumText) enumValue(from.enumText(), *wanted);
        // Comparing and negating yield a bool whatever the model holds, so only a plain path has
        // to match the property's type.
        if (!wanted && !negated && !converts(type, from)) throw ContentError("the model's '" + pattern + "' is of another kind");
        return;
    }
    text = true;
    if (type.kind != Kind::Text) throw ContentError("only texts can hold {values}: " + pattern);
    // "{points|,} / {most|,}" gives two parts, the second with " / " before its path. Text behind
    // the last brace becomes a part without a path.
    for (size_t i = 0; i < pattern.size();) {
        const size_t open = pattern.find('{', i), close = open == std::string::npos ? open : pattern.find('}', open);
        Part part{pattern.substr(i, close == std::string::npos ? close : open - i), {}, {}};
        if (close != std::string::npos) {
            const std::string inner = pattern.substr(open + 1, close - open - 1);
            const size_t bar = inner.find('|');
            part.path.emplace(inner.substr(0, bar), scope);
            if (bar != std::string::npos) part.format = inner.substr(bar + 1);
            // Tries the format once, so that an unknown one throws here and not while the screen
            // is shown.
            formatted(0, part.format);
        }
        parts.push_back(part);
        i = close == std::string::npos ? close : close + 1;
    }
}

Binding& Binding::into(const ValueType& list, size_t index, std::string name) {
    whole = &list;
    item = index;
    key = std::move(name);
    return *this;
}

void* Binding::target(void* widget) const {
    // For a list or vector the entry must exist already; readProperty() leaves a placeholder there
    // for it.
    void* at = static_cast<char*>(widget) + offset;
    return !whole                        ? at
           : whole->kind == Kind::Map    ? whole->add(at, &key)
           : whole->kind == Kind::Vector ? static_cast<float*>(at) + item
                                         : whole->items(at)[item].value;
}

uint64_t Binding::stamp(const DataScope& scope, const Texts& texts) const {
    // Texts begin with the version of Texts, so that they are set again when it changes.
    uint64_t stamp = type->kind == Kind::Text ? texts.version : 1;
    for (const Part& p : parts)
        if (p.path)
            if (const void* value = p.path->in(scope)) stamp = stamp * 31 + stampOf(p.path->type(), value);
    return stamp;
}

void Binding::apply(const DataScope& scope, void* widget, const Texts& texts) const {
    void* to = target(widget);
    if (text) {
        // `out` gathers the words as shown, `key` the same pieces untranslated. If Texts knows the
        // whole key, the key itself goes into the property.
        std::string &out = *static_cast<std::string*>(to), key;
        out.clear();
        for (const Part& p : parts) {
            out += p.before, key += p.before;
            const void* value = p.path ? p.path->in(scope) : nullptr;
            if (!value) continue;
            const ValueType& from = p.path->type();
            const bool number = from.kind == Kind::Real || from.kind == Kind::Integer;
            const std::string piece = number ? formatted(numberOf(from, value), p.format) : textOf(from, value);
            out += words && !number ? texts.of(piece) : piece;
            key += piece;
        }
        if (words && texts.has(key)) out = key;
        return;
    }
    const ModelPath& path = *parts[0].path;
    const void* value = path.in(scope);
    if (wanted || negated) {
        // A missing value counts as false, so "$!alert" is true without one.
        const bool is = value && (wanted ? textOf(path.type(), value) == *wanted : isSet(path.type(), value));
        convert(*type, to, ValueTypeOf<bool>::value, std::array{is != negated}.data());
    } else if (value) {
        convert(*type, to, path.type(), value);
    } else if (type->kind == Kind::Text) {
        // Without a value the property is reset, or it would go on showing the last one.
        static_cast<std::string*>(to)->clear();
    } else if (type->setInteger) {
        type->setInteger(to, 0);
    } else if (type->setReal) {
        type->setReal(to, 0);
    }
}

bool Binding::write(const DataScope& scope, const void* widget, const void* property) const {
    // Only a plain "$path" can be turned round; a text, comparison or negation does not tell what
    // the model should hold.
    if (text || negated || wanted || whole || !sets(widget, property)) return false;
    if (void* value = parts[0].path->in(scope)) convert(parts[0].path->type(), value, *type, property);
    return true;
}
}  // namespace ui
