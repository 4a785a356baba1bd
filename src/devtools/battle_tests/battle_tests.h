#pragma once

#include <memory>

#include "engine/math/colour.h"
#include "engine/scene/component.h"
#include "foundation/constants.h"

class BattleTests;
class ShipController;

/// A situation, and what has to come of it.
struct BattleTest {
    std::string name;
    std::function<Routine(BattleTests&)> play;
    /// It begins on the battlefield as the test before has left it.
    bool goesOn = false;
};

/// Tests of the same kind. The mission editor has a button for each.
struct BattleTestSuite {
    std::string title;
    /// What the log calls these tests.
    std::string kind;
    std::vector<BattleTest> (*tests)();

    static const std::vector<BattleTestSuite>& all();
};

/// For developers: plays tests in the battle that is open, where they can be watched, and in the test program. Each
/// begins with a new flagship, which has neither guns nor missiles nor modules, and with nobody else on the ice.
///
/// What is wrong ends the tests. The log says how each went, and a field over the whole ice is green or red in the end.
/// The battle itself is over for good, and nothing of all that reaches the player's saves.
class BattleTests : public Component {
public:
    ShipPrefab testableShip = ShipPrefab::Orca;

    /// Plays the tests of the suite with this title, or all. Tests that are under way end.
    void run(const std::string& title = "");
    bool isRunning() const { return playing.running(); }
    /// What has ended the tests; empty while nothing is wrong.
    const std::string& whatIsWrong() const { return testException; }

    // For the tests.

    void testPrint(const std::string& line) const;
    /// Throws unless it is true.
    void check(bool isTrue, const std::string& line) const;
    ShipController& player() const;
    /// Places an enemy instead of all others. It lies so far ahead of the flagship, does nothing, can be hurt, and is
    /// not mended.
    ShipController& placeEnemy(float distance);
    void clearEnemies();
    /// Lets a unit do nothing, but be hurt.
    void makeTarget(ShipController& unit);

    void fields(Fields& f) override { f("testableShip", testableShip); }
    void onStart() override;
    void onDestroy() override;

private:
    class ThrowAwaySaves;
    Routine play(std::string title);
    /// From now on the battle's mission has nothing to say, and the battle does not end.
    void takeOverBattle();
    Routine prepareTestEnvironment();
    void respawnPlayer();
    void despawnNpcs();
    void drawResultField(Colour colour);

    Routine playing;
    std::string testException;
    Handle<SceneObject> resultField;
    std::unique_ptr<ThrowAwaySaves> saves;
};
