/*
 * Checks the helpers for lists, texts, objects, places and colliders, mostly with inputs whose
 * answer can be worked out by hand. Those that take time, iterateTask and the flickers, are driven
 * by running frames and write into a string, so that the order of their calls can be compared.
 * Random ones are checked by what must hold for each draw, such as a distance or the absence of
 * repeats.
 */
#include "engine/physics/collider.h"
#include "foundation/helpers/collider_extensions.h"
#include "foundation/helpers/list_extensions.h"
#include "foundation/helpers/scene_object_extensions.h"
#include "foundation/helpers/string_extensions.h"
#include "foundation/helpers/transform_extensions.h"
#include "tests/engine/recorder.h"

using namespace ListExtensions;
using namespace SceneObjectExtensions;

struct HelpersTest : EngineTest {};

TEST_F(HelpersTest, ListsGiveSomeOfTheirItems) {
    // An empty list gives the default value of its type, 0 or a null pointer, so a caller cannot
    // tell it from a real 0.
    EXPECT_EQ(getRandom(std::vector<int>{}), 0);
    EXPECT_EQ(getRandom(std::vector<SceneObject*>{}), nullptr);
    EXPECT_EQ(getRandom(std::vector{7}), 7);
    // Several items are drawn without repeats. Asking for 99 of 10 gives all ten, in another
    // order.
    std::vector<int> ten{0, 1, 2, 3, 4, 5, 6, 7, 8, 9}, drawn = getRandom(ten, 4), all = getRandom(ten, 99);
    EXPECT_EQ(std::set<int>(drawn.begin(), drawn.end()).size(), 4u);
    EXPECT_NE(all, ten);
    std::ranges::sort(all);
    EXPECT_EQ(all, ten);
    // A half keeps 5 of 10, each second one from the first. A tenth keeps one, the last. At 0.05
    // less than one item would be left, and the list comes back whole.
    EXPECT_EQ(filterByGranularity(ten, 0.5f), (std::vector{0, 2, 4, 6, 8}));
    EXPECT_EQ(filterByGranularity(ten, 0.1f), std::vector{9});
    EXPECT_EQ(filterByGranularity(ten, 0.05f), ten);
    EXPECT_EQ(itemsToString(std::vector{1, 2}) + itemsToString(std::vector<int>{}), "[1, 2][]");
}

TEST_F(HelpersTest, ListsAreWorkedThroughOneItemAtATime) {
    Scope owner;
    std::string done;
    auto note = [&](int& item) { done += std::to_string(game.clock.frame) + ":" + std::to_string(item) + " "; };
    iterateTask<int>(owner, {1, 2, 3}, note, 0.05f, [&] { done += "end"; });
    game.runFrames(10);
    // At sixty frames a second 0.05 seconds are 3 frames, hence the frames 1, 4 and 7.
    EXPECT_EQ(done, "1:1 4:2 7:3 end");
    done.clear();
    // With nothing to do the end comes within one frame, without waiting for the interval of a
    // second.
    iterateTask<int>(owner, {}, note, 1, [&] { done += "end"; });
    game.runFrames(1);
    EXPECT_EQ(done, "end") << "whoever waits for an empty list does not wait for ever";
}

TEST_F(HelpersTest, RewardsAreSummedByCurrency) {
    std::vector<Reward> sums =
        aggregate({Reward(ResourceType::Money, 10), Reward::item("turret"), Reward(ResourceType::Money, 5)});
    ASSERT_EQ(sums.size(), 2u);
    // The item comes first although money was named first, so the sums do not follow the order of
    // the input. The money is 10 + 5.
    EXPECT_EQ(sums[0].type, ResourceType::Generic);
    EXPECT_EQ(sums[1].amount(), 15);
}

TEST_F(HelpersTest, TextsAndNumbersReadWell) {
    using namespace StringExtensions;
    struct Case {
        std::string made, expected;
    };
    // A negative amount has its sign after the currency, and it is a real minus sign, not a
    // hyphen. The function escapeXml turns entities into characters, and in a single pass:
    // "&amp;lt;" becomes "&lt;" and not "<". The pretty format keeps at most one decimal and drops
    // a zero, so 2.04 reads "2".
    for (const Case& c : {Case{formatAsCurrency(0), "¥0"},
                          {formatAsCurrency(1234567), "¥1,234,567"},
                          {formatAsCurrency(2.5), "¥2"},
                          {formatAsCurrency(-1500, "$"), "$−1,500"},
                          {remove("player_missile_player_", {"player_", "enemy_"}), "missile_"},
                          {fillIn("{$Name}, {$Name}: {$Price}", {{"Name", "Ada"}, {"Price", "¥5"}}), "Ada, Ada: ¥5"},
                          {escapeXml("&lt;b&gt; &amp;lt; &amp;apos; &quot;&apos;"), "<b> &lt; &apos; \"'"},
                          {FloatExtensions::prettyFormat(3), "3"},
                          {FloatExtensions::prettyFormat(12.5f), "12.5"},
                          {FloatExtensions::prettyFormat(2.04f), "2"},
                          {FloatExtensions::prettyFormat(2.26f), "2.3"}})
        EXPECT_EQ(c.made, c.expected);
}

TEST_F(HelpersTest, APartFindsWhatItBelongsTo) {
    SceneObject& ship = game.scene().create("ship");
    SceneObject& hull = game.scene().create("hull", {.parent = &ship});
    SceneObject& hitBox = game.scene().create("hit box", {.parent = &hull});
    SceneObject& stored = game.scene().create("stored", {.parent = &hitBox, .active = false});
    EXPECT_EQ(findComponent<Recorder>(&hitBox), nullptr);
    EXPECT_EQ(findComponent<Recorder>(static_cast<SceneObject*>(nullptr)), nullptr);
    Recorder& above = ship.add<Recorder>();
    EXPECT_EQ(findComponent<Recorder>(&hitBox), &above);
    Recorder& below = stored.add<Recorder>();
    EXPECT_EQ(findComponent<Recorder>(&hitBox), &above);
    // Inactive objects below are searched only when asked for. Then the stored one wins over the
    // ship above.
    EXPECT_EQ(findComponent<Recorder>(&hitBox, true), &below) << "what lies below comes first";
    ship.setActive(false);
    EXPECT_EQ(findComponent<Recorder>(&hull), &above) << "the root counts as it is";
    // Parents come before their children, inactive ones are included, and the ship itself is not.
    EXPECT_EQ(getAllChildren(ship), (std::vector{&hull, &hitBox, &stored}));
}

TEST_F(HelpersTest, TheClosestIsTheFirstOfEqualOnesWithinItsRange) {
    Recorder &far = add("far", {.position = {150, 0, 0}}), &near = add("near", {.position = {0, 50, 0}}),
             &same = add("same", {.position = {0, 0, 50}});
    std::vector<SceneObject*> objects{&far.object(), &near.object(), &same.object()};
    // Near and same are both 50 away, so the first in the list wins; the next line turns the order
    // round and gets the other.
    EXPECT_EQ(findClosest(objects, {}), &near.object());
    EXPECT_EQ(findClosest(std::vector<Recorder*>{&same, &near}, {}), &same);
    EXPECT_EQ(findClosest({&far.object()}, {}, 100), nullptr);
    // A distance of -1 says that nothing was in range, so it must be checked before it is compared
    // with others.
    EXPECT_EQ(findClosestWithDistance({&far.object()}, {}, 100).distance, -1);
    EXPECT_EQ(findClosestWithDistance({&far.object()}, {}).distance, 150);
}

TEST_F(HelpersTest, FlickersEndAsTheyShould) {
    Recorder& lamp = add("lamp");
    game.runFrames(1);
    Recorder::take();
    std::string values;
    flickerActive(lamp.object(), true, {.count = 2, .interval = 0.05f, .onComplete = [&] { values += "shown "; }});
    flickerValue(game.scene(), true, [&](bool on) { values += on ? "on " : "off "; }, {.count = 1, .interval = 0.05f});
    // With a count of 0 there is nothing to flicker, and just the final value is given.
    flickerValue(game.scene(), false, [&](bool on) { values += on ? "on " : "off "; }, {.count = 0});
    game.runFrames(4);
    EXPECT_FALSE(lamp.object().active());
    game.runFrames(8);
    EXPECT_TRUE(lamp.object().active());
    EXPECT_EQ(values, "off off on on shown ");
    // Without a count or interval the end comes within the call: no frame is run before the
    // checks.
    flickerActive(lamp.object(), false, {.onComplete = [&] { values = "hidden"; }});
    EXPECT_FALSE(lamp.object().active());
    EXPECT_EQ(values, "hidden");
}

TEST_F(HelpersTest, PlacesKeepTheAxesThatAreLeftOut) {
    SceneObject& o = game.scene().create("o", {.position = {1, 2, 3}});
    TransformExtensions::setPosition(o.transform, {.y = 9});
    EXPECT_EQ(o.transform.position(), (Vector3{1, 9, 3}));
    // A bad number is refused before anything is written, so the old place stays.
    EXPECT_THROW(TransformExtensions::setPosition(o.transform, {.x = NAN}), std::domain_error);
    EXPECT_EQ(o.transform.position(), (Vector3{1, 9, 3}));
    Vector3 around = TransformExtensions::getRandomPointAround(o.transform, 5);
    // The point lies on a level circle: exactly 5 away, at the same height.
    EXPECT_NEAR(distance(around, o.transform.position()), 5, 1e-3f);
    EXPECT_EQ(around.y, 9);
}

TEST_F(HelpersTest, RandomPointsLieInOrOnTheShape) {
    // Away from the origin, so that points given in the ball's own space instead of the world's
    // would fail.
    auto& ball = game.scene().create("ball", {.position = {-50, -50, -50}}).add<SphereCollider>();
    ball.radius = 2;
    for (int i = 0; i < 100; ++i) {
        EXPECT_LE(distance(ColliderExtensions::randomPointInCollider(ball), ball.transform().position()), 2.001f);
        EXPECT_NEAR(distance(ColliderExtensions::randomPointOnCollider(ball), ball.transform().position()), 2, 0.001f);
    }
    View view;
    // The near side of the box, at z = 20, reaches to 1, so a point at 0.9 falls within the bounds
    // and one at 1.5 outside.
    auto screen = ColliderExtensions::getScreenBounds({{-1, -1, 20}, {1, 1, 22}}, view);
    EXPECT_TRUE(screen.contains(view.placeOf({0.9f, 0.9f, 20}).pixel) && screen.contains(view.size / 2.f));
    EXPECT_FALSE(screen.contains(view.placeOf({1.5f, 0, 20}).pixel));
}
