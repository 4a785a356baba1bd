/*
 * A screen with sample values to fill its widgets: the model holds the starting state, and the
 * constructor ties three named events of the screen to handlers. Nothing is changed outside the
 * model.
 */
#include "engine/interface/ui_controller.h"

struct WidgetGalleryModel {
    struct Ship {
        std::string id, type;
        void fields(Fields& f) {
            f("id", id);
            f("type", type);
        }
    };
    std::string name, report, chosen;
    float volume = 0.4f;
    Vector2 stick{0.5f, 0.3f};
    int choice = 1, credits = 48250;
    bool on = true;
    std::vector<Ship> ships;
    void fields(Fields& f) {
        f("name", name);
        f("report", report);
        f("chosen", chosen);
        f("volume", volume);
        f("stick", stick);
        f("choice", choice);
        f("credits", credits);
        f("on", on);
        f("ships", ships);
    }
};

/// One of each thing that screens are built from, to judge a theme by.
class WidgetGallery : public UIController<WidgetGalleryModel> {
public:
    WidgetGallery() : UIController("Gallery") {
        screen.on("changed", [] {});
        // The first time takes the credits from 48250 to 47000, so a changing number can be
        // watched.
        screen.on("spend", [this] { model.credits -= 1250; });
        screen.on("ask", [this] {
            // Only the question is shown; no answer is handled here, so nothing gets deleted.
            engine().interface->ask(*this, {.title = "title_delete_data", .text = "msg_delete_data_confirmation_1"});
        });
    }
};
static const RegisterComponent<WidgetGallery> registered;
