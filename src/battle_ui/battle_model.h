#pragma once

#include <optional>

#include "engine/data/fields.h"

class SceneObject;

/// What the battle's screen shows. Whoever fills it knows nothing of widgets.
namespace battle_model {

NAMED_ENUM(Side, Ours, Friend, Enemy, Nobody);
NAMED_ENUM(Condition, Ready, Impaired, Disabled);
NAMED_ENUM(Armour, Whole, Thin, Broken);
NAMED_ENUM(Price, Fair, TooDear);

/// One of the four rooms of a ship.
struct Room {
    std::string icon, about;
    /// 0 to 1.
    float state = 1;
    Condition condition = Condition::Ready;
    void fields(Fields& f) { f("icon", icon), f("about", about), f("state", state), f("condition", condition); }
};

/// A name and a bar over a ship, or an arrow to it at the edge.
struct Mark {
    Handle<SceneObject> ship;
    std::string name;
    float hull = 1, height = 0;
    int distance = 0;
    Side side = Side::Ours;
    bool isTarget = false;
    void fields(Fields& f);
};

/// A room of a ship has just got worse.
struct Sign {
    Handle<SceneObject> ship;
    std::string room, text;
    Condition condition = Condition::Impaired;
    /// Above its ship, in units: signs of one ship stand in a row.
    float height = 0;
    /// In seconds of the battle.
    double until = 0;
    void fields(Fields& f);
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

/// Somebody speaks.
struct Message {
    std::string picture, name, text;
    Side side = Side::Ours;
    void fields(Fields& f) { f("picture", picture), f("name", name), f("text", text), f("side", side); }
};

struct Target {
    std::string name, kind, model;
    int distance = 0;
    float hull = 1;
    /// Icons.
    std::vector<std::string> stars;
    std::vector<Room> rooms;
    void fields(Fields& f);
};

struct Flagship {
    std::string name, model;
    Armour bow = Armour::Whole, stern = Armour::Whole, port = Armour::Whole, starboard = Armour::Whole;
    int points = 0, most = 0, hits = 0;
    float hull = 1, power = 0;
    std::vector<Room> rooms;
    void fields(Fields& f);
};

struct Ability {
    std::string id, icon, key;
    int cost = 0;
    Price price = Price::Fair;
    bool isReady = true;
    /// The part of its pause that is left, and the seconds of it.
    float wait = 0, seconds = 0;
    void fields(Fields& f);
};

struct Missile {
    std::string id, icon;
    int left = 0, loaded = 0, magazine = 1;
    void fields(Fields& f) { f("id", id), f("icon", icon), f("left", left), f("loaded", loaded), f("magazine", magazine); }
};

struct Battle {
    float seconds = 0, support = 0;
    std::string chosenUnit, chosenMissile;
    std::vector<Mark> marks;
    std::vector<Sign> signs;
    std::vector<Objective> objectives;
    std::vector<Unit> units;
    std::optional<Message> message;
    std::optional<Target> target;
    Flagship flagship;
    std::vector<Ability> abilities;
    std::vector<Missile> missiles;
    void fields(Fields& f);
};

}  // namespace battle_model
