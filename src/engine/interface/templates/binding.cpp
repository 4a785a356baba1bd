/*
 * Ties one widget property to a value of the model. The constructors work on types alone: they
 * parse the pattern, find the path and throw when something does not fit, before there is any
 * data. Later stamp() condenses the current values into a number, apply() converts them into the
 * widget and write() takes a control's value back. A ModelPath keeps no scope, just how many to
 * step outwards, so scopes passed later must be nested like the one it was made with.
 */
#include "engine/interface/templates/binding.h"

#include <stdexcept>

#include "engine/base/nearest.h"
#include "engine/interface/values.h"

namespace ui {

using Kind = ValueType::Kind;

ModelPath::ModelPath(const std::string& names, const DataScope& scope) {
    if (names == "this") {
        whole = scope.type;
        return;
    }
    std::string first = names.substr(0, names.find('.'));
    std::vector<std::string> known;
    // The innermost scope that knows the first name wins. A scope without fields is skipped but
    // still counted in `outwards`, because in() steps through it as well.
    for (const DataScope* s = &scope; s; s = s->outer, ++outwards) {
        if (!s->type->fields) continue;
        const Fields& fields = s->type->fields();
        if (fields.find(first)) {
            path.emplace(*s->type, names);
            return;
        }
        for (std::string& name : fields.names()) known.push_back(std::move(name));
    }
    throw std::runtime_error("the model has no '" + names + "'" + nearest(first, known));
}

void* ModelPath::in(const DataScope& scope) const {
    const DataScope* s = &scope;
    for (int i = 0; i < outwards; ++i) s = s->outer;
    return path && s->data ? path->in(s->data) : s->data;
}

bool Binding::isOne(const std::string& text) {
    size_t open = text.find('{');
    return (text.size() > 1 && text[0] == '$') || (open != text.npos && text.find('}', open) != text.npos);
}

Binding::Binding(const Fields::Field& property, const std::string& pattern, const DataScope& scope)
    : property(&property), type(property.type) {
    if (pattern[0] == '$') readQuestion(pattern.substr(1), scope);
    else readText(pattern, scope);
}

// Describes the property as if it were a single entry, so that the pattern is checked against the
// entry's type. Without an element type, entries are floats.
static Fields::Field entryOf(const Fields::Field& whole) {
    Fields::Field entry = whole;
    entry.type = whole.type->element ? whole.type->element : &ValueTypeOf<float>::value;
    return entry;
}

Binding::Binding(const Fields::Field& whole, size_t item, std::string key, const std::string& pattern,
                 const DataScope& scope)
    : Binding(entryOf(whole), pattern, scope) {
    // Until here `property` points at the temporary from entryOf(), which is gone by now. `type`
    // was copied out of it and stays the entry's type.
    property = &whole;
    isEntry = true;
    this->item = item;
    this->key = std::move(key);
}

void Binding::readQuestion(std::string pattern, const DataScope& scope) {
    // The '!' is taken off first, then what follows '=': "$!page=Turrets" leaves the path "page",
    // with `wanted` as "Turrets" and `isNegated` set.
    if ((isNegated = pattern[0] == '!')) pattern.erase(0, 1);
    if (size_t equals = pattern.find('='); equals != pattern.npos) {
        wanted = pattern.substr(equals + 1);
        pattern.resize(equals);
    }
    parts.push_back({"", ModelPath(pattern, scope), ""});
    const ValueType& from = parts[0].value->type();
    if (wanted && from.enumText) enumValue(from.enumText(), *wanted);
    // Only a plain value has to convert to the property. The other forms answer with a bool,
    // whatever the model's type is.
    if (!wanted && !isNegated && !converts(*type, from))
        throw std::runtime_error("the model's '" + pattern + "' is of another kind");
}

void Binding::readText(const std::string& pattern, const DataScope& scope) {
    if (type->kind != Kind::Text) throw std::runtime_error("only texts can hold {values}: " + pattern);
    isText = true;
    // "{points|,} / {most|,}" becomes two parts, the second with " / " before it. Words after the
    // last value, or a rest with an unclosed '{', become a part without a value.
    for (size_t from = 0; from < pattern.size();) {
        size_t open = pattern.find('{', from), close = open == pattern.npos ? open : pattern.find('}', open);
        if (close == pattern.npos) return void(parts.push_back({pattern.substr(from), {}, {}}));
        std::string inside = pattern.substr(open + 1, close - open - 1);
        size_t bar = inside.find('|');
        parts.push_back({pattern.substr(from, open - from), ModelPath(inside.substr(0, bar), scope),
                         bar == inside.npos ? "" : inside.substr(bar + 1)});
        formatted(0, parts.back().format);  // throws when there is no such format
        from = close + 1;
    }
}

uint64_t Binding::stamp(const DataScope& scope, const Texts& texts) const {
    // Texts start from the version of the texts, so they are set again when that changes and the
    // model does not. An empty optional adds nothing.
    uint64_t stamp = type->kind == Kind::Text ? texts.version : 1;
    for (const Part& part : parts)
        if (void* value = part.value ? part.value->in(scope) : nullptr)
            stamp = stamp * 31 + stampOf(part.value->type(), value);
    return stamp;
}

// A list entry must already be there: the example was read with a placeholder in its place, and
// build() copies that into the widget.
void* Binding::target(void* widget) const {
    void* whole = property->in(widget);
    if (!isEntry) return whole;
    if (property->type->kind == Kind::Map) return property->type->add(whole, &key);
    if (property->type->kind == Kind::Vector) return static_cast<float*>(whole) + item;
    return property->type->items(whole)[item].value;
}

std::string Binding::text(const DataScope& scope, const Texts& texts) const {
    // `asKey` collects the raw pieces beside the shown ones. With "ship_{kind}" and the kind
    // "scout", a known key "ship_scout" is returned as it stands, instead of "ship_" and the text
    // for "scout".
    std::string written, asKey;
    for (const Part& part : parts) {
        written += part.before;
        asKey += part.before;
        void* value = part.value ? part.value->in(scope) : nullptr;
        if (!value) continue;
        const ValueType& from = part.value->type();
        bool isNumber = from.kind == Kind::Real || from.kind == Kind::Integer;
        std::string piece = isNumber ? formatted(numberOf(from, value), part.format) : textOf(from, value);
        written += isWords && !isNumber ? texts.of(piece) : piece;
        asKey += piece;
    }
    return isWords && texts.has(asKey) ? asKey : written;
}

void Binding::apply(const DataScope& scope, void* widget, const Texts& texts) const {
    void* to = target(widget);
    if (isText) {
        *static_cast<std::string*>(to) = text(scope, texts);
        return;
    }
    const ModelPath& path = *parts[0].value;
    void* value = path.in(scope);
    if (wanted || isNegated) {
        // A missing value counts as no, so "$!alert" gives true when there is nothing at the end
        // of the path.
        bool is = value && (wanted ? textOf(path.type(), value) == *wanted : !isBlank(path.type(), value));
        is = is != isNegated;
        convert(*type, to, ValueTypeOf<bool>::value, &is);
    } else if (value) {
        convert(*type, to, path.type(), value);
    } else {
        makeBlank(*type, to);
    }
}

bool Binding::write(const DataScope& scope, const void* widget, const void* value) const {
    if (isText || isNegated || wanted || isEntry || !sets(widget, value)) return false;
    const ModelPath& path = *parts[0].value;
    // With an empty optional on the way nothing is written, but the answer is still true: this was
    // the right binding.
    if (void* to = path.in(scope)) convert(path.type(), to, *type, value);
    return true;
}

}  // namespace ui
