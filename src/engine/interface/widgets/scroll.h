#pragma once

#include "engine/interface/widgets/widget.h"

namespace ui {

/// "scroll": its one child may be larger than itself. Pulled over its end, it springs back.
class Scroll : public Widget {
public:
    void fields(Fields& f) override;
    void changed() override;
    void draw(Painter& painter, State state) override;
    void step(float seconds) override;
    bool takesDrag() const override { return true; }
    void press(Vector2 at) override;
    void drag(Vector2 from, Vector2 to) override;
    void release() override { isHeld = false; }
    bool wheel(float notches) override;
    void reveal(const Box& place) override;

    bool on = true;
    /// To the side instead of down.
    bool sideways = false;
    /// How far it has scrolled from its beginning, in units.
    float position = 0;

protected:
    /// Scrolls to this part, no farther than it must.
    void showPart(float from, float to);
    Vector2 scrolled() const override;
    void arrangeChildren(const Box& inner) override;
    void drawChildren(Painter& painter, State state) override;
    /// The length of everything in it.
    virtual float length();
    float space() const { return box.size()[!sideways]; }
    /// Where its content lies in this frame, and lay in the frame before.
    Vector2 now, before;

private:
    /// A fraction of a line is not worth a scroll.
    float room() {
        const float longer = length() - space();
        return longer < 1 ? 0 : longer;
    }
    void moveTo(float to);

    /// Units a second.
    float speed = 0;
    /// How far it was pulled in this frame, in units.
    float pulled = 0;
    bool isHeld = false;
};

/// "list": rows of equal height that scroll. Only those in sight exist; they are filled anew while it moves.
class List : public Scroll {
public:
    void fields(Fields& f) override;

    /// Units between one row and the next.
    float between = 6;

protected:
    float length() override;
    std::pair<size_t, size_t> linesInSight() override;
    void revealLine(size_t index) override;
    void arrangeChildren(const Box& inner) override;
    bool recycles() const override { return true; }

private:
    float heightOf(const RowOrder::Line& line) const;
    /// Where a line begins; that behind the last one is the end.
    float top(size_t index) const;

    /// The line to scroll to, once the size of the list is known.
    std::optional<size_t> toReveal;
};

}  // namespace ui
