#pragma once

#include <map>
#include <memory>

#include "engine/interface/templates/binding.h"

namespace ui {

class Widget;
class WrittenScreens;
struct Kit;
struct WidgetKind;

/// A template that was read for one type of model: every name in it is known to be right. Widgets are copies of it.
class Blueprint {
public:
    Blueprint();
    ~Blueprint();
    std::unique_ptr<Widget> build(Kit& kit, Widget* parent) const;
    /// Whether the model fills this property of the example.
    bool follows(const void* property) const;

    /// File, template and widget, for messages.
    std::string place;
    const WidgetKind* kind = nullptr;
    /// It has all properties that never change.
    std::unique_ptr<Widget> example;
    std::vector<Binding> bindings;
    /// "data": the record that its children see.
    std::optional<ModelPath> data;
    /// "each": the list that it repeats over.
    std::optional<ModelPath> each;
    /// "set": what a tap writes, and the value that it writes there.
    std::optional<ModelPath> set;
    std::string setTo;
    /// What a row of a list is made from.
    std::unique_ptr<Blueprint> item;
    /// What stands above each section of a list.
    std::unique_ptr<Blueprint> header;
    std::vector<std::unique_ptr<Blueprint>> children;
};

/// The JSON files that describe the screens, in resources/Interface/screens. A template may "use" another one: its
/// "params" are filled in (@name), other properties replace, "parts" changes named widgets inside, "add" appends
/// children. What stands under "touch" counts on a touchscreen only.
class ScreenTemplates {
public:
    explicit ScreenTemplates(bool touch);
    ~ScreenTemplates();

    /// An event that a controller has to listen to, and the records that it can bring along, the innermost first.
    struct Sends {
        std::string event, place;
        std::vector<const ValueType*> records;
    };
    /// A template for one type of model.
    struct Ready {
        std::unique_ptr<Blueprint> root;
        std::vector<Sends> sends;
        /// "modal": panels below it get no touches and no keys. "layer": higher ones lie on top.
        bool isModal = false;
        int layer = 0;
    };
    /// Reads it the first time. Throws when a name is wrong, and says file, widget and name.
    const Ready& ready(const std::string& name, const ValueType& model, Kit& kit);
    /// Adds a template that has no file.
    void add(const std::string& name, const std::string& json);

private:
    struct Reader;
    std::unique_ptr<WrittenScreens> screens;
    std::map<std::pair<std::string, const ValueType*>, Ready> known;
};

}  // namespace ui
