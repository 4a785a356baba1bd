#include "battle_ui/displays/armor_ui_controller.h"
#include "battle_ui/displays/health_ui_controller.h"
#include "battle_ui/displays/subsystem_status_ui_controller.h"
#include "battle_ui/displays/weapon_select_ui_controller.h"
#include "battle_ui/marks/enemy_ship_pointer_controller.h"
#include "battle_ui/marks/map_icons_ui_controller.h"
#include "battle_ui/marks/map_sign.h"
#include "combat/battle_view.h"
#include "engine/drawing/line_renderer.h"
#include "ships/flight/ship_arrival.h"
#include "tests/battle_ui/controls_fixture.h"
#include "weapons/missiles/weapon_spawn_controller.h"

/// Fighters, as far as the player's controls know them: they attack whom they are sent at.
class Wasps : public PlayerUnit {
public:
    std::string shownName() const override { return "Wasps"; }
    std::string model() const override { return "missile_strike"; }
    float hull() const override { return 1; }
    std::optional<float> ammo() const override { return 0.5f; }
    bool isDead() const override { return false; }
    Holds& damageOff() override { return holds; }
    bool isNear(Vector3 point, float range) const override { return distance(transform().position(), point) < range; }
    // The prey can be picked within 15 units of the tapped place; farther off there is nothing to
    // attack, and the tap counts as one on empty ice.
    SceneObject* targetAt(Vector3 point) const override {
        return distance(prey->transform.position(), point) < 15 ? prey.get() : nullptr;
    }
    void attack(SceneObject& enemy) override { attacked = enemy; }
    Pursuit pursuit() const override { return {attacked.get(), true}; }

    // The sign is kept as a place in the world, but callers want the way to it from the unit, so
    // the position is taken off here.
    Vector3 wayToSign() const override { return sign - transform().position(); }

    Handle<SceneObject> prey, attacked;
    Vector3 sign;

private:
    Holds holds;
};
static const RegisterComponent<Wasps> registered;

struct SquadronControlsTest : TouchTest {
    SquadronControlsTest() {
        // The member below is set up before this body runs, so the squadron exists already and can
        // be given its prey.
        wasps->prey = raider(there).object();
        command.addUnit(*wasps);
        game.runFrames(3 * 60);
    }
    // Hands out a reference to the live model and runs no frames itself: a test has to run them
    // before it looks for a change.
    template <class Display> const auto& shown() { return game.scene().first<Display>()->model; }

    Wasps* wasps = &game.scene().create("wasps", {.position = {-90, 0, 0}}).add<Wasps>();
};

TEST_F(SquadronControlsTest, ASquadronStandsInTheListWithItsAmmunition) {
    escort({150, 0, 0});
    const auto& rows = list->model.units;
    ASSERT_EQ(rows.size(), 3);
    // The escort joined later and still stands before the squadron, which is pushed down to the
    // last row and so to the key 3.
    EXPECT_EQ(rows[2].name, "Wasps");
    EXPECT_EQ(rows[2].ammo, 0.5f);
    // An empty value, not zero: the flagship's row has no ammunition to show.
    EXPECT_FALSE(rows[0].ammo);
    EXPECT_TRUE(command.hasFighters());
}

TEST_F(SquadronControlsTest, ASquadronAtTheEdgeIsMarkedOnce) {
    constexpr float height = 300;
    // Both values lie close to the right edge, one on each side. The two loops try all four cases,
    // such as a leader still in view whose sign is already outside.
    for (float leader : {1250, 1310})
        for (float sign : {1250, 1310}) {
            wasps->transform().setPosition(*BattlePointer::project(game, {leader, height}));
            wasps->sign = *BattlePointer::project(game, {sign, height});
            game.runFrames(30);
            game.interface->paint();
            const bool hasSign = game.interface->find("MapIcons#0"), hasArrow = game.interface->find("UnitArrows#1");
            // Unequal truth values mean that exactly one of the two is there: neither both marks
            // nor none.
            EXPECT_NE(hasSign, hasArrow) << leader << " " << sign;
        }
}

TEST_F(SquadronControlsTest, NobodyStandsInForALostFlagship) {
    list->pressRow(1);
    EXPECT_EQ(command.selectedUnit(), wasps);
    flagship->setHitPoints(0);
    game.runFrames(2);
    // The row of the lost flagship can still be pressed, but it must select nobody rather than
    // leave the squadron selected or pick another unit.
    list->pressRow(0);
    EXPECT_FALSE(command.selectedUnit()) << "the view turns to the wreck";
}

TEST_F(SquadronControlsTest, UnitsHaveSignsOnTheChartAndSquadronsAlways) {
    // A reference into the live model: after each run of frames the checks below read fresh signs
    // through it.
    const auto& icons = shown<MapIconsUIController>().icons;
    ASSERT_EQ(icons.size(), 1) << "the camera is low, and the player shoots";
    EXPECT_TRUE(icons[0].isSquadron && icons[0].number == "2" && icons[0].ammo == 0.5f);
    enterMoveMode();
    // Move mode and the raised camera together bring out the signs of ships: the enemy first, then
    // the flagship, then the squadron.
    camera->applyZoom(-1000);
    game.runFrames(120);
    ASSERT_EQ(icons.size(), 3);
    EXPECT_EQ(icons[0].colour, "Enemy");
    EXPECT_TRUE(icons[1].isSelected && icons[1].number == "1" && !icons[1].isSquadron);

    {
        Scope rest;
        wasps->prey->require<ShipController>().toggleAllShipBehaviors(rest, false);
        game.runFrames(1);
        EXPECT_EQ(icons.size(), 2) << "who rests is no part of the battle";
    }
    {
        Scope blackout;
        // The flagship and the raider are both stunned, and still all three signs have to stay.
        for (ShipController* unit : {flagship.get(), wasps->prey->get<ShipController>()}) unit->stun(blackout);
        game.runFrames(1);
        EXPECT_EQ(icons.size(), 3) << "a blackout makes nobody disappear";
    }
    // Lets the chart catch up with the end of the blackout before the flashes are counted.
    game.runFrames(1);

    const int flashes = icons[0].flashes;
    ShipArrival::animateShipSpawn(wasps->prey->require<ShipController>(), {}, {.duration = 0.5f, .delay = 0});
    // 40 frames are about 0.67 seconds, enough for an arrival of 0.5 without delay. The sign must
    // flash once, not in every frame after the landing.
    game.runFrames(40);
    EXPECT_EQ(icons[0].flashes, flashes + 1) << "it has landed";

    EXPECT_FALSE(icons[0].hasHull || icons[1].hasHull);
    {
        // Full knowledge of the map lasts for this block, and with it the hull on the signs.
        Hold scouts(BattleView::current().fullMapInfo);
        game.runFrames(1);
        EXPECT_TRUE(icons[0].hasHull && icons[1].hasHull);
        for (const char* missile : {"missile_standard", "missile_small"})
            WeaponSpawnController::current().spawnProjectile(
                {.projectile = {.prefabName = missile, .maxLifeTime = 1, .maxHitPoints = 1},
                 .from = {0, 60, 0},
                 .targetPoint = there});
        game.runFrames(1);
        // Three units and one of the two missiles; the other kind gets no sign.
        EXPECT_EQ(icons.size(), 4) << "those of racks would cover it";
    }

    auto& zone = game.scene().create("zone").add<MapSign>();
    zone.label = "Harbour";
    zone.progress = 0.5f;
    // A sign put on a unit replaces the look of the one it has, so the count of 4 is made of three
    // units and the zone.
    auto& disguise = wasps->prey->add<MapSign>();
    disguise.icon = "danger";
    game.runFrames(1);
    ASSERT_EQ(icons.size(), 4);
    EXPECT_EQ(icons[0].icon, "Units/ic_map_indicator_danger");
    EXPECT_TRUE(icons[1].label == "Harbour" && icons[1].hasProgress);
    // Hiding the raider's own sign takes the raider off the chart, and 3 are left.
    disguise.hidden.hold(game.scene());
    game.runFrames(1);
    EXPECT_EQ(icons.size(), 3);
}

TEST_F(SquadronControlsTest, TheFlagshipsDisplaysGiveWayToASelectedSquadronAndGoWithTheList) {
    // Health, armour, rooms and weapon must appear and vanish together. Health gives the answer,
    // and the other three are compared with it on each call.
    auto isFlagshipShown = [&] {
        game.runFrames(30);
        const bool isThere = !shown<HealthUIController>().player.empty();
        EXPECT_EQ(shown<ArmorUIController>().isShown, isThere);
        EXPECT_EQ(shown<SubsystemStatusUIController>().showsPlayer, isThere);
        EXPECT_EQ(shown<WeaponSelectUIController>().current.has_value(), isThere);
        return isThere;
    };
    EXPECT_TRUE(isFlagshipShown());
    EXPECT_EQ(shown<EnemyShipPointerController>().centre.get(), &flagship->object());
    {
        // Hides the rows alone, while the next block hides the whole list; the flagship's displays
        // must go in both cases.
        Hold firstLesson(list->rowsOff);
        EXPECT_FALSE(isFlagshipShown());
        EXPECT_FALSE(list->model.hasRows);
        EXPECT_TRUE(list->isUIVisible()) << "its arrows lead back to him";
    }
    {
        Hold lesson(list->screen.hidden);
        EXPECT_FALSE(isFlagshipShown());
        down(pixelOf({-30, 0, 50}));
        up(pixelOf({-30, 0, 50}));
        EXPECT_EQ(shots(), 1) << "it still fights";
    }
    EXPECT_TRUE(isFlagshipShown());
    press("2");
    EXPECT_FALSE(isFlagshipShown());
    EXPECT_EQ(shown<EnemyShipPointerController>().centre.get(), &wasps->object());
    press("1");
    // Read right after the key, with no frame of the test's own in between, so the rooms may not
    // fade in one by one.
    EXPECT_TRUE(std::ranges::all_of(shown<SubsystemStatusUIController>().player, &SubsystemStatusHolder::isShown))
        << "its rooms can be driven at once";
}

TEST_F(SquadronControlsTest, TheLossOfAnEscortLeavesTheSelectedUnitAndItsAimAlone) {
    ShipController& escorting = escort({150, 0, 0});
    // With the escort in the second row, 3 is the squadron. The 2 that follows must leave the
    // selection where it is.
    press("3");
    press("2");
    EXPECT_EQ(command.selectedUnit(), wasps) << "an escort is only steered";
    Aim bombs(PointerType::Ability);
    escorting.setHitPoints(0);
    game.runFrames(2);
    EXPECT_EQ(command.selectedUnit(), wasps);
    EXPECT_EQ(command.markedUnit(), wasps);
    // The aim waits for the player's choice of a place. Losing some other unit may not cancel it
    // or put another in its stead.
    EXPECT_EQ(command.awaited(), &bombs);
}

TEST_F(SquadronControlsTest, TheCameraGoesWithTheSelectedUnit) {
    // Far enough away that one view cannot hold both units, so seeing one has to mean not seeing
    // the other.
    wasps->transform().jumpTo({-400, 0, 0}, {});
    auto sees = [&](const Component& unit) { return game.cameras.view().sees(unit.transform().position(), 0); };
    for (bool isSquadron : {true, false}) {
        press(isSquadron ? "2" : "1");
        game.runFrames(4 * 60);
        EXPECT_EQ(sees(*wasps), isSquadron);
        EXPECT_EQ(sees(*flagship), !isSquadron);
    }
}

TEST_F(SquadronControlsTest, ATapSendsItAtAnEnemyAndALineFollowsHim) {
    command.selectUnit(*wasps);
    auto tap = [&](Vector3 place) {
        down(pixelOf(place));
        up(pixelOf(place));
    };
    // Empty ice first: nothing may be attacked there, and no shot may be fired at either place.
    tap({0, 0, 90});
    EXPECT_FALSE(wasps->attacked);
    tap(wasps->prey->transform.position());
    EXPECT_EQ(wasps->attacked, wasps->prey);
    EXPECT_EQ(shots(), 0);

    auto lines = game.scene().find("BattleUI/gameplay/controls/movement")->children();
    ASSERT_EQ(lines.size(), 2);
    wasps->prey->transform.setPosition({0, 4, 120});
    game.runFrames(1);
    const auto& line = lines[1]->require<LineRenderer>();
    // The prey floats 4 units above the ice, more than the 2 allowed here, so the line must end on
    // the ice below him and not at his height.
    EXPECT_LT(distance(line.positions.back(), {0, 0, 120}), 2);
    EXPECT_NE(line.colour, lines[0]->require<LineRenderer>().colour);
    EXPECT_TRUE(lines[1]->children().empty());
}
