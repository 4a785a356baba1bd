/*
 * Checks how numbers and text become what is drawn, down to the distance field of an image and the
 * atlas that holds images. The tests of numbers and of the field call plain functions. Those on
 * layout take a style from the theme, call layOut() and judge the size and glyphs of the block,
 * often against a second layout, since real widths depend on the fonts. Two tests go through
 * show() and measure widgets instead.
 */
#include "engine/interface/look/distance_field.h"
#include "engine/interface/values.h"
#include "engine/interface/widgets/label.h"
#include "interface_fixture.h"

namespace interface_test {

TEST(Numbers, AreWrittenForPeople) {
    struct Case {
        double number;
        const char *format, *written;
    };
    // A half goes to the even neighbour, 2.5 to "2". Whole percents are not rounded up to full, so
    // 0.997 is 99%, yet 0.001 is shown as 1% and not as nothing. The sign follows the rounded
    // number, which makes -0.2 a "+0". ":" writes seconds, 428 = 7 * 60 + 8, and "^" rounds up.
    for (Case c : {Case{3.25, "", "3.25"},
                   {7820, "", "7820"},
                   {7820, ",", "7,820"},
                   {-1234567.25, ",0.00", "−1,234,567.25"},
                   {2.5, "0", "2"},
                   {0.25, "%", "25%"},
                   {0.997, "%", "99%"},
                   {0.997, "0.0%", "99.7%"},
                   {0.001, "%", "1%"},
                   {1, "%", "100%"},
                   {0.01f + 99 * 0.01f, "%", "100%"},  // the right end of a slider
                   {3, "+", "+3"},
                   {-0.2, "+0", "+0"},
                   {1600, "+,", "+1,600"},
                   {7, "00", "07"},
                   {428, ":", "7:08"},
                   {17.1, "^", "18"}})
        EXPECT_EQ(ui::formatted(c.number, c.format), c.written) << c.number << " " << c.format;
    EXPECT_THROW(ui::formatted(1, "n0"), std::runtime_error);
}

TEST(Numbers, RunToTheirNewValue) {
    EXPECT_EQ(ui::counted("1,000 / 2,000", "2,000 / 2,000", 0.5f), "1,500 / 2,000");
    // The numbers are counted one by one, not as a time: 7 gives 3.5, written 4, and 08 gives 04.
    // The 18 in the tag stays.
    EXPECT_EQ(ui::counted("", "<size=18>7:08", 0.5f), "<size=18>4:04");
    EXPECT_EQ(ui::counted("", "8 / 15", 0.5f), "4 / 15") << "there is always room for 15";
    EXPECT_EQ(ui::counted("3.0", "4.0", 0.25f), "3.2");
}

TEST_F(InterfaceTest, TextBreaksShortensAndShrinks) {
    const ui::TextStyle& style = ui().kit().theme.text("body");
    auto lines = [&](const std::string& text, const ui::TextRoom& room) {
        return std::lround(ui().kit().layOut(style, text, room).size.y / (style.size * style.leading));
    };
    EXPECT_EQ(lines("the ice is ours", {}), 1);
    EXPECT_EQ(lines("the ice is ours", {.width = 60}), 2);
    EXPECT_EQ(lines("the ice is ours", {.width = 60, .tooLong = ui::TextRoom::Exceed}), 1);
    EXPECT_EQ(lines("the ice\nis ours\n", {}), 3);
    EXPECT_EQ(lines("所有的水归我们所有的水归我们", {.width = 100}), 2) << "breaks anywhere";
    // Three of the eight characters fit in a line, so three lines would do if any break were
    // allowed; the brackets make it four.
    EXPECT_EQ(lines("水归（我们）所有", {.width = style.size * 3.5f}), 4) << "but not behind an opening bracket";

    float whole = ui().kit().layOut(style, "the ice is ours").size.x;
    for (auto [text, most] : {std::pair("the ice is ours", 8), std::pair("所有的水归我们。", 5)}) {
        // Half a character too narrow for one line. Filling the first line would leave hardly
        // anything for the second; at most five of the eight Chinese characters may stay in it.
        const ui::TextBlock block =
            ui().kit().layOut(style, text, {.width = ui().kit().layOut(style, text).size.x - style.size / 2});
        EXPECT_LE(std::ranges::count(block.glyphs, block.glyphs[0].at.y, [](auto& ink) { return ink.at.y; }), most)
            << "no last word stands alone";
    }
    ui::TextBlock shortened =
        ui().kit().layOut(style, "the ice is ours", {.width = whole / 2, .tooLong = ui::TextRoom::Shorten});
    EXPECT_LE(shortened.size.x, whole / 2 + 0.5f);
    EXPECT_LT(shortened.glyphs.size(), 13u);
    // 0.8 of the size fits and is above the least of 0.7, so the text shrinks to that.
    ui::TextBlock smaller = ui().kit().layOut(
        style, "the ice is ours", {.width = whole * 0.8f, .tooLong = ui::TextRoom::Shorten, .leastSize = 0.7f});
    EXPECT_NEAR(smaller.glyphs[0].size, style.size * 0.8f, 0.1f);
}

TEST_F(InterfaceTest, CapitalsLeaveUnitsAsTheyAre) {
    auto glyphs = [&](const std::string& text) {
        return ui().kit().layOut(ui().kit().theme.text("title"), text).glyphs;
    };
    EXPECT_EQ(glyphs("a 5km")[0].glyph, glyphs("A")[0].glyph);
    // The m belongs to 5km and keeps its small form, while the a before it is drawn as A.
    EXPECT_NE(glyphs("a 5km").back().glyph, glyphs("m")[0].glyph);
}

TEST_F(InterfaceTest, MarksThatEveryFontHasAreWideAmongChineseCharacters) {
    auto width = [&](const std::string& text) { return ui().kit().layOut(ui().kit().theme.text("body"), text).size.x; };
    // An ellipsis among Chinese characters is as wide as one of them, so two and 冰 make three;
    // before "ice" it stays narrow.
    EXPECT_FLOAT_EQ(width("……冰"), 3 * width("冰"));
    EXPECT_FLOAT_EQ(width("“冰”"), 3 * width("冰"));
    EXPECT_LT(width("…ice"), width("冰") + width("ice"));
    EXPECT_FLOAT_EQ(width("<b>冰</b> 冰"), width("<b>冰</b>冰")) << "words that code has joined";
    EXPECT_FLOAT_EQ(width("冰4112"), width("冰") + width("4112")) << "figures look the same everywhere";
}

TEST_F(InterfaceTest, ANumberThatRunsDownKeepsTheRoomOfWhereItBegan) {
    show(R"({ "name": "money", "label": "{points|,}", "count": 0.5 })");
    screen->model.points = 24'000;
    frames(60);
    // The width of "24,000" at rest. While the number runs down to 900 the label goes on asking
    // for that much, so what stands beside it need not move with each figure that falls away.
    const float whole = widget("money").measure(0).x;
    screen->model.points = 900;
    frames(2);
    EXPECT_EQ(widget("money").measure(0).x, whole);
    frames(60);
    EXPECT_LT(widget("money").measure(0).x, whole);
}

TEST_F(InterfaceTest, ARowIsAsHighAsItsTextInTheWidthThatIsLeft) {
    show(R"({ "children": [ { "at": "top-left", "size": [200, 0], "column": 0, "children": [
        { "row": 10, "children": [ { "size": [90, 10] }, { "name": "beside", "label": "所有的水归我们所有", "wrap": true, "grow": 1 } ] },
        { "row": 0, "children": [ { "name": "alone", "label": "所有的水归我们所有", "wrap": true, "grow": 1 } ] } ] } ] })");
    // 200 less the 90 of the first child and the gap of 10. Alone, the text has the whole 200, so
    // here it takes twice the lines.
    EXPECT_EQ(widget("beside").box.size().x, 100);
    EXPECT_NEAR(widget("beside").box.size().y, 2 * widget("alone").box.size().y, 1);
}

TEST(DistanceField, SaysHowFarTheEdgeIs) {
    constexpr int reach = 4;
    ui::Image bar{8, 5, std::vector<uint8_t>(40, 255)};  // its upper edge goes through the middle of the first row
    // 128 is half covered, so the edge runs through the centres of row 0; the other sides are full
    // up to their border, half a texel beyond the centres.
    std::fill_n(bar.pixels.begin(), 8, uint8_t(128));
    const ui::Image field = ui::distanceField(bar, reach);
    ASSERT_EQ(field.width, 16);
    ASSERT_EQ(field.height, 13);
    struct Case {
        int x, y;
        float inside;
    };
    // The third number is the distance inside the edge in texels. At 9, 6 the centre is 1.5 beyond
    // both borders, and the root of 4.5 is about 2.1. At -4, -4 it is more than 5 away, which is
    // held at -4 and gives the value 0.
    for (Case c : {Case{4, 0, 0}, {4, 2, 2}, {0, 2, 0.5f}, {4, -2, -2}, {-3, 2, -2.5f}, {9, 6, -2.1f}, {-4, -4, -4}})
        EXPECT_NEAR(field.pixels[size_t((c.y + reach) * 16 + c.x + reach)], 128 + c.inside / reach * 128, 5)
            << c.x << ", " << c.y;
}

TEST_F(InterfaceTest, TheAtlasFreesWhatIsNotDrawn) {
    ui::Atlas atlas;
    std::vector<ui::Atlas::Id> all;
    for (int i = 0; i < 400; ++i) {
        int height = 150 + i % 40;
        // The atlas is given a function and not pixels, so that it can paint an image again after
        // giving up its room.
        all.push_back(atlas.add(ui::Sprite::Masks, [=] {
            return ui::Image{200, height, std::vector<uint8_t>(size_t(200 * height), uint8_t(i))};
        }));
        atlas.beginFrame();
        EXPECT_EQ(atlas.at(all.back()).width, 200) << i << ": 15 million texels through 4 million";
    }
    // Takes what is new so far out of the way, so the calls below hand over just what at() has
    // painted again.
    atlas.copyNew(true, [](const ui::Sprite&, const uint8_t*) {});
    for (int i : {0, 7}) {
        const ui::Sprite& again = atlas.at(all[size_t(i)]);
        std::vector<uint8_t> seen;
        atlas.copyNew(false, [&](const ui::Sprite& framed, const uint8_t* pixels) {
            EXPECT_EQ(framed.x, again.x - 1);
            seen.assign(pixels, pixels + 2 * framed.width);
        });
        ASSERT_EQ(seen.size(), 2 * 202u);
        // A frame of one texel makes 200 into 202. Index 202 begins the second row, still frame,
        // and 203 is the first texel of the image, filled with i.
        EXPECT_EQ(seen[202], 0) << "the frame";
        EXPECT_EQ(seen[203], i);
    }
}

}  // namespace interface_test
