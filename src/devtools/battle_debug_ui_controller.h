#pragma once

#include "devtools/ship_demo.h"
#include "foundation/records/mission.h"

struct BattleDebugModel {
    /// The game is paused, so the way in is shown.
    bool canOpen = false;
    bool isUIVisible = false;
    /// The mission, as JSON.
    std::string missionConfig;
    /// The text is not the mission that is played.
    bool isUnsaved = false;
    /// Why the text is no mission; empty when it is one.
    std::string problem;

    // What can be added, and what is chosen of it.
    std::vector<std::string> missions, hazards, enemies, testShips, testSuites;
    int mission = 0, hazard = 0, enemy = 0, testShip = 0;

    // What the mission has. A change goes into the text.
    bool obstacles = false, pickups = false, escape = false, rewards = false, enemiesOnStart = false;
    /// The next battle behaves as on a computer, and not as on a phone.
    bool isPc = true;
    /// Whoever sells things comes by in every generated battle from now on.
    bool merchant = false;
    /// The template of what the demonstration's camera turns around; empty for the flagship.
    std::string demoTarget;
    DemoDisplays displays;
    void fields(Fields& f);
};

/// For developers: opened from the pause menu, it shows the battle's mission as a text, changes it at the touch of a
/// button, and begins the battle anew with what stands there. It also starts tests and the ship's demonstration.
class BattleDebugUIController : public UIController<BattleDebugModel> {
public:
    BattleDebugUIController();

    /// A mission as a text for people, without what is 0, false or empty.
    static std::string textOf(const Mission& mission);
    /// A freeport's battlefield without ships, on which this is played.
    static Mission generateMission(Outlaws::MissionType type);

    void onStart() override;
    void onFrame(float seconds) override;

private:
    /// The battle's mission, as it was before the difficulty was worked into it.
    static Mission activeMission();
    /// The mission that stands in the text. None, and a word about it in the model, when the text is no mission.
    std::optional<Mission> inputMission();
    void write(const Mission& mission);
    void edit(const std::function<void(Mission&)>& change);
    void onTextChanged();
    void onSwitched();

    void open();
    void resume();
    void addHazard();
    void removeHazard();
    void addEnemy();
    void apply();
    void startTests(const std::string& title);
    void demonstrate(const std::function<void(ShipDemo&)>& what);

    std::string activeText;
};
