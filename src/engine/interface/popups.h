#pragma once

#include <deque>

#include "engine/interface/interface.h"
#include "engine/interface/screen.h"
#include "engine/interface/widget.h"

namespace ui {

/// The three small panels that any screen may need: a question, the options of a drop-down, an explanation.
class Popups {
public:
    explicit Popups(Interface& interface);
    void update();

    void ask(const Owner& owner, Question question, std::function<void(int answer)> then);
    /// Opens a list beside the widget. `then` gets the number of the option, unless the player wants none.
    void choose(Widget& from, const std::vector<std::string>& options, int chosen, std::function<void(int)> then);
    /// Explains what is at this place, until the next call of `hideTip`.
    void showTip(const std::string& text, const Box& beside);
    void hideTip() { tip.hide(); }

private:
    struct Answer {
        std::string text, key;
        int number = 0;
        bool isLast = false;
        void fields(Fields& f) { f("text", text), f("key", key), f("number", number), f("isLast", isLast); }
    };
    struct AskModel {
        std::string title, text;
        std::vector<std::string> values;
        std::vector<Answer> answers;
        void fields(Fields& f) { f("title", title), f("text", text), f("values", values), f("answers", answers); }
    };
    struct Option {
        std::string text;
        int number = 0;
        bool isChosen = false;
        void fields(Fields& f) { f("text", text), f("number", number), f("isChosen", isChosen); }
    };
    struct OptionsModel {
        Vector2 at, size;
        std::vector<Option> options;
        void fields(Fields& f) { f("at", at), f("size", size), f("options", options); }
    };
    struct TipModel {
        Vector2 at;
        std::string text;
        void fields(Fields& f) { f("at", at), f("text", text); }
    };
    struct Asked {
        Handle<Owner> owner;
        Question question;
        std::function<void(int answer)> then;
    };
    void answer(int number);
    void closeOptions();
    Vector2 placeBeside(const Box& box, Vector2 size) const;

    Interface& interface;
    ScreenOf<AskModel> question{"Ask"};
    ScreenOf<OptionsModel> options{"Options"};
    ScreenOf<TipModel> tip{"Tip"};
    std::deque<Asked> asked;  // the first one is on the screen
    Handle<Widget> dropDown;
    std::function<void(int)> thenChoose;
};

}  // namespace ui
