#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/records/mission.h"
#include "foundation/scenes/services.h"

struct ObjectiveRow {
    std::string text;
    ObjectiveType type = ObjectiveType::Primary;
    bool isShown = false;
    /// How often it has been brought to the player's notice.
    int presentations = 0;
    /// It is about a unit, whose hull is shown.
    bool hasHull = false;
    /// What is left of the unit's hull, from 0 to 1.
    float hull = 0;
    /// Whose the unit is: a colour of the theme.
    std::string side = "Nobody";
    void fields(Fields& f) {
        f("text", text);
        f("type", type);
        f("isShown", isShown);
        f("presentations", presentations);
        f("hasHull", hasHull);
        f("hull", hull);
        f("side", side);
    }
};

struct ObjectiveModel {
    bool isShown = false, isExpanded = true;
    /// Seconds that the battle has taken so far.
    int seconds = 0;
    std::string progress;
    std::vector<ObjectiveRow> rows;
    void fields(Fields& f) {
        f("isShown", isShown);
        f("isExpanded", isExpanded);
        f("seconds", seconds);
        f("progress", progress);
        f("rows", rows);
    }
};

/// What the mission wants of the player, under a header with the battle's clock. A tap on the header folds the list
/// away. Missions fill and show it; the end of the battle empties and hides it.
class ObjectiveUIController : public UIController<ObjectiveModel>, public SceneService<ObjectiveUIController> {
public:
    ObjectiveUIController();

    /// Replaces the list. The same list again changes nothing, so a mission may say it in every frame; one that only
    /// counts something in its lines does not `animate`.
    void setData(const std::vector<Objective>& objectives, bool animate = true);
    void clear() { setData({}); }
    const std::vector<Objective>& data() const { return objectives; }
    /// Whether one of the objectives is about this thing. False in a battle without a list.
    static bool isObjective(const SceneObject& thing);
    /// How far the mission has come, in a word or two beside the clock: "Wave 2/5".
    void setProgress(const std::string& text) { model.progress = text; }

    /// It is hidden at first. When it comes, its lines follow one another.
    void setUIVisible(bool visible);
    bool isUIVisible() override { return model.isShown && UIController::isUIVisible(); }
    bool isExpanded() const { return model.isExpanded; }
    void setExpanded(bool expanded) { model.isExpanded = expanded; }

    void onCreate() override;
    void onFrame(float seconds) override;
    /// Follows the hulls of the units that the list is about, also of a list that a mission has just given.
    void onLateFrame(float seconds) override;

private:
    Routine presentRows();
    void announce();

    std::vector<Objective> objectives;
    Routine presenting;
};
