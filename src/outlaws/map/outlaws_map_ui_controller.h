#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/scenes/services.h"

/// Where a node lies as seen from the ship: passed, under it, one move ahead, or farther on.
NAMED_ENUM(NodeState, Gone, Here, Open, Ahead);

struct SectorNode {
    std::string name;
    Vector3 place;
    /// On the screen, in units of the interface.
    Vector2 at;
    NodeState state = NodeState::Ahead;
    /// What the player knows to wait there: "sos", "freeport", …
    std::vector<std::string> signs;
    /// The sign in its mark: the first of `signs`, else "battle", or "visited".
    std::string sign;
    /// The others of `signs`, which stand below the mark.
    std::vector<std::string> moreSigns;
    int cost = 0;
    bool isBoss = false, isFocused = false;
    /// How well it is seen, from 0 to 1.
    float light = 1;
    /// All that lies there, for developers.
    std::string content;
    void fields(Fields& f);
};

struct OutlawsMapModel {
    /// The name of the run's mode.
    std::string title;
    /// The name of the sector.
    std::string sector;
    /// The icons of five stars, from "star_empty" to "star".
    std::vector<std::string> threatStars;
    int threatFlickers = 0;
    std::string bountyName, bountyImage;
    int bountyReward = 0;
    /// What is left of the ship's hull, from 0 to 1.
    float hull = 1;
    int bounties = 0, kills = 0;
    double earnings = 0;
    std::vector<std::string> legend{"battle", "boss", "high_risk", "hazard", "sos", "freeport", "merchant", "intel"};

    std::vector<SectorNode> nodes;
    /// The one that the player is about to move to.
    std::optional<SectorNode> focused;
    /// The dialogue lies where the cards at the lower edge are.
    bool isTalkedTo = false;
    void fields(Fields& f);
};

/// The screen of the sector map: the run, the sector and its wanted man, a mark on every node, and what waits at the
/// node that the player has chosen.
class OutlawsMapUIController : public UIController<OutlawsMapModel>, public SceneService<OutlawsMapUIController> {
public:
    OutlawsMapUIController();

    void setTitle(OutlawsGameMode mode);
    void bind(const Outlaws::Session& run);
    /// Shows a threat from 0 to 10; other levels change nothing.
    void setThreatStarLevel(int level);
    void flickerThreat();
    /// Chooses a node, if the ship can move to it. Without a name it chooses none.
    void focus(const std::string& node);

    void onLateFrame(float seconds) override;

    Event<> onBackPressed;
    Event<const std::string&> onNodePressed, onNodeMoveConfirmed;
    /// The tank holds less than the way costs.
    Event<> onNodeMoveInsufficientFuel;

private:
    void move();
    void explain(const std::string& sign);
};
