#pragma once

#include "engine/interface/widgets/widget.h"

namespace ui {

/// "slider": moves its parts "Fill" and "Knob"; their look is the template's.
class Slider : public Widget {
public:
    void fields(Fields& f) override;
    void changed() override;
    std::vector<const std::string*> events() const override { return {&tap, &change, &done}; }
    bool reacts() const override { return true; }
    bool takesDrag() const override { return true; }
    bool follows(Vector2 way) const override;
    void press(Vector2 at) override;
    void drag(Vector2 from, Vector2 to) override;
    void release() override;
    bool keyDown(const std::string& key) override;

    float value = 0, from = 0, to = 1;
    /// The values between which it jumps; 0 for none.
    float interval = 0;
    /// An event: the player has let go of another value.
    std::string done;

private:
    void choose(float wanted);
    float atPress = 0;
};

/// "toggle": yes or no; a tap turns it over. Its part "Knob" slides.
class Toggle : public Widget {
public:
    void fields(Fields& f) override;
    void changed() override;
    void step(float seconds) override;
    void renew() override;
    bool reacts() const override { return true; }

    bool on = false;

private:
    void tapped() override;
    float shown = -1;
};

/// "joystick": its part "Knob" follows the finger that holds it, and springs back. Its value is how far, from -1 to 1
/// to the right and upwards.
class Joystick : public Widget {
public:
    void fields(Fields& f) override;
    void changed() override;
    bool reacts() const override { return true; }
    bool takesDrag() const override { return true; }
    void press(Vector2 at) override { drag(at, at); }
    void drag(Vector2 from, Vector2 to) override;
    void release() override { lean({}); }

    Vector2 value;

private:
    void lean(Vector2 way);
};

/// "choice": a drop-down. Its value is a number in the list of options, which are texts or keys; its part "Text" shows
/// it.
class Choice : public Widget {
public:
    void fields(Fields& f) override;
    void changed() override;
    bool reacts() const override { return true; }
    bool keyDown(const std::string& key) override;

    int value = 0;
    std::vector<std::string> options;

private:
    void tapped() override;
    void choose(int option);
};

}  // namespace ui
