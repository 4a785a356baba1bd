#pragma once

#include <optional>
#include <string>
#include <vector>

namespace ui {

enum class PopUpSize { Small, Medium, Large };

/// What a pop-up shows at one time. Title and text are keys or texts.
struct PagedPopupData {
    std::string title = {}, text = {};
    /// Stands beside the text. One that does not exist is left out.
    std::string picture = {};
};

/// What the player is asked, or told. The last answer is the one to do next: Enter gives it, and Escape the first one.
/// A press beside the pop-up gives the only one.
/// With pages Enter turns them, too, and Escape is the game's, which may pause: then the pop-up waits until the menu is
/// closed.
struct Question {
    std::string title = {}, text = {};
    /// For {0} and {1} in the text.
    std::vector<std::string> values = {};
    std::vector<std::string> answers{"btn_cancel", "btn_confirm"};
    /// What the last answer does cannot be undone: Enter does not give it.
    bool isGrave = false;
    /// After this answer the question stays: it opens a page of the web, for example.
    int staysAfter = -1;
    /// A picture or an icon beside the text.
    std::string picture = {}, icon = {};
    /// Instead of title, text and picture: pages to leaf through. The answers stand on the last one.
    std::vector<PagedPopupData> pages = {};
    /// How large the pop-up is. Without a size it follows the length of the text; pictures and pages are large.
    std::optional<PopUpSize> size = {};
};

}  // namespace ui
