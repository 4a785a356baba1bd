#pragma once

#include <string>

#include "engine/scene/component.h"
#include "foundation/records/item_rarity.h"
#include "foundation/records/subsystem_type.h"
#include "foundation/scenes/services.h"

class PickupBundleController;
class ShipController;
enum class BattleEndResult;
enum class SubsystemState;

/// Small hits are secondary, those that armour took are reduced. The player's losses have looks of their own.
NAMED_ENUM(DamageTextType, Normal, Critical, Reduced, Secondary, PlayerReceived, PlayerReceivedSecondary);

/// What happens in a battle and is worth showing. The rules tell it here, whether anybody listens or not.
class BattleNews : public Component, public SceneService<BattleNews> {
public:
    struct Blow {
        /// One of many small ones, such as those of a fire.
        bool isSecondary = false;
        /// Armour has taken some of it.
        bool isReduced = false;
    };
    /// One of the player's ships was struck.
    Event<Blow> onPlayerStruck;
    struct Hit {
        Vector3 point;
        /// Hit points that it has cost.
        float damageValue = 0;
        /// The least and the most that it could have been: the number is the larger, the luckier the hit was.
        float minDamage = 0, maxDamage = 0;
        DamageTextType type = DamageTextType::Normal;
    };
    /// A number jumps out of that place. The hits of the player's ship and of enemies show theirs by themselves; this
    /// is for all others: burns, blows to squadrons.
    Event<const Hit&> onDamageNumber;
    /// A subsystem of a unit has got worse: impaired, or disabled.
    Event<const ShipController&, SubsystemType, SubsystemState> onSubsystemWorse;
    /// A ship, a structure or a great warhead goes up somewhere.
    Event<> onGreatBlast;
    /// A few words over a place on the ice, for so many seconds: what was picked up, who was promoted.
    Event<Vector3, std::string, float> onSign;
    /// Somebody whom the player fires at has something to say about that: the key of a text.
    Event<const ShipController&, std::string> onProtest;
    /// One line in large letters that the player should read now, for so many seconds.
    Event<std::string, double> onNotice;
    /// One of the player's own says something over the radio: the key of a text, for so many seconds.
    Event<std::string, double> onReport;
    /// The player has found a gun or a module for the hangar: its name, how rare it is, and its picture.
    Event<std::string, ItemRarity, std::string> onItemFound;
    /// A crate waits for the player to open it.
    Event<PickupBundleController&> onCrateOffered;
    /// One of the player's ships is being turned back at the edge of the battle, in this frame.
    Event<> onEdgeReached;
    /// The flagship begins to break apart, and there is nothing left to steer or to fire.
    Event<> onFlagshipLost;

    // The course of the battle.

    /// Whoever has something to say before the fight says it now, and then tells the BattleStateService.
    Event<> onScenarioDue;
    Event<> onRedAlert;
    /// The player may leave the battle now.
    Event<> onEscapeEnabled;
    /// The flagship is on its way out.
    Event<> onPlayerEscaping;
    /// The results are to be shown, after so many seconds. The player leaves them through BattleStateService::finish.
    Event<BattleEndResult, float> onResultsDue;
};
