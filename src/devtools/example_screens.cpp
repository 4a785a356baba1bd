#include "battle_ui/displays/unit_looks.h"
#include "engine/interface/ui_controller.h"

// Screens with invented data, resources/Interface/examples, to see and test templates without the game around them.
namespace example {

using UnitLooks::Side;

struct Person {
    std::string id, picture;
    Side side = Side::Ours;
    float light = 1;
    void fields(Fields& f) {
        f("id", id);
        f("picture", picture);
        f("side", side);
        f("light", light);
    }
};

struct Dialogue {
    struct Choice {
        std::string text, key;
        void fields(Fields& f) {
            f("text", text);
            f("key", key);
        }
    };
    std::optional<Person> left, right;
    std::string speaker, line;
    Side side = Side::Ours;
    std::vector<Choice> choices;
    void fields(Fields& f) {
        f("left", left);
        f("right", right);
        f("speaker", speaker);
        f("line", line);
        f("side", side);
        f("choices", choices);
    }
};

/// One of each thing that screens are built from.
struct Gallery {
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

}  // namespace example

class DialogueExample : public UIController<example::Dialogue> {
public:
    DialogueExample() : UIController("Dialogue") {
        screen.on("next", [this] { screen.settle("Line"); });
        screen.on("choose", [this](const example::Dialogue::Choice&) { model.choices.clear(); });
        screen.on("skip", [this] { object().setActive(false); });
    }
};
static const RegisterComponent<DialogueExample> dialogue;

class GalleryExample : public UIController<example::Gallery> {
public:
    GalleryExample() : UIController("Gallery") {
        screen.on("changed", [] {});
        screen.on("spend", [this] { model.credits -= 1250; });
        screen.on("ask", [this] {
            engine().interface->ask(*this, {.title = "title_delete_data", .text = "msg_delete_data_confirmation_1"});
        });
    }
};
static const RegisterComponent<GalleryExample> gallery;
