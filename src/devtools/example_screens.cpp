#include "engine/interface/ui_controller.h"

// Screens with invented data, resources/Interface/examples, to see and test templates without the game around them.
namespace example {

NAMED_ENUM(Side, Ours, Friend, Enemy, Nobody);
NAMED_ENUM(Condition, Ready, Impaired, Disabled);
NAMED_ENUM(Armour, Whole, Thin, Broken);
NAMED_ENUM(Price, Fair, TooDear);
NAMED_ENUM(SettingsPage, Game, Graphics, Sound, Language, Saves, Credits);

struct Room {
    std::string icon, about;
    float state = 1;
    Condition condition = Condition::Ready;
    void fields(Fields& f) { f("icon", icon), f("about", about), f("state", state), f("condition", condition); }
};

struct Message {
    std::string picture, name, text;
    Side side = Side::Ours;
    void fields(Fields& f) { f("picture", picture), f("name", name), f("text", text), f("side", side); }
};

struct Target {
    std::string name, kind, model;
    int distance = 0;
    float hull = 1;
    std::vector<std::string> stars;
    std::vector<Room> rooms;
    void fields(Fields& f) {
        f("name", name), f("kind", kind), f("model", model), f("distance", distance), f("hull", hull), f("stars", stars), f("rooms", rooms);
    }
};

struct Battle {
    struct Mark {
        Handle<SceneObject> ship;
        std::string name;
        float hull = 1, height = 0;
        int distance = 0;
        Side side = Side::Ours;
        bool isTarget = false;
        void fields(Fields& f) {
            f("ship", ship), f("name", name), f("hull", hull), f("height", height), f("distance", distance), f("side", side),
                f("isTarget", isTarget);
        }
    };
    struct Objective {
        std::string text, count;
        bool isDone = false;
        void fields(Fields& f) { f("text", text), f("count", count), f("isDone", isDone); }
    };
    struct Unit {
        std::string id, model, behaviour;
        float hull = 1;
        int hits = 0;
        void fields(Fields& f) { f("id", id), f("model", model), f("behaviour", behaviour), f("hull", hull), f("hits", hits); }
    };
    struct Flagship {
        std::string name, model;
        Armour bow = Armour::Whole, stern = Armour::Whole, port = Armour::Whole, starboard = Armour::Whole;
        int points = 0, most = 0, hits = 0;
        float hull = 1, power = 0;
        std::vector<Room> rooms;
        void fields(Fields& f) {
            f("name", name), f("model", model), f("bow", bow), f("stern", stern), f("port", port), f("starboard", starboard);
            f("points", points), f("most", most), f("hits", hits), f("hull", hull), f("power", power), f("rooms", rooms);
        }
    };
    struct Ability {
        std::string id, icon, key;
        int cost = 0;
        Price price = Price::Fair;
        bool isReady = true;
        /// The part of its pause that is left, and the seconds of it.
        float wait = 0, seconds = 0;
        void fields(Fields& f) {
            f("id", id), f("icon", icon), f("key", key), f("cost", cost), f("price", price), f("isReady", isReady), f("wait", wait),
                f("seconds", seconds);
        }
    };
    struct Missile {
        std::string id, icon;
        int left = 0, loaded = 0, magazine = 1;
        void fields(Fields& f) { f("id", id), f("icon", icon), f("left", left), f("loaded", loaded), f("magazine", magazine); }
    };

    float seconds = 0, support = 0;
    std::string chosenUnit, chosenMissile;
    std::vector<Mark> marks;
    std::vector<Objective> objectives;
    std::vector<Unit> units;
    std::optional<Message> message;
    std::optional<Target> target;
    Flagship flagship;
    std::vector<Ability> abilities;
    std::vector<Missile> missiles;
    void fields(Fields& f) {
        f("seconds", seconds), f("support", support), f("chosenUnit", chosenUnit), f("chosenMissile", chosenMissile), f("marks", marks);
        f("objectives", objectives), f("units", units), f("message", message), f("target", target), f("flagship", flagship);
        f("abilities", abilities), f("missiles", missiles);
    }
};

struct Person {
    std::string id, picture;
    Side side = Side::Ours;
    float light = 1;
    void fields(Fields& f) { f("id", id), f("picture", picture), f("side", side), f("light", light); }
};

struct Dialogue {
    struct Choice {
        std::string text, key;
        void fields(Fields& f) { f("text", text), f("key", key); }
    };
    std::optional<Person> left, right;
    std::string speaker, line;
    Side side = Side::Ours;
    std::vector<Choice> choices;
    void fields(Fields& f) {
        f("left", left), f("right", right), f("speaker", speaker), f("line", line), f("side", side), f("choices", choices);
    }
};

struct Settings {
    struct Game {
        bool targetButtons = true, damageNumbers = true, markMyShip = true, skipWeaponScenes = false, frameRate = false;
        float scrollSpeed = 0.5f, zoomSpeed = 0.5f;
        void fields(Fields& f) {
            f("targetButtons", targetButtons), f("damageNumbers", damageNumbers), f("markMyShip", markMyShip),
                f("skipWeaponScenes", skipWeaponScenes);
            f("frameRate", frameRate), f("scrollSpeed", scrollSpeed), f("zoomSpeed", zoomSpeed);
        }
    };
    struct Graphics {
        int quality = 2, resolution = 1;
        bool fullscreen = true, glow = true, sharpening = true, ambientOcclusion = false;
        float renderScale = 1, interfaceSize = 1, brightness = 0.25f, mostFrames = 60;
        void fields(Fields& f) {
            f("quality", quality), f("resolution", resolution), f("fullscreen", fullscreen), f("glow", glow), f("sharpening", sharpening);
            f("ambientOcclusion", ambientOcclusion), f("renderScale", renderScale), f("interfaceSize", interfaceSize),
                f("brightness", brightness);
            f("mostFrames", mostFrames);
        }
    };
    struct Sound {
        bool mute = false;
        float music = 0.7f, effects = 0.8f, voices = 0.9f;
        void fields(Fields& f) { f("mute", mute), f("music", music), f("effects", effects), f("voices", voices); }
    };
    Game game;
    Graphics graphics;
    Sound sound;
    int language = 0;
    SettingsPage page = SettingsPage::Graphics;
    std::vector<std::string> resolutions{"1280 × 720", "1920 × 1080", "2560 × 1440"}, languages{"English", "简体中文"};
    bool isDifferent = false;
    void fields(Fields& f) {
        f("game", game), f("graphics", graphics), f("sound", sound), f("language", language), f("page", page),
            f("resolutions", resolutions);
        f("languages", languages), f("isDifferent", isDifferent);
    }
};

}  // namespace example

class BattleExample : public UIController<example::Battle> {
public:
    BattleExample() : UIController("Battle") {
        screen.on("ability", [](const example::Battle::Ability&) {});
    }
};
static const RegisterComponent<BattleExample> battle;

class DialogueExample : public UIController<example::Dialogue> {
public:
    DialogueExample() : UIController("Dialogue") {
        screen.on("next", [this] { screen.settle("Line"); });
        screen.on("choose", [this](const example::Dialogue::Choice&) { model.choices.clear(); });
        screen.on("skip", [this] { object().setActive(false); });
    }
};
static const RegisterComponent<DialogueExample> dialogue;

class SettingsExample : public UIController<example::Settings> {
public:
    SettingsExample() : UIController("Settings") {
        screen.on("changed", [this] { model.isDifferent = true; });
        screen.on("restore", [this] { model = {.page = model.page}; });
        screen.on("apply", [this] { model.isDifferent = false; });
        screen.on("deleteData", [this] {
            engine().interface->ask(
                *this,
                {.title = "title_delete_data", .text = "msg_delete_data_confirmation_1", .answers = {"btn_cancel", "btn_delete_data"}});
        });
        screen.on("back", [this] { object().setActive(false); });
    }
};
static const RegisterComponent<SettingsExample> settings;
