#pragma once

#include "battle/battle_end_service.h"
#include "engine/cameras/virtual_camera.h"
#include "engine/interface/widgets/widget.h"
#include "tests/ships/battle_fixture.h"
#include "weapons/player_weapon_controller.h"

/// A battle with the flagship in the middle of the picture, and all displays on a real interface.
struct DisplaysTest : BattleTest {
    DisplaysTest() {
        openInterface();
        game.scene()
            .create("camera", {.position = {0, 150, 0}, .rotation = fromAngles({90, 0, 0})})
            .add<VirtualCamera>();
        mission->object().add<BattleEndService>();
        mission->object().add<PlayerWeaponController>();
        game.scene().instantiate("BattleDisplays");
        flagship = &player(*Ship::named("player_orca"));
        flagship->setSelected(true);
        flagship->turretsOff.hold(*flagship);
        game.runFrames(2);
    }

    /// What it shows in the next frame.
    template <class Display> const auto& shown() {
        game.runFrames(1);
        return the<Display>().model;
    }
    ShipController& raider(Vector3 place) { return enemy(record("enemy_raider"), place); }
    static void wreckRoom(ShipController& unit, SubsystemType room, float part) {
        unit.subsystemsController()->applySubsystemDamages({{room, unit.subsystemsController()->of(room).max * part}});
    }

    ShipController* flagship;
};
