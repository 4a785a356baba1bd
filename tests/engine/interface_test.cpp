/*
 * Builds an interface with one extra screen, described as JSON in the test, and checks what the
 * model, touches, keys and passing time make of it. InterfaceTest owns both: open() makes them
 * new, show() also puts the screen up, and frames() updates and paints. A test then changes the
 * model, lets a frame pass and looks at the widgets, at the painter or at what a tap has written
 * back into the model. Log messages gather in one string, which the destructor compares with
 * expectedLog, so an unforeseen message fails the test.
 */
#include <SDL.h>
#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/interface/controls.h"
#include "engine/interface/interface.h"
#include "engine/interface/label.h"
#include "engine/interface/player_input.h"

namespace interface_test {
using namespace ui;

NAMED_ENUM(Kind, Gun, Missile);

struct Item {
    std::string id;
    int level = 0;
    Kind kind = Kind::Gun;
    // Makes the members known by name: $level in a row finds `level` through this, and a member
    // left out here could not be bound.
    void fields(Fields& f) { f("id", id), f("level", level), f("kind", kind); }
};
struct Captain {
    std::string name;
    void fields(Fields& f) { f("name", name); }
};
struct TestModel {
    float hull = 0.5f;
    int points = 0, choice = 0;
    bool open = true, on = false;
    // Lists are bound to the last three: the id of the chosen item, the field to sort by, with a
    // minus for falling order, and the kind to keep.
    std::string text, chosen, sort, wanted;
    std::optional<Captain> captain;
    std::vector<Item> items;
    Kind page = Kind::Gun;
    void fields(Fields& f) {
        f("hull", hull), f("points", points), f("choice", choice), f("open", open), f("on", on), f("text", text), f("chosen", chosen);
        f("sort", sort), f("wanted", wanted), f("captain", captain), f("items", items), f("page", page);
    }
};

/// An interface with one more screen, written in the test. An error in the log fails it.
class InterfaceTest : public testing::Test {
protected:
    InterfaceTest() {
        logSink = [this](LogLevel, const std::string& line) { log += line + '\n'; };
    }
    // Runs after the test body, so a test that provokes a message has to put it into expectedLog
    // before it ends.
    ~InterfaceTest() override { EXPECT_EQ(log, expectedLog); }

    ScreenOf<TestModel>& open(const std::string& json) {
        // The old screen was made with a reference to the old interface and has to go before that
        // is replaced.
        screen.reset();
        ui = std::make_unique<Interface>();
        for (auto [key, english, chinese] : {std::tuple{"btn_buy", "Buy", "购买"},
                                             {"key_name_enter", "Enter", "回车"},
                                             {"btn_back", "Back", "返回"},
                                             {"btn_next", "Next", "继续"},
                                             {"btn_cancel", "Cancel", "取消"},
                                             {"btn_confirm", "Confirm", "确认"},
                                             {"title_item_level", "Lv. {0}", "{0} 级"},
                                             {"greyhound", "Greyhound", "灵缇"},
                                             {"question", "Leave?", "离开？"},
                                             {"explained", "Hold the <link=ice>ice</link>, {$ship}.", "守住<link=ice>冰</link>，{$ship}。"},
                                             {"ice_description", "All the water there is, and who sells it.", "所有的水。"}})
            ui->texts.add("en", key, english), ui->texts.add("zh_cn", key, chinese);
        ui->texts.tokens["ship"] = "Frostfall";
        ui->templates.add("Test", json);
        screen = std::make_unique<ScreenOf<TestModel>>(*ui, "Test");
        return *screen;
    }
    ScreenOf<TestModel>& show(const std::string& json) {
        open(json).show();
        frames(1);
        return *screen;
    }
    // The interface's own time runs on by 1/60 a frame; `game` is the step of game time, and 0
    // makes that stand still.
    void frames(int count, float game = 1 / 60.f) {
        for (int i = 0; i < count; ++i) ui->update(1 / 60.f, game), ui->paint();
    }
    void tap(Widget& w) {
        // Boxes are in units and touches in pixels. Down and up in the same place make a tap, and
        // the frame after it carries its effect to the widgets.
        const Vector2 at = w.box.centre() * ui->pixelsPerUnit();
        ui->touch(Interface::Touch::Down, at);
        ui->touch(Interface::Touch::Up, at);
        frames(1);
    }
    // The name has to exist in the template, since the result of find() is dereferenced unasked.
    Widget& widget(const std::string& name) { return *screen->root->find(name); }
    // An empty string means that the screen opened without complaint. Exceptions other than
    // ContentError pass through and fail the test.
    std::string errorOf(const std::string& json) {
        try {
            open(json).show();
        } catch (const ContentError& e) {
            return e.what();
        }
        return "";
    }

    // Stands before `screen` so that it is destroyed after it; the screen refers to it.
    std::unique_ptr<Interface> ui;
    std::unique_ptr<ScreenOf<TestModel>> screen;
    std::string log, expectedLog;
};

TEST_F(InterfaceTest, WrongNamesSayFileWidgetAndName) {
    // The words lead from the outside in, to the widget, its field and the wrong name. Templates
    // are looked up like fields and panels, hence the offer of 'Button' for 'Buton'.
    const struct {
        const char *json, *error;
    } cases[] = {
        {R"({ "label": "btn_buy", "colr": "ice" })", "Test, Test, label \"btn_buy\", colr: there is no 'colr' here, but there is 'colour'"},
        {R"({ "children": [ { "name": "Hull", "bar": "$hul" } ] })",
         "Test, Test, bar 'Hull', bar: the model has no 'hul', but there is 'hull'"},
        {R"({ "bar": "$text" })", "Test, Test, bar \"$text\", bar: the model's 'text' is of another kind"},
        {R"({ "label": "btn_bye" })", "Test, Test, label \"btn_bye\": there is no text 'btn_bye'"},
        {R"({ "icon": "hul" })", "Test, Test, icon \"hul\": there is no icon 'hul'"},
        {R"({ "panel": "crad" })", "Test, Test, panel \"crad\": the theme has no panel 'crad', but there is 'card'"},
        {R"({ "show": "$page=Gnu" })", "Test, Test, a widget, show: 'Gnu' is none of: Gun, Missile"},
        {R"({ "each": "items", "item": { "label": "$levle" } })",
         "Test, Test, label \"$levle\", label: the model has no 'levle', but there is 'level'"},
        {R"({ "each": "items", "by": "name", "item": {} })", "Test, Test, a widget: there is no 'name' here"},
        {R"({ "use": "Buton" })", "Test, Test, a widget: there is no template 'Buton', but there is 'Button'"},
        {R"({ "tap": "buy" })", "Test, Test, a widget: nobody listens to 'buy'"}};
    for (const auto& c : cases) EXPECT_EQ(errorOf(c.json), c.error);
}

TEST_F(InterfaceTest, OnlyWhatDiffersIsRefreshedAndPainted) {
    auto& s = show(
        R"({ "column": 4, "children": [ { "name": "Number", "label": "{points|,}" }, { "name": "Captain", "data": "captain", "label": "$name" } ] })");
    // Five idle frames must leave the version alone, and two changes in the model before the same
    // frame raise it by one.
    const unsigned before = ui->painter.version;
    frames(5);
    EXPECT_EQ(ui->painter.version, before);
    s.model.points = 12345;
    s.model.captain = {"Maxim"};
    frames(1);
    EXPECT_EQ(static_cast<Label&>(widget("Number")).text, "12,345");
    EXPECT_EQ(ui->painter.version, before + 1);
    EXPECT_TRUE(widget("Captain").visible());
    s.model.captain.reset();
    frames(1);
    EXPECT_FALSE(widget("Captain").visible());
}

TEST_F(InterfaceTest, ListsReuseTheirRowsAndSortFilterAndSelect) {
    auto& s = open(
        R"({ "name": "List", "list": true, "each": "items", "by": "id", "selection": "$chosen", "sort": "$sort", "filter": { "kind": "$wanted" }, "change": "chosen",
                       "item": { "panel": "row", "size": [0, 44], "tap": "open", "children": [ { "label": "$id" } ] } })");
    // 37 and 500 have no common divisor, so the levels 0 to 499 occur once each. Items 0, 5, 10
    // and so on are Missiles, 100 in all, with the levels 0, 5 and on to 495.
    for (int i = 0; i < 500; ++i) s.model.items.push_back({"item " + std::to_string(i), i * 37 % 500, i % 5 ? Kind::Gun : Kind::Missile});
    std::string opened;
    int chosen = 0;
    s.on("open", [&](Item& item) { opened = item.id; });
    s.on("chosen", [&] { ++chosen; });
    s.show();
    frames(2);
    EXPECT_EQ(widget("List").children.size(), 16u);  // 720 / 50, and one that comes into sight
    const Widget* const first = widget("List").children[0].get();

    s.model.sort = "-level";
    s.model.wanted = "Missile";
    frames(1);
    tap(*widget("List").children[1]);
    EXPECT_EQ(widget("List").children[0].get(), first);
    EXPECT_EQ(opened, s.model.chosen);
    EXPECT_EQ(chosen, 1);
    const auto item = std::find_if(s.model.items.begin(), s.model.items.end(), [&](Item& i) { return i.id == opened; });
    EXPECT_EQ(item->kind, Kind::Missile);
    EXPECT_EQ(item->level, 490);  // after 495

    ui->wheel({640, 360}, -40);
    frames(300);
    auto& list = static_cast<List&>(widget("List"));
    // 100 Missiles at 44 and a gap of 6, without the gap after the last, less the 720 in sight:
    // 4274.
    EXPECT_EQ(list.position, 100 * 50 - 6 - 720);  // it came to rest at the end
    tap(*list.children.back());
    // The number in the id is the item's place in the model, which still holds because sorting and
    // filtering leave the model's own order alone.
    EXPECT_EQ(s.model.items[size_t(std::stoi(opened.substr(5)))].level, 0);
    s.model.items.clear();
    frames(100);
    EXPECT_EQ(list.children.size(), 0u);
    EXPECT_EQ(list.position, 0);
}

TEST_F(InterfaceTest, WrongNamesInAModelAreLoggedOnceAndLeaveAGap) {
    auto& s = show(
        R"({ "children": [ { "icon": "$text" }, { "label": "$wanted" }, { "each": "items", "sort": "$sort", "column": 4, "item": { "label": "$id" } }, { "panel": "card", "edge": "$chosen" } ] })");
    s.model.items = {{"a"}, {"b"}};
    s.model.text = "hul";
    s.model.wanted = "<color=hul>x";
    s.model.sort = "-hul";
    s.model.chosen = "hul";
    frames(10);
    EXPECT_EQ(std::count(log.begin(), log.end(), '\n'), 4) << log;
    EXPECT_NE(log.find("Test, Test, icon \"$text\": there is no icon 'hul'"), std::string::npos) << log;
    // These messages are meant to come, so the destructor is told to expect them.
    expectedLog = log;
}

TEST_F(InterfaceTest, AnEventMayEndItsScreen) {
    auto& s = open(R"({ "use": "Toggle", "text": "btn_buy", "value": "on" })");
    // The handler destroys the screen that is calling it; the interface must get through the rest
    // of the touch and the next frame without it. `s` must not be used after that.
    s.on("changed", [&] { screen.reset(); });
    s.show();
    frames(1);
    const Vector2 at = s.root->children[1]->box.centre();
    ui->touch(Interface::Touch::Down, at);
    ui->touch(Interface::Touch::Up, at);
    EXPECT_FALSE(screen);
    frames(1);
    // What a handler throws does not leave tap(): it is caught and logged with the screen and the
    // event.
    open(R"({ "tap": "fail", "size": [100, 100] })").on("fail", [] { throw std::runtime_error("no such ship"); });
    screen->show();
    frames(1);
    tap(*screen->root);
    expectedLog = "Test, event 'fail': no such ship\n";
}

TEST_F(InterfaceTest, KeysWorkOnlyWhereTheyCanBeSeen) {
    auto& s = open(R"({ "children": [ { "use": "Button", "text": "btn_buy", "key": "b", "tap": "buy", "show": "$open" },
        { "column": 4, "each": "items", "by": "id", "item": { "use": "Button", "text": "$level", "key": "$id", "tap": "take" } } ] })");
    int bought = 0, taken = 0;
    s.on("buy", [&] { ++bought; });
    s.on("take", [&](Item& item) { taken = item.level; });
    // The ids serve as keys, so the second item listens to escape, which the question further down
    // has to get first.
    s.model.items = {{"1", 10}, {"escape", 20}};
    s.show();
    frames(1);
    EXPECT_TRUE(ui->key("b"));
    EXPECT_TRUE(ui->key("1"));
    EXPECT_EQ(taken, 10);
    // No frame passes before the next key, so "show" has to be judged at that moment and not
    // remembered from the last frame.
    s.model.open = false;
    EXPECT_FALSE(ui->key("b"));
    s.model.open = true;
    int answer = -1;
    ui->ask({.title = "question", .text = "explained"}, [&](int a) { answer = a; });
    frames(30);
    EXPECT_FALSE(ui->key("b"));  // a question lies over it
    EXPECT_TRUE(ui->key("escape"));
    EXPECT_EQ(answer, 0);
    frames(30);
    EXPECT_TRUE(ui->key("b"));
    EXPECT_EQ(bought, 2);
}

TEST_F(InterfaceTest, LinksExplainAndHoveringTips) {
    show(
        R"({ "column": 8, "children": [ { "name": "Still", "label": "explained", "wrap": true }, { "panel": "row", "name": "Row", "tip": "btn_buy", "size": [0, 40] } ] })");
    auto& label = static_cast<Label&>(widget("Still"));
    Vector2 at = label.box.min + 8.f;
    while (!label.linkAt(at) && at.x < 1280) at.x += 4;
    // Thirty frames let what opens or closes come to rest; the number of vertices then tells
    // whether more is on the screen than before.
    const auto quads = [&] {
        frames(30);
        return ui->painter.vertices.size();
    };
    const size_t before = quads();
    ui->touch(Interface::Touch::Down, at);
    ui->touch(Interface::Touch::Up, at);
    EXPECT_GT(quads(), before + 100);  // "The ice", explained
    ui->touch(Interface::Touch::Down, {1, 700});
    ui->touch(Interface::Touch::Up, {1, 700});
    EXPECT_EQ(quads(), before);
    ui->touch(Interface::Touch::Move, widget("Row").box.centre());
    EXPECT_GT(quads(), before);
}

TEST_F(InterfaceTest, SdlEventsArrive) {
    auto& s = open(
        R"({ "children": [ { "use": "Button", "text": "btn_buy", "key": "enter", "tap": "buy", "size": [200, 40], "at": "top-left" } ] })");
    int bought = 0;
    s.on("buy", [&] { ++bought; });
    s.show();
    frames(1);
    // Places in SDL's events are in points: 50, 10 stands for the pixel 100, 20.
    PlayerInput input(*ui, 2);  // half as many points as pixels
    SDL_Event e{};
    e.button = {.type = SDL_MOUSEBUTTONDOWN, .button = SDL_BUTTON_LEFT, .x = 50, .y = 10};
    EXPECT_TRUE(input.handle(e));
    // SDL_Event is a union whose members share the type, so the button and the place from the
    // press stay for the release.
    e.type = SDL_MOUSEBUTTONUP;
    EXPECT_TRUE(input.handle(e));
    e = {};
    e.key = {.type = SDL_KEYDOWN, .keysym = {.sym = SDLK_RETURN}};
    EXPECT_TRUE(input.handle(e));
    e.key.keysym.sym = SDLK_w;
    EXPECT_FALSE(input.handle(e));  // the game's
    EXPECT_EQ(bought, 2);
}

TEST_F(InterfaceTest, MotionsShowHideAndSettle) {
    auto& s = show(
        R"({ "children": [ { "name": "Box", "panel": "card", "motion": "fade", "show": "$open", "play": "shake", "cue": "$points" }, { "name": "Text", "label": "btn_buy", "letters": 2 } ] })");
    frames(30);
    s.model.open = false;
    frames(2);
    // What is hidden fades first: for that time the box can be seen but not used. settle() ends
    // the fading at once and returns whether there was anything to end, so the second call is
    // false.
    EXPECT_TRUE(widget("Box").visible());  // on its way out, and already out of reach
    EXPECT_FALSE(widget("Box").usable());
    EXPECT_TRUE(s.settle());  // ends the typing, too
    EXPECT_FALSE(widget("Box").visible());
    EXPECT_FALSE(s.settle());
    s.model.open = true;
    frames(30);
    s.model.points = 1;
    // 200 frames in which the game's time does not move, so the shaking that the new cue began is
    // still under way.
    frames(200, 0);
    EXPECT_TRUE(s.settle("Box"));  // "shake" runs in game time, which stands still
}

TEST_F(InterfaceTest, NumbersRunToTheirNewValue) {
    EXPECT_EQ(counted("1,000 / 2,000", "2,000 / 2,000", 0.5f), "1,500 / 2,000");
    // Each number runs by itself, half of 7 and half of 08, not half of the time; the size in the
    // tag is left alone.
    EXPECT_EQ(counted("", "<size=18>7:08", 0.5f), "<size=18>4:04");
    EXPECT_EQ(counted("3.0", "4.0", 0.25f), "3.2");
}

TEST_F(InterfaceTest, TextsFollowTheLanguage) {
    auto& s = show(
        R"({ "column": 4, "children": [ { "name": "btn_buy", "label": "" }, { "name": "Level", "label": "title_item_level", "values": ["$points"] }, { "name": "Item", "label": "{text}!" } ] })");
    // The value is the name of a text, and {text} shows that text's wording, so it follows the
    // language too.
    s.model.text = "greyhound";
    s.model.points = 3;
    frames(1);
    EXPECT_EQ(ui->texts.of("title_item_level", {"3"}), "Lv. 3");
    EXPECT_EQ(static_cast<Label&>(widget("Item")).text, "Greyhound!");
    const float english = widget("btn_buy").measure(0).x;
    ui->texts.choose("zh_cn");
    frames(1);
    EXPECT_EQ(static_cast<Label&>(widget("Item")).text, "灵缇!");
    EXPECT_NE(widget("btn_buy").measure(0).x, english);
    EXPECT_EQ(ui->texts.of("explained").find("{$"), std::string::npos);
}

TEST_F(InterfaceTest, TheAtlasFreesWhatIsNotDrawn) {
    Atlas atlas;
    std::vector<Atlas::Id> all;
    for (int i = 0; i < 400; ++i) {
        // The image is painted by a function, so the atlas can call it again when the room has
        // gone to others; i as the value of its texels tells the images apart.
        all.push_back(atlas.add(Sprite::Masks,
                                [i] { return Image{200, 150 + i % 40, std::vector<uint8_t>(size_t(200 * (150 + i % 40)), uint8_t(i))}; }));
        atlas.beginFrame();
        EXPECT_EQ(atlas.at(all.back()).w, 200) << i;  // 15 million texels through 4 million
    }
    const Sprite& first = atlas.at(all[0]);
    // Texels lie row by row, 2048 to a row. The first one of image 0 must be 0 and that of image 7
    // must be 7, although hundreds of images have passed through since.
    EXPECT_EQ(atlas.pages[0].pixels.get()[size_t(first.y) * 2048 + size_t(first.x)], 0);
    const Sprite& again = atlas.at(all[7]);
    EXPECT_EQ(atlas.pages[0].pixels.get()[size_t(again.y) * 2048 + size_t(again.x)], 7);
}

TEST_F(InterfaceTest, ItemsKeepTheirWidgetsWhenOthersGo) {
    auto& s = open(
        R"({ "name": "Rows", "column": 4, "each": "items", "by": "id", "item": { "bar": "$level", "ghost": true, "size": [0, 20], "play": "shake", "cue": "$level" } })");
    s.model.items = {{"a", 1}, {"b", 2}, {"c", 3}};
    s.show();
    frames(2);
    // Kept to show that b takes its widget along to the first place, as "by" goes by id.
    Widget* const second = widget("Rows").children[1].get();
    s.model.items.erase(s.model.items.begin());
    frames(1);
    EXPECT_EQ(widget("Rows").children[0].get(), second);
    // Compared by place, the cue would have gone from 1 to 2 and shaken the row.
    EXPECT_FALSE(s.settle());  // nothing happened to "b"
    s.model.items[0].level = 1;
    frames(1);
    EXPECT_TRUE(s.settle());
}

}  // namespace interface_test
