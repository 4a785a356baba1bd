#pragma once

#include "engine/interface/widget.h"

namespace ui {
/// A template that was read for one type of model: every name in it is known to be right. Widgets are copies of it.
class Blueprint {
public:
    std::unique_ptr<Widget> build(Kit&, Widget* parent) const;
    /// Whether the model fills this property of the example.
    bool follows(const void* property) const;

    /// An event that a controller has to listen to, and the records that it can bring along, the innermost first.
    struct Sends {
        std::string event, place;
        std::vector<const ValueType*> records;
    };

    /// File, template and widget, for messages.
    std::string place;
    const WidgetKind* kind = nullptr;
    /// It has all properties that never change.
    std::unique_ptr<Widget> example;
    std::vector<Binding> bindings;
    /// "data": the record that its children see; "each": the list it repeats over; "set": what a tap writes.
    std::optional<ModelPath> data, each, set;
    Json setTo;
    std::unique_ptr<Blueprint> item;
    std::vector<std::unique_ptr<Blueprint>> children;
};

/// The JSON files that describe the screens. A template may "use" another one: its "params" are filled in (@name), other
/// properties replace, "parts" changes named widgets inside, "add" appends children. A "touch" block counts on phones only.
class ScreenTemplates {
public:
    ScreenTemplates(std::string variant);
    /// A template for one type of model, with all events in it.
    struct Ready {
        std::unique_ptr<Blueprint> root;
        std::vector<Blueprint::Sends> sends;
    };
    /// Reads it the first time. Throws when a name is wrong, and says file, widget and name.
    const Ready& ready(const std::string& name, const ValueType& model, Kit&);
    std::vector<std::string> names() const;
    /// Adds one that has no file.
    void add(const std::string& name, const std::string& json);

private:
    struct Source {
        std::string file;
        Json json;
    };
    struct Reading {
        Kit& kit;
        std::vector<Blueprint::Sends>& sends;
    };
    Json resolved(const Json&, std::string& place) const;
    std::unique_ptr<Blueprint> read(const Json&, const DataScope&, std::string place, Reading&) const;
    std::map<std::string, Source> all;
    std::map<std::pair<std::string, const ValueType*>, Ready> known;
    std::string variant;
};
}  // namespace ui
