#pragma once

#include "engine/interface/widget.h"

namespace ui {
NAMED_ENUM(Align, left, center, right);

/// "label": a text, or the key of one. Without any it shows the text whose key is its own name.
class Label : public Widget {
public:
    void fields(Fields&) override;
    void changed() override;
    void check(const Blueprint&) override;
    Vector2 content(float width) override;
    void step(float) override;
    void draw(Painter&, State) override;
    bool settle() override;
    void renew() override;
    const std::string* linkAt(Vector2 point);

    std::string text, style = "body", colour;
    /// The beginning that the keys of several texts share: "key_name_" and a key of the keyboard.
    std::string prefix;
    /// What stands for {0}, {1}… in the text.
    std::vector<std::string> values;
    Align align = Align::left;
    /// Where it stands in a higher box: 0 top, 1 bottom.
    float middle = 0.5f;
    bool wrap = false, halo = false;
    /// Seconds in which numbers run to their new value; letters a second in which the text is typed.
    float count = 0, letters = 0;

private:
    const TextBlock& block(float width);
    std::string shown() const;
    const TextStyle* look = nullptr;
    Tint tint;
    std::string full, before;
    TextBlock laidOut;
    float laidOutFor = -1, since = 0;
    bool moving = false;
};

/// A text on its way from one to another: the numbers in it run, everything else is already new.
std::string counted(const std::string& from, const std::string& to, float part);
}  // namespace ui
