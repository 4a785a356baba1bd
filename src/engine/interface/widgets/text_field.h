#pragma once

#include "engine/interface/widgets/widget.h"

namespace ui {

/// "input": what the player writes. It knows selection and clipboard; what an input method is still composing is
/// underlined, and not yet part of the text. Escape takes back what was written since it got the focus.
class TextField : public Widget {
public:
    void fields(Fields& f) override;
    void changed() override;
    std::vector<const std::string*> events() const override { return {&tap, &change, &done}; }
    Vector2 content(float width) override;
    void step(float seconds) override;
    void draw(Painter& painter, State state) override;

    bool reacts() const override { return true; }
    bool takesDrag() const override;
    void press(Vector2 at) override;
    void drag(Vector2 from, Vector2 to) override;
    bool keyDown(const std::string& key) override;
    void focusLost() override;
    bool takesText() const override { return true; }
    void type(const std::string& written) override;
    void compose(const std::string& written) override;

    std::string text;
    /// Shown while there is no text.
    std::string hint;
    std::string style = "body";
    /// The longest text, in characters.
    int most = 40;
    /// Enter begins a new line. It becomes as high as its text: in a scroll view there is room for any.
    bool hasLines = false;
    /// An event: the player has finished writing. It comes before that of the button which took the focus away.
    std::string done;

private:
    size_t before(size_t place) const;
    size_t behind(size_t place) const;
    size_t wordEnd(size_t place, bool backwards) const;
    size_t placeAt(Vector2 point) const;
    std::pair<size_t, size_t> selection() const { return std::minmax(caret, selectedFrom); }
    void moveCaret(size_t to, bool select);
    void replace(size_t from, size_t to, const std::string& by);
    TextBlock laidOut() const;
    /// Where the text begins. A long line moves so that the caret stays in sight.
    Vector2 corner(const TextBlock& block, Vector2 caretAt) const;

    /// Places in the text, in bytes. What lies between them is selected.
    size_t caret = 0, selectedFrom = 0;
    std::string composing, atFocus;
    bool isEditing = false;
    float blink = 0;
};

}  // namespace ui
