/*
 * Gives the NPC tests short ways to put a flagship, a crewed ship, a marker or a box into the
 * battle and to let time pass. What the helpers return are references to objects living in the
 * scene, valid until those are destroyed.
 */
#pragma once

#include "combat/player_command.h"
#include "engine/physics/collider.h"
#include "ships/player_target.h"
#include "tests/ships/battle_fixture.h"

/// A battle of bare hulls without guns.
struct NpcTest : BattleTest {
    ShipController& flagship(Vector3 place = {}) { return player(record("player_orca", 1e6f), place); }
    /// Its crew is at work.
    ShipController& crewed(Faction side, Ship ship, const NPCBehavior& behavior, Vector3 place) {
        // The ship came by value, so the override stays with this one unit.
        ship.npcBehaviorOverride = behavior;
        ShipController& unit = ShipSpawnService::spawnUnit(side, ship, {.position = place}, {});
        unit.setNpcEnabled(unit, true);
        return unit;
    }
    SceneObject& marker(Vector3 place) { return game.scene().create("marker", {.position = place}); }
    BoxCollider& box(Vector3 place, Vector3 size, const std::string& layer = "Obstacle") {
        // Created inactive, so that layer and size are set before the collider goes live.
        SceneObject& object = game.scene().create("box", {.position = place, .active = false});
        object.layer = layerNumber(layer);
        auto& shape = object.add<BoxCollider>();
        shape.size = size;
        object.setActive(true);
        return shape;
    }
    void runFor(double seconds) { run(seconds); }
};
