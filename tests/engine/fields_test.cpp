/*
 * Values of types with a fields() method are turned into JSON or BSON, read back and compared.
 * That one list of names serves writing, reading, equal() and paths such as captain.level, so the
 * tests mostly make a round trip and check with equal() or with the compact text. What a missing
 * field means depends on the source given to fromJson: by default and with
 * JsonSource::CompleteGame the type's initial value stays, with JsonSource::Game the field becomes
 * zero or empty.
 */
#include <gtest/gtest.h>

#include "engine/data/field_path.h"
#include "engine/data/json.h"
#include "engine/data/json_values.h"

namespace fields_test {
// The values are 0 and 5, so a number in between, such as 3, is no Size and has to be refused.
NAMED_ENUM(Size, Small, Large = 5);
NAMED_ENUM(ShipClass, Fighter, Corvette, Cruiser);
NAMED_ENUM(DamageKind, Laser, Blast);
NAMED_ENUM(Language, English, Chinese);
// Short codes in the order of the values: English is written as en, Chinese as zh_cn. Reading
// takes the name, the code or the number, so "English", 1 and "en" come back as en, zh_cn, en.
inline const char* enumCodes(Language) { return "en, zh_cn"; }

struct CrewMember {
    std::string name;
    int level = 1;
    void fields(Fields& f) {
        f("name", name);
        f("level", level);
    }
};

struct Ship {
    std::string name;
    ShipClass shipClass = ShipClass::Fighter;
    float hitPoints = 100;
    OrderedMap<DamageKind, float> armour;
    std::optional<CrewMember> captain;
    std::vector<CrewMember> crew;
    void fields(Fields& f) {
        f("name", name);
        f("shipClass", shipClass);
        f("hitPoints", hitPoints);
        f("armour", armour);
        f("captain", captain);
        f("crew", crew);
    }
};

struct Gun {
    float range = 10;
    Size size = Size::Small;
    void fields(Fields& f) {
        f("range", range);
        f("size", size);
    }
};

struct Everything {
    int64_t ticks = 0;
    uint64_t seed = 0;
    int8_t tiny = 0;
    double exact = 0;
    // Compact text leaves out a size of Small, which is 0, so a Game reader has to set 0 here and
    // not let Large stand.
    Gun main{50, Size::Large};  // other defaults than a Gun of its own
    std::vector<Gun> guns;
    OrderedMap<std::string, int> cargo;
    std::map<Size, std::vector<float>> curves;
    std::optional<Gun> spare;
    Quaternion turn;
    std::vector<Everything> inside;

    void fields(Fields& f) {
        f("ticks", ticks);
        f("seed", seed);
        f("tiny", tiny);
        f("exact", exact);
        f("main", main);
        f("guns", guns);
        f("cargo", cargo);
        f("curves", curves);
        f("spare", spare);
        f("turn", turn);
        f("inside", inside);
    }
};

static Everything sample() {
    // Values at the limits: near 638e15 a double moves in steps of 128 and would lose the final 1,
    // UINT64_MAX fits no signed number, and -128 is the least int8_t.
    Everything e{.ticks = 638'000'000'000'000'001,
                 .seed = UINT64_MAX,
                 .tiny = -128,
                 .exact = 0.1,
                 .main = {10, Size::Small},
                 .guns = {{}, {0.1f, Size::Large}},
                 .cargo = {{"tea", 3}, {"iron", 1}, {"ale", 2}},
                 .curves = {{Size::Large, {0, 1}}},
                 .spare = Gun{},
                 .turn = fromAngles({10, 20, 30})};
    e.inside.emplace_back().tiny = 1;
    return e;
}

TEST(FieldTable, WritesForPeopleAndForSaves) {
    EXPECT_EQ(toJson(Ship{.name = "Ada", .armour = {{DamageKind::Blast, 0.1f}}, .crew = {{"Bo", 1}}}), R"({
  "name": "Ada",
  "shipClass": "Fighter",
  "hitPoints": 100.0,
  "armour": {
    "Blast": 0.1
  },
  "captain": null,
  "crew": [
    {
      "name": "Bo",
      "level": 1
    }
  ]
})");
    std::string compact = toJson(sample(), JsonStyle::Compact);
    // Compact text drops what is 0 or empty, not what equals the initial value: range 10.0 stays,
    // size Small goes. A Size is a number as a value but a name as a key, and cargo keeps the
    // order in which it was filled.
    EXPECT_TRUE(compact.starts_with(
        R"({"ticks":638000000000000001,"seed":18446744073709551615,"tiny":-128,"exact":0.1,"main":{"range":10.0},)"
        R"("guns":[{"range":10.0},{"range":0.1,"size":5}],"cargo":{"tea":3,"iron":1,"ale":2},"curves":{"Large":[0.0,1.0]},"spare":{"range":10.0},)"))
        << compact;
}

TEST(FieldTable, ReadsBothStylesAndCompares) {
    EXPECT_TRUE(equal(fromJson<Everything>(toJson(sample(), JsonStyle::Compact), "", JsonSource::Game), sample()));
    EXPECT_TRUE(equal(fromBson<Gun>(toBson(Gun{0, Size::Large})), Gun{0, Size::Large}));
    // Text for people holds turn as rounded angles, so it is compared within 0.01 and then
    // replaced by the exact value before equal().
    Everything read = fromJson<Everything>(toJson(sample()));
    EXPECT_LT(angleBetween(read.turn, sample().turn), 0.01f) << "angles for people are rounded";
    read.turn = sample().turn;
    EXPECT_TRUE(equal(read, sample()));
    using Fleet = OrderedMap<std::string, std::vector<Ship>>;
    // The empty {} becomes a Ship with its initial 100 hit points, and the comment in the text is
    // skipped.
    EXPECT_EQ(toJson(fromJson<Fleet>(R"({"north": [{"name": "Ada"}, {}], /* lost */ "east": []})"), JsonStyle::Compact),
              R"({"north":[{"name":"Ada","hitPoints":100.0},{"hitPoints":100.0}],"east":[]})");
    read.inside[0].tiny = 2;
    EXPECT_FALSE(equal(read, sample()));
}

/// What a save has to survive: values that are 0 where the type begins with something else, and files of other
/// versions.
struct Settings {
    Language language = Language::English;
    std::vector<Language> known;
    OrderedMap<Language, int> read;
    float volume = 0.5f;
    std::string name = "Ada";
    bool loud() const { return volume > 0.7f; }
    void fields(Fields& f) {
        f("language", language);
        f("known", known);
        f("read", read);
        f("volume", volume);
        f("name", name);
        // Written from loud() and ignored on reading: a text with volume 0.75 and loud false comes
        // back as true, since 0.75 is more than 0.7.
        f.derived("loud", &Settings::loud);
    }
};

TEST(FieldTable, ReadsItsOwnTextsOfAnyVersion) {
    struct Case {
        const char *json, *compact;
    };
    // In the last case fr is no code: language becomes 0, which is English and so is left out, the
    // list entry and the map key with fr are dropped, and 1 stays as zh_cn. The unknown field
    // colour is skipped.
    for (Case c : {Case{"{}", "{}"},
                   {R"({"volume": 0.75, "loud": false, "name": null})", R"({"volume":0.75,"loud":true})"},
                   {R"({"language": "zh_cn", "known": ["English", 1, "en"]})",
                    R"({"language":"zh_cn","known":["en","zh_cn","en"]})"},
                   {R"({"language": "fr", "known": ["fr", 1], "read": {"fr": 1, "en": 2}, "colour": [1]})",
                    R"({"known":["zh_cn"],"read":{"en":2}})"}})
        EXPECT_EQ(toJson(fromJson<Settings>(c.json, "", JsonSource::Game), JsonStyle::Compact), c.compact);
    EXPECT_EQ(toJson(fromJson<Settings>(R"({"loud": true})"), JsonStyle::Compact), R"({"volume":0.5,"name":"Ada"})");
    EXPECT_EQ(
        toJson(fromJson<Settings>(R"({"loud": true, "new": 1})", "", JsonSource::CompleteGame), JsonStyle::Compact),
        R"({"volume":0.5,"name":"Ada"})")
        << "what a complete text lacks was not there yet";
    EXPECT_THROW(fromJson<Settings>(R"({"volume": "much"})", "", JsonSource::Game), std::runtime_error)
        << "that file is damaged";
    EXPECT_THROW(fromBson<Settings>("no bson"), std::runtime_error);
}

struct Horse {
    std::string name;
    int legs = 4;
    float speed = 1;
    std::optional<CrewMember> rider = {};
    // Looked up when a text says extends. Null makes the reading fail, as for Cy below; the
    // pointer stays valid because fast is static.
    static const Horse* named(const std::string& name) {
        static const Horse fast{"Ada", 4, 9, CrewMember{"Cleo", 2}};
        return name == fast.name ? &fast : nullptr;
    }
    void fields(Fields& f) {
        f("name", name);
        f("legs", legs);
        f("speed", speed);
        f("rider", rider);
    }
};

TEST(FieldTable, FollowsNobodyIntoTheDeep) {
    constexpr int depth = 100'000, perObject = 8;
    std::string bson;
    for (int inside = depth; inside >= 0; --inside) {
        // The innermost document takes 4 bytes for its size and 1 for its end. A document around
        // another adds 8: size, type byte, the name a with its zero, and end. One level inside
        // gives 1 * 8 + 5 = 13.
        int32_t size = inside * perObject + 5;
        bson += std::string(reinterpret_cast<const char*>(&size), sizeof size);
        if (inside) bson += "\3a" + std::string(1, 0);
    }
    // The loop wrote depth + 1 documents without their end bytes, which follow here together.
    bson += std::string(depth + 1, 0);
    EXPECT_THROW(fromBson<Settings>(bson), std::runtime_error);
    for (const char* opening : {"[", "{\"a\":"}) {
        std::string json;
        for (int i = 0; i < depth; ++i) json += opening;
        EXPECT_THROW(fromJson<Settings>(json, "", JsonSource::Game), std::runtime_error);
    }
}

TEST(FieldTable, TakesLongListsUpToALengthAndNoHugeObjects) {
    auto read = [](const std::string& json) {
        return fromJson<std::vector<std::map<std::string, std::string>>>(json, "", JsonSource::Game);
    };
    std::string list = "[", object = "[{";
    for (int i = 0; i < 100'000; ++i) {
        // The string holds a brace, an escaped quote and a bracket, which must not count as
        // nesting.
        list += R"({"a":"{\"[:"},)";
        object += '"' + std::to_string(i) + R"(":"",)";
    }
    // The text has 100,001 entries, and the result is cut to longestList instead of failing.
    EXPECT_EQ(read(list + "{}]").size(), longestList);
    EXPECT_THROW(read(object + R"("":""}])"), std::runtime_error) << "each field is compared with all others";
}

TEST(FieldTable, LetsRecordsStartFromOthers) {
    // The first horse changes only the level of the rider it takes over, so Cleo keeps her name;
    // null in the second removes the rider; Bo extends nobody and gets the initial 4 legs and
    // speed 1.
    auto stable = fromJson<std::vector<Horse>>(
        R"([{"extends": "Ada", "legs": 3, "rider": {"level": 5}}, {"extends": "Ada", "rider": null}, {"name": "Bo"}])");
    EXPECT_EQ(toJson(stable, JsonStyle::Compact),
              R"([{"name":"Ada","legs":3,"speed":9.0,"rider":{"name":"Cleo","level":5}},)"
              R"({"name":"Ada","legs":4,"speed":9.0},{"name":"Bo","legs":4,"speed":1.0}])");
    EXPECT_THROW(fromJson<Horse>(R"({"extends": "Cy"})"), std::runtime_error);
}

TEST(FieldTable, LeadsToAValueInside) {
    Ship ship{.name = "Ada", .hitPoints = 12.5f, .captain = CrewMember{"Bo", 7}};
    const ValueType& type = ValueTypeOf<Ship>::value;
    for (auto [path, text] : {std::pair{"name", "Ada"},
                              {"shipClass", "Fighter"},
                              {"hitPoints", "12.5"},
                              {"captain.level", "7"},
                              {"crew", ""}})
        EXPECT_EQ(textOf(FieldPath(type, path).type(), FieldPath(type, path).in(&ship)), text);
    ship.captain.reset();
    // An empty optional on the way gives null, while a name the type lacks fails as soon as the
    // path is built, before any object is involved.
    EXPECT_EQ(FieldPath(type, "captain.level").in(&ship), nullptr);
    EXPECT_THROW(FieldPath(type, "captain.rank"), std::runtime_error);
    EXPECT_THROW(FieldPath(type, "name.length"), std::runtime_error);
}

TEST(FieldTable, NamesThePlaceOfAMistake) {
    struct Case {
        const char *json, *message;
    };
    // A message names the file, the path with list positions, and the cause. 128 is one more than
    // an int8_t holds, and 18446744073709551615 is too large for the signed ticks though it would
    // fit seed.
    for (Case c :
         {Case{R"({"main": {"size": "Huge"}})", "x.json: main.size: \"Huge\" is none of: Small, Large = 5"},
          {R"({"main": {"size": 3}})", "x.json: main.size: 3 is none of: Small, Large = 5"},
          {R"({"guns": [{}, {"rnage": 1}]})", "x.json: guns[1].rnage: unknown field, but there is 'range'"},
          {R"({"tiny": 128})", "x.json: tiny: 128 does not fit"},
          {R"({"seed": -1})", "x.json: seed: -1 does not fit"},
          {R"({"ticks": 18446744073709551615})", "x.json: ticks: 18446744073709551615 does not fit"},
          {R"({"exact": "much"})", "x.json: exact: expected a number, not \"much\""},
          {R"({"curves": {"Medium": []}})", "x.json: curves.Medium: \"Medium\" is none of: Small, Large = 5"}}) {
        try {
            fromJson<Everything>(c.json, "x.json");
            ADD_FAILURE() << c.json;
        } catch (const std::exception& e) {
            EXPECT_STREQ(e.what(), c.message);
        }
    }
}
}  // namespace fields_test
