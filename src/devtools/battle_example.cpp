/*
 * Sets up a battle scene from its data as soon as it starts. It marks the battle as started, puts
 * the listed ships in place with their damage, and then fills the objective and timer displays
 * below its own object. The order of the list decides the roles of the ships.
 */
#include "battle/battle_end_service.h"
#include "battle/battle_state_service.h"
#include "battle_ui/displays/battle_timer_ui_controller.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "combat/battle_view.h"
#include "combat/player_command.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"
#include "ships/ship_subsystems_controller.h"

namespace {

/// A ship of the catalogue that has been through something.
struct StagedShip {
    std::string record;
    Faction faction = Faction::Enemy;
    Vector3 position;
    float heading = 0;
    /// What is left of the hull and of some rooms, from 0 to 1.
    float hull = 1;
    OrderedMap<SubsystemType, float> rooms;
    void fields(Fields& f) {
        f("record", record);
        f("faction", faction);
        f("position", position);
        f("heading", heading);
        f("hull", hull);
        f("rooms", rooms);
    }
};

}  // namespace

/// A moment in the middle of a battle in which every display has something to show: to look at them all at once.
class BattleExample : public Component {
public:
    /// The first is the flagship, the second its target.
    std::vector<StagedShip> ships;
    std::vector<std::string> objectives;
    std::string countdown;

    void fields(Fields& f) override {
        f("ships", ships);
        f("objectives", objectives);
        f("countdown", countdown);
    }

    void onStart() override {
        BattleStateService::instance()->setBattleState(BattleState::DidStart);
        for (const StagedShip& ship : ships) stage(ship);
        // Follows the loop, when the staged ships exist.
        ShipInstanceManager::instance()->toggleAllNPCs(*this, true);

        std::vector<Objective> lines;
        // Only the first text finds the list still empty: three texts give one primary objective
        // and two secondary ones.
        for (const std::string& text : objectives)
            lines.push_back({.type = lines.empty() ? ObjectiveType::Primary : ObjectiveType::Secondary, .text = text});
        the<ObjectiveUIController>().setData(lines);
        the<ObjectiveUIController>().setUIVisible(true);
        the<BattleTimerUIController>().setDurationSeconds(90);
        the<BattleTimerUIController>().setTitle(countdown);
        the<BattleTimerUIController>().toggleProgressBar(true);
        BattleView::current().hazards.hold(*this);
        BattleEndService::enableEscape();
    }

private:
    // The result is dereferenced unchecked, so each display asked for must exist below this
    // object.
    template <class Display> Display& the() { return *object().getInChildren<Display>(); }

    void stage(const StagedShip& staged) {
        const Ship* record = Ship::named(staged.record);
        // A wrong name in the data ends the setup with a message that tells which one it was.
        if (!record) throw std::runtime_error("there is no ship \"" + staged.record + "\"");
        Vector3 place = transform().rotation() * staged.position;
        // Addresses are compared, not contents, so that two equal entries still get different
        // roles. The caller must therefore pass the elements of ships themselves: a copy would
        // match neither place, and there would be no flagship.
        ShipController& unit = &staged == &ships[0]
                                   ? ShipSpawnService::spawnPlayerShip(place, record)
                                   : ShipSpawnService::spawnUnit(staged.faction, *record, {.position = place}, {});
        unit.object().setParent(&object());
        unit.transform().setRotation(transform().rotation() * fromAngles({0, staged.heading, 0}));
        // The share is turned into points: 0.25 of a maximum of 800 gives 200.
        unit.setHitPoints(unit.ship.getMaxHp() * staged.hull);
        ShipSubsystemsController& rooms = *unit.subsystemsController();
        // Rooms take damage instead of a value, so the missing part is applied: a room with a
        // maximum of 40 of which 0.25 is left gets 40 * 0.75 = 30. Rooms that are not listed stay
        // as they are.
        for (auto& [room, left] : staged.rooms) rooms.applySubsystemDamages({{room, rooms.of(room).max * (1 - left)}});
        unit.setSelected(&staged == &ships[0]);
        if (&staged == &ships[1]) PlayerCommand::current().setTarget(&unit.object());
    }
};
static const RegisterComponent<BattleExample> registered;
