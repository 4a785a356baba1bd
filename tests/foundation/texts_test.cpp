/*
 * Checks how texts are found by key and completed before they are shown. The injector replaces
 * names in braces and restyles links; the player's ship name is inserted as plain text, so nothing
 * in it is treated as markup, placeholder or key.
 */
#include "engine/interface/texts.h"
#include "foundation/defaults_service.h"
#include "foundation/interface_texts.h"
#include "foundation/records/ship.h"
#include "foundation/text_injector.h"
#include "saves_fixture.h"

TEST(TextInjector, FillsInColoursAndMarksLinks) {
    struct Case {
        const char *text, *injected;
    };
    // The cases keep bare pointers, one of them into this string, so it has to outlive the loop.
    const std::string styled = "<color=#00FFFF><u><link=ice>the ice</link></u></color>";
    // What the injector does not know stays as it is: "{0}", a link with an empty id, a link
    // without an end. Both spellings of a link, with or without id and quotes, end in the same
    // form, and other attributes such as class are dropped.
    for (Case c :
         {Case{"Nothing <b>to do</b> {0}", "Nothing <b>to do</b> {0}"},
          {"{$key_unit2}, {$key_moveMode}", "2, Space"},
          {"<color={$OrangePrimary}>•</color>{$Neutral}", "<color=#FEB800>•</color>#FFFFFF"},
          {"of <link id='ice' class=x>the ice</link>.", "of <color=#00FFFF><u><link=ice>the ice</link></u></color>."},
          {"<link=ice>the ice</link>", styled.c_str()},
          {"<link id=''>no name</link><link  id=\"ice\">the ice</link>",
           "<link id=''>no name</link><color=#00FFFF><u><link=ice>the ice</link></u></color>"},
          {"<link=ice>without an end", "<link=ice>without an end"}})
        EXPECT_EQ(TextInjector::getInjectedText(c.text), c.injected);
}

TEST_F(SavesTest, TextsNameTheShipThatThePlayerFlies) {
    auto rename = [](const std::string& name) {
        Ship ship = PrefsService::currentPlayerShip();
        ship.display.name = name;
        PrefsService::setCurrentPlayerShip(ship);
    };
    // Two names in a row, so a result remembered from the first would be noticed. The second
    // contains markup and a placeholder, and neither may take effect.
    rename("Frostfall");
    EXPECT_EQ(TextInjector::getInjectedText("Hold, {$playerShipName}!"), "Hold, " + ui::plainText("Frostfall") + "!");
    rename("<b>{$Neutral}");
    EXPECT_EQ(TextInjector::getInjectedText("{$playerShipName}"), ui::plainText("<b>{$Neutral}"))
        << "read anew, and never as markup";
    // "btn_cancel" is a real key, as the next test shows, so a ship of that name would otherwise
    // be displayed as "Cancel".
    EXPECT_FALSE(InterfaceTexts::find(ui::plainText("btn_cancel"))) << "nor as the key of a text";
}

// Names of prefabs serve as keys too. An unknown key gives no value, not an empty text.
TEST(InterfaceTexts, CallItemsByTheirNames) {
    EXPECT_EQ(InterfaceTexts::find("btn_cancel"), "Cancel");
    EXPECT_EQ(InterfaceTexts::find("player_orca"), "Orca");
    EXPECT_EQ(InterfaceTexts::find("ability_speed_active_description"), "You fly nearly twice as fast.");
    EXPECT_EQ(InterfaceTexts::find("no such thing"), std::nullopt);
}
