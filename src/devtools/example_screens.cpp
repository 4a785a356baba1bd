/*
 * Runs three screens, for dialogue, settings and a gallery of controls, on models that hold
 * made-up values. Each model names its values in fields(), and each controller ties the events of
 * its screen to small handlers in its constructor. The handlers change the model, hide the object
 * or ask a question; none of them saves anything or reaches into a battle.
 */
#include "battle_ui/dialogue/scenario_ui_controller.h"

// Screens with invented data, resources/Interface/examples, to see and test templates without the game around them.
namespace example {

NAMED_ENUM(SettingsPage, Game, Graphics, Sound, Language, Saves, Credits);

struct Settings {
    struct Game {
        bool targetButtons = true, damageNumbers = true, markMyShip = true, skipWeaponScenes = false, frameRate = false;
        float scrollSpeed = 0.5f, zoomSpeed = 0.5f;
        void fields(Fields& f) {
            f("targetButtons", targetButtons);
            f("damageNumbers", damageNumbers);
            f("markMyShip", markMyShip);

            f("skipWeaponScenes", skipWeaponScenes);
            f("frameRate", frameRate);
            f("scrollSpeed", scrollSpeed);
            f("zoomSpeed", zoomSpeed);
        }
    };
    struct Graphics {
        // Counted from 0, resolution 1 is 1920 × 1080 in the list of Settings below, just as
        // language 0 is English.
        int quality = 2, resolution = 1;
        bool fullscreen = true, glow = true, sharpening = true, ambientOcclusion = false;
        float renderScale = 1, interfaceSize = 1, brightness = 0.25f, mostFrames = 60;
        void fields(Fields& f) {
            f("quality", quality);
            f("resolution", resolution);
            f("fullscreen", fullscreen);
            f("glow", glow);
            f("sharpening", sharpening);
            f("ambientOcclusion", ambientOcclusion);
            f("renderScale", renderScale);
            f("interfaceSize", interfaceSize);

            f("brightness", brightness);
            f("mostFrames", mostFrames);
        }
    };
    struct Sound {
        bool mute = false;
        float music = 0.7f, effects = 0.8f, voices = 0.9f;
        void fields(Fields& f) {
            f("mute", mute);
            f("music", music);
            f("effects", effects);
            f("voices", voices);
        }
    };
    Game game;
    Graphics graphics;
    Sound sound;
    int language = 0;
    SettingsPage page = SettingsPage::Graphics;
    std::vector<std::string> resolutions{"1280 × 720", "1920 × 1080", "2560 × 1440"}, languages{"English", "简体中文"};
    // Tells whether there are changes not yet applied: "changed" sets it, "apply" and "restore"
    // clear it.
    bool isDifferent = false;
    void fields(Fields& f) {
        f("game", game);
        f("graphics", graphics);
        f("sound", sound);
        f("language", language);
        f("page", page);

        f("resolutions", resolutions);
        f("languages", languages);
        f("isDifferent", isDifferent);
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
    int choice = 1, credits = 48250;
    bool on = true;
    std::vector<Ship> ships;
    void fields(Fields& f) {
        f("name", name);
        f("report", report);
        f("chosen", chosen);
        f("volume", volume);
        f("choice", choice);
        f("credits", credits);

        f("on", on);
        f("ships", ships);
    }
};

}  // namespace example

class DialogueExample : public UIController<DialogueModel> {
public:
    DialogueExample() : UIController("Dialogue") {
        // There is no further line to go to, so this only settles the one that is shown.
        screen.on("next", [this] { screen.settle("Line"); });
        // Whatever the choice, all of them go away; which one it was plays no part.
        screen.on("choose", [this](const DialogueChoice&) { model.choices.clear(); });
        screen.on("skip", [this] { object().setActive(false); });
        screen.on("readAgain", [this] { model.isHistoryShown = !model.isHistoryShown; });
    }
};
static const RegisterComponent<DialogueExample> dialogue;

class SettingsExample : public UIController<example::Settings> {
public:
    SettingsExample() : UIController("Settings") {
        screen.on("changed", [this] { model.isDifferent = true; });
        // Builds a fresh model in which all but the page takes its default, then puts it in place
        // of the old one. With music at 0.2 on the Sound page, music returns to 0.7, isDifferent
        // to false, and the page stays Sound.
        screen.on("restore", [this] { model = {.page = model.page}; });
        // Nothing is stored or passed to the engine: to apply means just that the values now count
        // as unchanged.
        screen.on("apply", [this] { model.isDifferent = false; });
        // Only shows the question with its two answers. No handler for the answer is given, so no
        // data is deleted.
        screen.on("deleteData", [this] {
            engine().interface->ask(*this, {.title = "title_delete_data",
                                            .text = "msg_delete_data_confirmation_1",
                                            .answers = {"btn_cancel", "btn_delete_data"}});
        });
        screen.on("back", [this] { object().setActive(false); });
    }
};
static const RegisterComponent<SettingsExample> settings;

class GalleryExample : public UIController<example::Gallery> {
public:
    GalleryExample() : UIController("Gallery") {
        // No value of the gallery depends on another, so a change needs no response, unlike in the
        // settings.
        screen.on("changed", [] {});
        // Each call takes the same sum, so 48250 becomes 47000, then 45750, which lets one watch a
        // figure change.
        screen.on("spend", [this] { model.credits -= 1250; });
        screen.on("ask", [this] {
            engine().interface->ask(*this, {.title = "title_delete_data", .text = "msg_delete_data_confirmation_1"});
        });
    }
};
static const RegisterComponent<GalleryExample> gallery;
