#pragma once

#include "engine/interface/interface.h"
#include "engine/interface/screen.h"
#include "engine/interface/widgets/widget.h"

namespace ui {

/// The three small panels that any screen may need: a question, the options of a drop-down, an explanation.
class Popups {
public:
    explicit Popups(Interface& interface);
    void update();

    void ask(const Owner& owner, Question question, std::function<void(int answer)> then);
    /// Opens the pop-up behind a link; false when there is none. A link in a pop-up belongs to who asked for that one.
    bool explain(const Owner& owner, const std::string& link);
    /// Opens a list beside the widget. `then` gets the number of the option, unless the player wants none.
    void choose(Widget& from, const std::vector<std::string>& options, int chosen, std::function<void(int)> then);
    /// Explains the widget with its `tip`, until the next call of `hideTip`. It hides no other row of a list.
    void showTip(const Widget& widget);
    void hideTip() { tip.hide(); }

private:
    struct Answer {
        std::string text, key;
        int number = 0;
        bool isLast = false;
        void fields(Fields& f) {
            f("text", text);
            f("key", key);
            f("number", number);
            f("isLast", isLast);
        }
    };
    struct AskModel {
        std::string title, text, picture, nextPicture, icon;
        std::vector<std::string> values;
        Vector2 size, pictureSize;
        /// How large the part of the text is that is in sight.
        Vector2 textSize;
        /// One for each page, if there are several: its colour.
        std::vector<std::string> dots;
        bool hasPrevious = false, hasNext = false;
        /// It only tells something: a press beside it is enough.
        bool isNotice = false;
        std::vector<Answer> answers;
        void fields(Fields& f);
    };
    struct Option {
        std::string text;
        int number = 0;
        bool isChosen = false;
        void fields(Fields& f) {
            f("text", text);
            f("number", number);
            f("isChosen", isChosen);
        }
    };
    struct OptionsModel {
        Vector2 at, size;
        std::vector<Option> options;
        void fields(Fields& f) {
            f("at", at);
            f("size", size);
            f("options", options);
        }
    };
    struct TipModel {
        Vector2 at;
        std::string text;
        void fields(Fields& f) {
            f("at", at);
            f("text", text);
        }
    };
    struct Asked {
        Handle<Owner> owner;
        Question question;
        std::function<void(int answer)> then;
        /// How many screens had been shown when it was asked.
        unsigned shownBefore = 0;
        size_t page = 0;
    };
    bool waits(const Asked& question) const;
    /// The question on the screen waits among the others again.
    void putBack();
    void showPage();
    void leaf(int pages);
    void answer(int number);
    void closeOptions();
    enum class Side { Under, Right, Over };
    Vector2 placeBeside(const Box& box, Vector2 size, Side side = Side::Under) const;

    Interface& interface;
    ScreenOf<AskModel> question{"Ask"};
    ScreenOf<OptionsModel> options{"Options"};
    ScreenOf<TipModel> tip{"Tip"};
    std::vector<Asked> asked;
    /// The question that is on the screen.
    std::optional<Asked> shown;
    Handle<Widget> dropDown;
    std::function<void(int)> thenChoose;
};

}  // namespace ui
