/*
 * Clicks its way through five menu scenes, 250 presses in each, to show that a player does not get
 * stuck. Each round collects the usable, tappable widgets of the reachable screens, takes one with
 * the lowest count in pressed and clicks it with input events. Before the next press, something
 * must again be pressable within longestWait. The counts carry over from scene to scene, so
 * buttons already tried give way to new ones.
 */
#include "engine/interface/screen.h"
#include "engine/interface/widgets/widget.h"
#include "engine/math/random.h"
#include "tests/hangar/hangar_fixture.h"
#include "tests/menus/menu_fixture.h"

/// Somebody who wants to know what each button does: he always presses the one that he has pressed least.
struct EveryButtonTest : MenuTest {
    static void collect(ui::Widget& widget, std::vector<ui::Widget*>& found) {
        if (widget.usable() && widget.tappable()) found.push_back(&widget);
        for (auto& child : widget.children) collect(*child, found);
    }
    std::vector<ui::Widget*> buttons() const {
        std::vector<ui::Widget*> found;
        for (ui::Screen* screen : menuGame.interface->reachable()) collect(*screen->root, found);
        return found;
    }
    int& timesPressed(const ui::Widget& button) {
        // Counted by screen name and action, not by address, so a button that is built anew keeps
        // its count. An unseen key starts at 0.
        return pressed[button.screen()->name + " " + button.tap + button.change];
    }
    ui::Widget& newestToHim() {
        std::vector<ui::Widget*> all = buttons();
        // min_element takes the first of equal counts, so the shuffle decides ties. The list must
        // not be empty, which the test waits for.
        Random::shuffle(all);
        return **std::ranges::min_element(all, {}, [this](ui::Widget* button) { return timesPressed(*button); });
    }
    void press(ui::Widget& button) {
        ++timesPressed(button);
        // Read before the events, since the press may take the button away.
        last = button.title();
        const Vector2 middle = button.box.centre() * menuGame.interface->pixelsPerUnit();
        for (InputEvent event : {InputEvent{.kind = InputEvent::PointerMove, .pixel = middle},
                                 InputEvent{.kind = InputEvent::KeyDown, .key = "left button"},
                                 InputEvent{.kind = InputEvent::KeyUp, .key = "left button"}}) {
            menuGame.input.add(event);
            menuGame.runFrames(1);
        }
    }

    /// By their screens and what they do.
    std::map<std::string, int> pressed;
    std::string last;
};

/// From menu to menu, wherever the buttons lead.
TEST_F(EveryButtonTest, LeadsToWhereOneCanGoOn) {
    constexpr int presses = 250, pressesInARow = 50;
    constexpr double longestWait = 20;
    HangarTest::unlockAll();
    HangarTest::setPurse(400'000, 12);
    for (const char* scene : {"MenuScene", "HangarScene", "LevelSelectScene", "OutlawsMenuScene", "OutlawsMapScene"}) {
        for (int press = 0; press < presses; ++press) {
            // Opened at presses 0, 50, 100, 150 and 200, and also after a press that led into a
            // battle.
            if (press % pressesInARow == 0 || menuGame.scene().name == "BattleScene") open(scene);
            ASSERT_TRUE(menuGame.runUntil([this] { return !buttons().empty(); }, longestWait))
                << "nothing can be pressed in " << menuGame.scene().name << " after " << last;
            this->press(newestToHim());
            menuGame.runFrames(10);
        }
    }
}
