#pragma once

#include "engine/interface/widgets/widget.h"

namespace ui {

/// "stack": widgets of any open screens stand under each other, so that none has to know the others. They hang at the
/// top of their screens, and get their heights there from here: the first one at `pos`, the next ones with `column`
/// between them. Whoever comes finds room at once; what has room above it glides up.
class Stack : public Widget {
public:
    void fields(Fields& f) override;
    void step(float seconds) override;

    /// The names of the widgets in it, from the top.
    std::vector<std::string> stack;

private:
    void findMembers();

    std::vector<Handle<Widget>> members;
    /// How many screens had been shown when the members were last looked for.
    unsigned screensSeen = 0;
};

}  // namespace ui
