#pragma once

#include "engine/base/holds.h"
#include "engine/scene/component.h"
#include "foundation/scenes/services.h"

/// How much the player sees of a battle's screen, and may press there. Whoever wants less of it holds a part, for as
/// long as he lives at the most; the screen follows in each frame.
class BattleView : public Component, public SceneService<BattleView> {
public:
    /// All controls and displays. They go dark like a failing lamp, or at once and in silence when they are held
    /// `silently`, and come back one after the other when nobody holds them any more.
    Holds displaysOff;
    static constexpr float silently = 1;
    /// While this is held, the displays are seen, but take no taps and no keys, and the flagship fires at no click. So
    /// it is for a moment also after the player has watched something.
    Holds displaysInert;
    /// Black bars above and below.
    Holds letterBox;
    /// While anybody holds this, the flagship sees into its target, knows the state of its rooms, and has the reach of
    /// every ship on its chart.
    Holds fullMapInfo;

    /// While anybody holds this, the player is warned of the place that his ship is in.
    Holds hazards;

    /// The player watches a story, which visitors do not interrupt. See Cutscene.
    Holds stories;
    /// The player begins to watch a story: whoever speaks or warns falls silent.
    Event<> onStoryBegun;

    /// What somebody has written on something, and can be read there while it is in the picture.
    struct Inscription {
        Handle<SceneObject> on;
        std::string text;
        /// The name of a colour in the theme, and how much of it is seen in percent.
        std::string colour = "ink/90";
    } inscription;

    /// Whose voice is heard in a cut-scene: his ship is framed and named, so that the player finds it again on the ice.
    /// It ends with the Cutscene.
    Handle<SceneObject> speaker;

    /// People talk in front of the lower part of the picture. What a Shot shows stands above them.
    Holds conversation;

    /// The pause menu is open: nothing goes on, not even what is shown while the battle stands still.
    Holds paused;

    /// While anybody holds this, the player is offered to skip what he sees.
    Holds skipOffers;
    /// The player skips. Nothing while there is no offer.
    void skip() {
        if (skipOffers.held()) onSkip.raise();
    }
    Event<> onSkip;

    /// What is being said is not seen while anybody holds this, and takes up its time again afterwards.
    Holds messagesWait;
    /// Whether the player sees what is said or pointed at: only such seconds count for how long that is shown.
    static bool isReadable() { return !current().messagesWait.held() && !current().paused.held(); }
    /// The picture goes black, stays so, and comes back: seconds in black, and of each change.
    Event<double, double> onFadeToBlack;
    /// Words below a cut-scene, for so many seconds or until the next ones.
    Event<std::string, float> onSubtitle;
};
