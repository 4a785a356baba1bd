/*
 * Runs templates, written as JSON in the tests, against a model and checks the widgets that come
 * of them. The usual path is write() or show(), a change to screen->model, some frames in which
 * the widgets take it over, and a look at their texts, boxes or the paint version. Without a frame
 * in between, a change to the model has not reached the widgets yet. Some tests replace game.draw
 * to examine single pictures, and one opens its screen through a component instead.
 */
#include <set>

#include "engine/interface/widgets/label.h"
#include "engine/interface/widgets/pictures.h"
#include "interface_fixture.h"

namespace interface_test {

// Templates and the models that they follow.

TEST_F(InterfaceTest, WrongNamesSayWhereTheyStandAndWhatMayBeMeant) {
    struct Case {
        const char *json, *error;
    };
    // A near name is offered where one is found, 'hull' for the field 'hul', while the icon 'hul'
    // gets no offer. Within "each" the names are those of the item, so '$levle' is compared with
    // 'level'. With "use", the message names the label that the template has made, not the
    // template.
    for (Case c :
         {Case{R"({ "label": "btn_buy", "colr": "ice" })",
               R"(label "btn_buy", colr: unknown field 'colr', but there is 'colour')"},
          {R"({ "children": [ { "name": "Hull", "bar": "$hul" } ] })",
           "bar 'Hull', bar: the model has no 'hul', but there is 'hull'"},
          {R"({ "bar": "$text" })", R"(bar "$text", bar: the model's 'text' is of another kind)"},
          {R"({ "label": "btn_bye" })", R"(label "btn_bye": there is no text 'btn_bye')"},
          {R"({ "icon": "hul" })", R"(icon "hul": there is no icon 'hul')"},
          {R"({ "panel": "crad" })", R"(panel "crad": there is no panel 'crad', but there is 'card')"},
          {R"({ "show": "$page=Gnu" })", "a widget, show: 'Gnu' is none of: Gun, Missile"},
          {R"({ "each": "items", "item": { "label": "$levle" } })",
           R"(label "$levle", label: the model has no 'levle', but there is 'level')"},
          {R"({ "each": "items", "by": "name", "item": {} })", "a widget: unknown field 'name'"},
          {R"({ "tap": "buy" })", "a widget: nobody listens to 'buy'"},
          {R"({ "children": [ { "use": "Caption", "text": "btn_buy", "colr": "ice" } ] })",
           R"(label "btn_buy", colr: unknown field 'colr', but there is 'colour')"},
          {R"({ "size": [1, 2, 3] })", "a widget, size: expected numbers in [ ], one for each axis, not [1,2,3]"}}) {
        write(c.json);
        std::string place = screen->name + ", " + screen->name + ", ";
        try {
            screen->show(ui());
            ADD_FAILURE() << c.json;
        } catch (const std::exception& e) {
            EXPECT_EQ(e.what(), place + c.error);
        }
    }
    write("{}").on("buy", [] {});
    EXPECT_THROW(screen->show(ui()), std::runtime_error) << "nothing sends it";
}

TEST_F(InterfaceTest, WhatDiffersIsRefreshedAndNothingElseIsPainted) {
    show(
        R"({ "column": 4, "children": [ { "name": "Number", "label": "{points|,}" }, { "name": "Captain", "data": "captain", "label": "$name" } ] })");
    unsigned before = ui().paint().version;
    frames(5);
    EXPECT_EQ(ui().paint().version, before);
    // Two changes before one frame cost one painting. $name is looked up in the captain, and an
    // empty captain hides the widget.
    screen->model.points = 12345;
    screen->model.captain = {"Maxim"};
    frames(1);
    EXPECT_EQ(widget<ui::Label>("Number").text, "12,345");
    EXPECT_EQ(ui().paint().version, before + 1);
    EXPECT_TRUE(widget("Captain").visible());
    screen->model.captain.reset();
    frames(1);
    EXPECT_FALSE(widget("Captain").visible());
    before = ui().paint().version;
    game.cameras.size *= 1.5f;
    frames(1);
    EXPECT_EQ(ui().paint().version, before + 1) << "the window has grown, and kept its shape";
}

/// On a screen with more pictures than frames.
TEST_F(InterfaceTest, WhatMovesGoesOnWithEveryPictureAndAsOne) {
    struct Picture {
        // Where the first vertex of text lies, and how far it is from the vertex painted just
        // before it, which belongs to the bar.
        Vector2 text, gap;
    };
    auto expectGliding = [this] {
        std::vector<Picture> pictures;
        game.draw = [&] {
            auto& all = ui().paint().vertices;
            auto text = std::ranges::find(all, float(int(ui::Painter::Text)), &ui::Painter::Vertex::kind);
            ASSERT_TRUE(text != all.begin() && text != all.end());
            pictures.push_back({text->at, text->at - text[-1].at});
        };
        for (int i = 0; i < 36; ++i) game.advance(1 / 144.0);
        // The callback refers to the local `pictures`, so it is taken back before they go.
        game.draw = {};
        for (size_t i = 8; i < pictures.size(); ++i) {  // it has begun by then
            // At 144 pictures a second each must differ from the last, or the movement would
            // stutter; the gap must stay, or bar and text would be seen to slide against each
            // other.
            EXPECT_GT(distance(pictures[i].text, pictures[i - 1].text), 0.1f) << "picture " << i;
            EXPECT_LT(distance(pictures[i].gap, pictures[i - 1].gap), 0.01f) << "picture " << i;
        }
    };
    // The bar has to come before the label, as the gap is taken from the vertex before the text.
    // The 3.3 keeps the text off whole units, so that rounding it apart from the bar would show.
    const std::string sign = R"("children": [ { "bar": 1, "at": "fill" }, { "label": "btn_buy", "pos": [4, 3.3] } ])";
    show(R"({ "children": [ { "at": "top-left", "size": [80, 40], "motion": "arrive", )" + sign + "} ] }");
    expectGliding();
    game.cameras.size = {1920, 1080};
    show(R"({ "scroll": true, "children": [ { "size": [80, 1500], "children": [
              { "at": "top-left", "pos": [0, 220], "size": [80, 40], )" +
         sign + "} ] } ] }");
    // The wheel event names no place, so the pointer is first moved over what shall scroll.
    ui().handle({.kind = InputEvent::PointerMove, .pixel = {40, 40}});
    ui().handle({.kind = InputEvent::Wheel, .way = {0, -1}});
    expectGliding();
}

TEST_F(InterfaceTest, WhatIsBroughtIntoSightIsThereAtOnce) {
    show(R"({ "scroll": true, "children": [ { "size": [80, 1500], "children": [
              { "label": "btn_buy", "at": "top-left", "pos": [0, 500] },
              { "name": "End", "at": "top-left", "pos": [0, 900], "size": [80, 40] } ] } ] })");
    // Exact heights of the text, without repeats: a jump leaves two of them, a glide would add
    // those on the way.
    std::set<float> places;
    game.draw = [&] {
        auto& all = ui().paint().vertices;
        places.insert(std::ranges::find(all, float(int(ui::Painter::Text)), &ui::Painter::Vertex::kind)->at.y);
    };
    for (int picture = 0; picture < 20; ++picture) {
        if (picture == 10) ui().post(*screen, [this] { screen->reveal("End"); });
        game.advance(1 / 144.0);
    }
    game.draw = {};
    EXPECT_EQ(places.size(), 2u) << "where it was, and where it is now";
}

TEST_F(InterfaceTest, ListsSortFilterSelectAndReuseTheirRows) {
    write(
        R"({ "name": "List", "list": true, "each": "items", "by": "id", "selection": "$chosen", "sort": "$sort", "filter": { "kind": "$wanted" },
               "change": "chosen", "item": { "panel": "row", "size": [0, 44], "tap": "open", "children": [ { "label": "$id" } ] } })");
    Model& model = screen->model;
    // 37 and 500 share no divisor, so each level from 0 to 499 occurs once. Every fifth item is a
    // Missile, and their levels are the multiples of 5, from 0 to 495.
    for (int i = 0; i < 500; ++i)
        model.items.push_back({"item " + std::to_string(i), i * 37 % 500, i % 5 ? Kind::Gun : Kind::Missile});
    Item opened;
    int chosen = 0;
    screen->on("open", [&](const Item& item) { opened = item; });
    screen->on("chosen", [&] { ++chosen; });
    screen->show(ui());
    frames(2);
    auto& rows = widget("List").children;
    EXPECT_EQ(rows.size(), 15u) << "720 / 50, and no more";
    const ui::Widget* first = rows[0].get();

    model.sort = "-level";
    model.wanted = "Missile";
    frames(1);
    tap(*rows[1]);
    // The first widget is the same although it now shows another item: rows are filled anew, not
    // rebuilt.
    EXPECT_EQ(rows[0].get(), first);
    EXPECT_EQ(opened.id, model.chosen);
    EXPECT_EQ(chosen, 1);
    EXPECT_EQ(opened.kind, Kind::Missile);
    EXPECT_EQ(opened.level, 490) << "after 495";

    ui().handle({.kind = InputEvent::PointerMove, .pixel = {640, 360}});
    ui().handle({.kind = InputEvent::Wheel, .way = {0, -40}});
    frames(300);
    tap(*rows.back());
    EXPECT_EQ(opened.level, 0) << "it came to rest at the end";
    EXPECT_NEAR(rows.back()->box.max.y, 720, 0.1f);
    // Item 5 has level 5 * 37 = 185 and is a Missile, so the filter keeps it; it stands 62 rows
    // below the first, (495 - 185) / 5, and well above the end where the list now rests.
    model.chosen = "item 5";
    frames(1);
    EXPECT_TRUE(std::ranges::any_of(rows, [](auto& row) { return row->isChosen; })) << "it scrolls to what is chosen";
    model.items.clear();
    frames(100);
    EXPECT_EQ(rows.size(), 0u);
}

TEST_F(InterfaceTest, ACardFitsIntoTheScreenHoweverLargeThePlayerWantsTheInterface) {
    write(R"({ "children": [ { "name": "Card", "panel": "card", "at": "center", "size": [900, 632] } ] })").show(ui());
    frames(1);
    EXPECT_EQ(widget("Card").box.size(), Vector2(900, 632));
    // Leaves 1024 by 576 units: the width of 900 still fits, the height of 632 does not and is cut
    // to 576.
    ui().zoom = 1.25f;
    frames(1);
    EXPECT_EQ(widget("Card").box.size(), Vector2(900, 720 / 1.25f));
}

TEST_F(InterfaceTest, AScreenHasTheRoomThatItNeedsHoweverLargeThePlayerWantsTheInterface) {
    show(R"({ "size": [1200, 0] })");
    // 1280 / 1.25 would be 1024, less than the 1200 that the screen asks for, so the zoom gives
    // way; 1280 / 0.8 is 1600 and leaves room enough. Once the screen is hidden, 1024 is right
    // again.
    for (auto [zoom, width] : {std::pair(1.f, 1280.f), {1.25f, 1200.f}, {0.8f, 1600.f}}) {
        ui().zoom = zoom;
        EXPECT_FLOAT_EQ(ui().size().x, width) << zoom;
    }
    ui().zoom = 1.25f;
    screen->hide();
    EXPECT_FLOAT_EQ(ui().size().x, 1024);
}

TEST_F(InterfaceTest, SectionsStandUnderTheirHeaders) {
    write(R"({ "name": "List", "list": true, "each": "items", "by": "id", "section": "kind", "between": 0,
               "header": { "size": [0, 20], "children": [ { "label": "$kind" } ] }, "item": { "size": [0, 100], "children": [ { "label": "$id" } ] } })");
    // c joins a under Missile, though b stands between them, and Missile comes first because a
    // does. A header of 20 and items of 100 without gaps give 0, 20 and 120, then 220 and 240.
    screen->model.items = {{"a", 1, Kind::Missile}, {"b", 2, Kind::Gun}, {"c", 3, Kind::Missile}};
    screen->show(ui());
    frames(2);
    std::string shown;
    for (auto& row : widget("List").children)
        shown += static_cast<ui::Label&>(*row->children[0]).text + " " + std::to_string(int(row->box.min.y)) + " ";
    EXPECT_EQ(shown, "Missile 0 a 20 c 120 Gun 220 b 240 ");
}

TEST_F(InterfaceTest, ItemsKeepTheirWidgetsWhenOthersGo) {
    write(R"({ "name": "Rows", "column": 4, "each": "items", "by": "id",
               "item": { "bar": "$level", "ghost": true, "size": [0, 20], "play": "shake", "cue": "$level" } })");
    screen->model.items = {{"a", 1}, {"b", 2}, {"c", 3}};
    screen->show(ui());
    frames(2);
    // Held over the change to show that "by" ties a widget to its item's id: b moves up to the
    // first place with the widget it had.
    ui::Widget* second = widget("Rows").children[1].get();
    screen->model.items.erase(screen->model.items.begin());
    frames(1);
    EXPECT_EQ(widget("Rows").children[0].get(), second);
    // settle() ends what is moving and says whether there was anything. Compared by place, the cue
    // would have gone from 1 to 2 and started the shaking.
    EXPECT_FALSE(screen->settle()) << "nothing happened to b";
    screen->model.items[0].level = 1;
    frames(1);
    EXPECT_TRUE(screen->settle());
    EXPECT_FALSE(second->tappable()) << "nobody asks which of them is chosen";
}

TEST_F(InterfaceTest, ARowMovesWhenItIsChosen) {
    write(R"({ "name": "Rows", "column": 4, "each": "items", "by": "id", "selection": "$chosen",
               "item": { "bar": 1, "size": [0, 20], "play": "shake" } })");
    screen->model.items = {{"a"}, {"b"}};
    // Set before the first showing, so that the row does not count as newly chosen; without a
    // "cue" it is the choice that plays the motion.
    screen->model.chosen = "a";
    screen->show(ui());
    frames(2);
    EXPECT_FALSE(screen->settle()) << "it was chosen before";
    screen->model.chosen = "b";
    frames(1);
    EXPECT_TRUE(screen->settle());
}

TEST_F(InterfaceTest, ABarFillsUpWhenItAppearsAndRunsToANewValue) {
    write(R"({ "name": "Rows", "column": 4, "each": "items", "by": "id",
               "item": { "bar": "$level", "count": 0.5, "size": [0, 20] } })");
    screen->model.items = {{"a", 1}};
    screen->show(ui());
    frames(2);
    auto& bar = static_cast<ui::Bar&>(*widget("Rows").children[0]);
    // The bar starts from empty and takes its time: after two frames it is short of 0.9, and
    // thirty more are enough for the 0.5 of "count".
    EXPECT_LT(bar.level(), 0.9f);
    frames(30);
    EXPECT_EQ(bar.level(), 1);
    screen->model.items[0].level = 0;
    frames(2);
    EXPECT_GT(bar.level(), 0.1f);
    EXPECT_TRUE(screen->settle());
    EXPECT_EQ(bar.level(), 0);
}

TEST_F(InterfaceTest, WrongNamesInAModelAreLoggedOnceAndLeaveAGap) {
    show(R"({ "children": [ { "icon": "$text" }, { "label": "$wanted" }, { "panel": "card", "edge": "$chosen" },
              { "each": "items", "sort": "$sort", "column": 4, "item": { "label": "$id" } } ] })");
    screen->model.items = {{"a"}, {"b"}};
    // One wrong name reaches the icon, the edge and the sorting, and the colour in `wanted` makes
    // the fourth message; ten frames and two items must not multiply them.
    screen->model.text = screen->model.sort = screen->model.chosen = "hul";
    screen->model.wanted = "<color=hul>x";
    frames(10);
    auto errors = takeLog();
    EXPECT_EQ(errors.size(), 4u) << testing::PrintToString(errors);
}

TEST_F(InterfaceTest, TextsFollowTheLanguage) {
    texts["title_level"] = "Lv. {0}";
    texts["ship"] = "Greyhound";
    show(
        R"({ "column": 4, "children": [ { "name": "btn_buy", "label": "" }, { "name": "Level", "label": "title_level", "values": ["$points"] },
              { "name": "Item", "label": "{text}!" } ] })");
    // {text} gives "ship", which is itself the name of a text and is translated in turn.
    screen->model.text = "ship";
    screen->model.points = 3;
    frames(1);
    EXPECT_EQ(ui().texts.of("title_level", {"3"}), "Lv. 3");
    EXPECT_EQ(widget<ui::Label>("Item").text, "Greyhound!");
    float english = widget("btn_buy").measure(0).x;
    texts["btn_buy"] = "购买";
    texts["ship"] = "灵缇";
    ui().texts.change();
    frames(1);
    EXPECT_EQ(widget<ui::Label>("Item").text, "灵缇!");
    EXPECT_NE(widget("btn_buy").measure(0).x, english);
}

TEST_F(InterfaceTest, AShipIsPicturedWithTheModelThatItWears) {
    game.templates.add("tinker", R"({ "components": { "ModelRenderer": { "model": "loot_crate" } } })");
    // Expects nothing further: an exception from show() would fail it. The picture is named after
    // a template of the game, whose ModelRenderer names the model.
    show(R"({ "picture": "model/tinker", "size": [64, 64] })");
}

TEST_F(InterfaceTest, WhatAPlayerTypedIsNeverMarkup) {
    texts["greeting"] = "<b>{0}</b>";
    // Has to come out as the 13 characters typed, with <b>, {0} and btn_buy taken for letters,
    // although it is put into a text whose own <b> and {0} do count.
    const std::string name = ui::plainText("<b>{0}btn_buy");
    show(R"({ "name": "Name", "label": "greeting", "values": ["$text"] })");
    screen->model.text = name;
    frames(1);
    ui::TextBlock block = ui().kit().layOut(ui().kit().theme.text("body"), ui().texts.of("greeting", {name}));
    size_t drawn = size_t(std::ranges::count_if(block.glyphs, [](auto& ink) { return ink.glyph->sprite != 0; }));
    EXPECT_EQ(drawn, std::string("<b>{0}btn_buy").size());
}

TEST_F(InterfaceTest, AScreenOfAComponentIsOpenWhileThatIsOn) {
    struct Shop : UIController<Model> {
        Shop() : UIController("Shop") { on("buy", &Shop::buy); }
        void buy(const Item& item) { bought = item.id; }
        std::string bought;
    };
    ui().kit().templates.add("Shop",
                             R"({ "each": "items", "column": 4, "item": { "tap": "buy", "size": [100, 40] } })");
    Shop& shop = game.scene().create("shop").add<Shop>();
    shop.model.items = {{"tea"}, {"ice"}};
    // The screen follows its component when a frame runs, so one passes after each change before a
    // tap is tried.
    frames(1);
    EXPECT_TRUE(ui().tap("buy", 1));
    EXPECT_EQ(shop.bought, "ice");
    shop.object().setActive(false);
    frames(1);
    EXPECT_FALSE(ui().tap("buy"));
    shop.object().setActive(true);
    frames(1);
    EXPECT_TRUE(ui().tap("buy"));
    shop.object().destroy();
    frames(1);
    EXPECT_FALSE(ui().tap("buy"));

    Engine bare;  // without an interface
    Shop& hidden = bare.scene().create("shop").add<Shop>();
    bare.runFrames(1);
    EXPECT_TRUE(hidden.running());
}

TEST_F(InterfaceTest, AnotherLookKeepsWhatIsOpen) {
    show(
        R"({ "children": [ { "use": "Button", "text": "btn_buy", "name": "Buy", "at": "top-left", "touch": { "size": [0, 50] } } ] })");
    // The screen is the asker here. Hiding it later does not end it, so the question has to
    // survive reload(), hide() and the change to touch.
    ui().ask(*screen, {.text = "btn_back"});
    frames(30);
    ui().reload();
    EXPECT_EQ(takeLog().size(), 1u) << "the template of the test has no file";
    EXPECT_TRUE(screen->isOpen());
    screen->hide();
    frames(1);
    ui().setTouch(true);
    frames(1);
    EXPECT_EQ(ui().pixelsPerUnit(), 1);
    EXPECT_TRUE(key("escape")) << "the question is still there";
}

}  // namespace interface_test
