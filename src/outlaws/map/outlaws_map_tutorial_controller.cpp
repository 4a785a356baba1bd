/*
 * Leads a new player over the sector map while a scripted talk goes on. When the map reports that
 * it is ready, teach() starts the talk and waits for the block that calls for the guide; guide()
 * then lights one widget after another with a message for each step, and the talk takes over again
 * until it ends.
 */
#include "battle_ui/dialogue/scenario_ui_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "hangar/screens/currency_view_controller.h"
#include "outlaws/map/outlaws_map_controller.h"
#include "outlaws/map/outlaws_map_ui_controller.h"
#include "outlaws/outlaws_run.h"

struct MapGuideModel {
    /// The widget that the player is told of.
    std::string lit;
    void fields(Fields& f) { f("lit", lit); }
};

/// At the start of a Tutorial run the Operator explains the sector map. It is off at all other times.
class OutlawsMapTutorialController : public UIController<MapGuideModel> {
public:
    OutlawsMapTutorialController() : UIController("OutlawsMapGuide") {
        screen.on("goOn", [] { AlertUIController::instance()->playerHasRead(); });
    }

    void onCreate() override {
        // onMapReady is raised from the map's onStart, so the subscription has to stand by then.
        OutlawsMapController::instance()->onMapReady.subscribe(*this, [this](OutlawsGameMode mode) {
            const Outlaws::Sector& sector = *OutlawsMapController::run().currentSector;
            // A node without backward neighbours is the start of a sector, so a player who has
            // moved on within it is not taught again.
            if (mode == OutlawsGameMode::Tutorial && OutlawsRun::here(sector).backwardNeighbors.empty()) teach(sector);
        });
    }

private:
    /// The guide comes in the middle of the talk, unless the player can read a chart.
    Routine teach(Outlaws::Sector sector) {
        Conversation talk("Levels/Scenarios/outlaws_map_tutorial_scenario");
        talk.retainHistory = false;
        bool isGuideDue = false;
        talk.onContentBlock.subscribe(
            *this, [&](const Scenario::ContentBlock& block) { isGuideDue |= block.currentId == guideBlock; });
        talk.play();
        // The button that skips the talk lies where the purse is.
        Holds& purse = scene().first<CurrencyViewController>()->screen.hidden;
        std::optional<Hold> noPurse(std::in_place, purse);
        // The talk may be skipped before it comes to the guide, so its end wakes this too, and the
        // guide is then left out.
        co_await until([&] { return isGuideDue || !talk.isGoingOn(); });
        if (talk.isGoingOn()) {
            noPurse.reset();
            const Hold silent(ScenarioUIController::instance()->screen.hidden);
            setEnabled(true);
            co_await guide(sector);
            setEnabled(false);
            talk.retainHistory = true;
            noPurse.emplace(purse);
        }
        co_await until([&] { return !talk.isGoingOn(); });
    }

    // The sector is taken by value, as the node below refers into it across the waits, while the
    // saved run may change.
    Routine guide(Outlaws::Sector sector) {
        const Outlaws::MapNode& here = OutlawsRun::here(sector);
        const std::string start = "node " + here.nodeName, boss = "node " + sector.map.back().nodeName;
        const std::string next = "node " + here.forwardNeighbors.begin()->first;
        const std::string steps[]{"",   start,    "",     "Wanted", boss, "Threat", next,
                                  next, "Legend", "Fuel", "Fuel",   "",   ""};
        for (size_t step = 0; step < std::size(steps); ++step) {
            model.lit = steps[step];
            // Steps 7 and 8 light this node and also press it, so that the screen shows it as
            // focused. The start needs at least one forward neighbour for that.
            if (steps[step] == next)
                OutlawsMapController::instance()->onNodePressed(here.forwardNeighbors.begin()->first);
            playSound("Sound/ui_spotlight");
            co_await AlertUIController::instance()->presentInteractiveAvatarAlert(
                {.text = "outlaws_map_tutorial_msg_" + std::to_string(step + 1),
                 .portrait = "Characters/avatar_operator"});
        }
    }

    static constexpr const char* guideBlock = "2";
};
static const RegisterComponent<OutlawsMapTutorialController> registered;
