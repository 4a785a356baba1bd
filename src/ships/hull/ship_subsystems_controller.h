#pragma once

#include <memory>

#include "engine/base/holds.h"
#include "engine/data/ordered_map.h"
#include "engine/data/per_value.h"
#include "engine/effects/lasting_effect.h"
#include "engine/time/game_timer.h"
#include "foundation/records/subsystem_type.h"
#include "ships/conditions/unit_condition.h"
#include "ships/ship_part.h"

NAMED_ENUM(SubsystemState, Unknown, Functional, Damaged, Broken, Disabled);

/// What a room in that state does to its ship.
StatusEffect troubleOf(SubsystemType room, SubsystemState state);

/// One of the four rooms of a ship.
struct SubsystemHitpoints {
    float current = 0, max = 0;

    float ratio() const { return current / (max + 0.0001f); }
    /// Damaged from 65 % down, broken below 20 %.
    SubsystemState state() const;
};

/// A ship's engines, reactor, weapons and operations. What hurts a room impairs its part of the ship, and breaks it at
/// last; the crew mends all four, a little every second. The player can send the spare crew to one room: it mends that
/// one faster, or drives it harder when it is whole.
class ShipSubsystemsController : public ShipPart {
public:
    /// All four whole, as the unit's record has them. The crew goes on driving the room that it drives.
    void setup();
    /// These rooms have at most so many hit points from now on, and are whole.
    void setSubsystemHp(const OrderedMap<SubsystemType, int>& most);
    const SubsystemHitpoints& of(SubsystemType type) const { return rooms[type].hp; }
    SubsystemState state(SubsystemType type) const { return of(type).state(); }

    /// A negative damage heals. It counts in the player's statistics when he dealt it.
    void applySubsystemDamages(const OrderedMap<SubsystemType, float>& damages, bool isByPlayer = false);
    /// The rooms were hurt or healed, whether that has changed their states or not.
    Event<> onDamaged;
    /// This room has gone from the first state to the second.
    Event<SubsystemType, SubsystemState, SubsystemState> onStateChanged;

    /// While anybody holds this, the crew mends nothing.
    Holds repairOff;
    /// Where the spare crew works; None is nowhere.
    void focus(SubsystemType type);
    SubsystemType focused() const { return focusedRoom; }
    bool isBoosted(SubsystemType type) const { return !boost.empty() && type == focusedRoom; }
    /// The spare crew mends its room so many times as fast.
    static constexpr float repairFocusMultiplier = 2;

    /// Where the player's modules let the crew drive a room harder still.
    float superBoostMultiplier = 1;

    void fields(Fields& f) override { f("superBoostMultiplier", superBoostMultiplier); }
    void onFrame(float seconds) override;

private:
    struct Room {
        SubsystemHitpoints hp;
        std::unique_ptr<UnitCondition> trouble;
        /// The sparks fly from the hull above the room, for as long as it is in trouble.
        LastingEffect sparks;
    };
    void change(SubsystemType type, float by);
    void repair();
    void showTrouble(SubsystemType type);

    PerValue<SubsystemType, Room> rooms;
    SubsystemType focusedRoom = SubsystemType::None;
    std::vector<StatBuff> boost;
    GameTimer nextRepair;
};
