#pragma once

#include "engine/interface/widgets/widget.h"

namespace ui {

/// "label": a text, or the key of one. Without any it shows the text whose key is its own name.
class Label : public Widget {
public:
    void fields(Fields& f) override;
    void changed() override;
    void check(const Blueprint& blueprint) override;
    Vector2 content(float width) override;
    void step(float seconds) override;
    void draw(Painter& painter, State state) override;
    bool settle() override;
    void renew() override;
    /// What a tap at this point would explain; null when it is no link.
    const std::string* linkAt(Vector2 point);

    std::string text;
    /// The beginning that the keys of several texts share: "key_name_" and a key of the keyboard.
    std::string prefix;
    /// What stands for {0}, {1} and so on in the text.
    std::vector<std::string> values;
    std::string style = "body", colour;
    /// Where the text stands in a larger box, from the left at 0 to the right at 1.
    float align = 0;
    /// Where the text stands in a larger box, from the top at 0 to the bottom at 1.
    float middle = 0.5f;
    /// What is too long goes on in the next line.
    bool wrap = false;
    /// What is too long and does not `wrap` becomes smaller, down to this part of its size, and then ends with an
    /// ellipsis.
    float smallest = 1;
    /// Stands out from whatever is behind it.
    bool halo = false;
    /// Seconds in which numbers run to their new value.
    float count = 0;
    /// Letters a second in which the text is typed.
    float letters = 0;
    /// Whole words are typed.
    bool byWord = false;

private:
    const TextBlock& block(float width);
    Vector2 corner(const TextBlock& block) const {
        return box.min + Vector2(0, (box.size().y - block.size.y) * middle);
    }

    const TextStyle* look = nullptr;
    Tint tint;
    std::string full, before;
    TextBlock laidOut;
    float laidOutFor = -1, since = 0;
    bool isMoving = false;
};

/// A text on its way from one to another: the numbers in it run, everything else is already new.
std::string counted(const std::string& from, const std::string& to, float part);

}  // namespace ui
