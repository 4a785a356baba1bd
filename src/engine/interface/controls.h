#pragma once

#include "engine/interface/widget.h"

namespace ui {
/// "slider": moves its parts "Fill" and "Knob"; their look is the template's.
class Slider : public Widget {
public:
    void fields(Fields&) override;
    void changed() override;
    bool reacts() const override { return true; }
    bool takesDrag() const override { return true; }
    void press(Vector2 to) override { drag(to, to); }
    void drag(Vector2 from, Vector2 to) override;
    bool keyDown(const std::string&) override;

    float value = 0, from = 0, to = 1;
    /// The values between which it jumps; 0 for none.
    float step = 0;

private:
    void choose(float wanted);
};

/// "toggle": yes or no; a tap turns it over. Its part "Knob" slides.
class Toggle : public Widget {
public:
    void fields(Fields&) override;
    void changed() override { Widget::changed(), selected = on; }
    bool reacts() const override { return true; }
    void step(float) override;
    void renew() override { Widget::renew(), shown = -1; }

    bool on = false;

private:
    void tapped() override { on = !on, changed(), tell(&on); }
    float shown = -1;
};

/// "choice": a drop-down. Its value is a number in the list of options, which are texts or keys.
class Choice : public Widget {
public:
    void fields(Fields&) override;
    void changed() override;
    bool reacts() const override { return true; }
    bool keyDown(const std::string&) override;

    int value = 0;
    std::vector<std::string> options;

private:
    void tapped() override;
    void choose(int option);
};

/// "input": one line of text. What an input method is still composing is underlined, and not yet part of the text.
class Input : public Widget {
public:
    void fields(Fields&) override;
    void changed() override;
    void step(float) override;
    void draw(Painter&, State) override;
    bool reacts() const override { return true; }
    bool takesText() const override { return true; }
    void press(Vector2 at) override;
    bool keyDown(const std::string&) override;
    void type(const std::string& utf8) override;
    void compose(const std::string& utf8) override;

    std::string text, hint, style = "body";
    /// The longest text, in characters.
    int most = 40;

private:
    TextBlock lineOf(const std::string&) const;
    float widthOf(const std::string&) const;
    std::string composing;
    size_t caret = 0;
    float blink = 0;
};

/// "scroll": its one child may be larger than itself, and springs back.
class Scroll : public Widget {
public:
    void fields(Fields&) override;
    void changed() override { Widget::changed(), clip = true; }
    bool takesDrag() const override { return true; }
    void press(Vector2) override { held = true, speed = 0; }
    void drag(Vector2 from, Vector2 to) override;
    void release() override { held = false; }
    bool wheel(float) override;
    void step(float) override;
    void draw(Painter&, State) override;
    void reveal(const Box&) override;

    bool on = true;
    float position = 0;

protected:
    Vector2 scrolled() const override { return {0, position}; }
    /// The height of everything in it.
    virtual float length() { return children.empty() ? 0 : children[0]->measure(box.size().x).y; }

private:
    float room() { return std::max(0.f, length() - box.size().y); }
    void moveTo(float);
    float speed = 0, moved = 0;
    bool held = false;
};

/// "list": rows of equal height that scroll. Only those in sight exist; they are filled anew while it moves.
class List : public Scroll {
public:
    void fields(Fields&) override;
    float between = 6;

protected:
    float length() override { return float(rowCount) * pitch() - between; }
    std::pair<size_t, size_t> rowsInSight(size_t all) override;
    void arrangeChildren(const Box& inner) override;
    bool recycles() const override { return true; }

private:
    float pitch() const;
};
}  // namespace ui
