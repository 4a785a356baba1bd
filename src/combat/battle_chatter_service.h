#pragma once

#include <random>

#include "engine/time/game_timer.h"
#include "foundation/scenes/services.h"

namespace ChatterInfo {
NAMED_ENUM(Speaker, Any, PlayerShip, FighterGroup, Robot);
/// Voice lines are files whose names begin with the situation.
NAMED_ENUM(Situation, None, MissileLaunch, UnitSelect, UnitMove, UnitAttack, DockFighters, DockFightersComplete,
           LaunchFighters, LaunchFightersComplete, UnitStanceAggressive, UnitStanceDefensive, TargetChange,
           SubsystemBoostEngines, SubsystemBoostSensors, SubsystemBoostWeapons, SubsystemBoostReactor, SubsystemRepair,
           Guard, SupportPowerConfirm, StrikePowerConfirm, ReiforcementPowerConfirm, FlagshipUnderAttack,
           BattleIntensityHigh, BattleIntensityModerate, CriticalDamage, DamageReceived, OwnArmorDestroyed,
           CruiseModeReady, EnemyShipDestroyed, AllEnemiesDestroyed, FighterDestroyed, FighterAmmoDepleted,
           ItemPickedUp, EscapePodPickedUp, ReinforcementsReady, ReinforcementsArrived, CombatStart, NukeLaunched,
           Boarding);
}  // namespace ChatterInfo

struct BattleChatter {
    ChatterInfo::Speaker speaker = ChatterInfo::Speaker::Any;
    ChatterInfo::Situation situation = ChatterInfo::Situation::None;
};

/// The radio: what the crews say in a battle. Whoever has something to say asks; one line is said at a time, none but
/// the call to battle in the first seconds, and what was just said is not said again soon.
class BattleChatterService : public Component, public SceneService<BattleChatterService> {
public:
    /// The interval is how long this situation stays silent afterwards, in seconds; without one it is drawn.
    static void play(BattleChatter chatter, float volume = 1, std::optional<float> nextInterval = {});
    static void playAny(ChatterInfo::Situation situation) { play({ChatterInfo::Speaker::Any, situation}); }
    static void playShip(ChatterInfo::Situation situation) { play({ChatterInfo::Speaker::PlayerShip, situation}); }
    /// A line is being said: its clip is named like "Voices/PlayerShip/UnitSelect".
    Event<BattleChatter, const std::string&> onSaid;

    void onStart() override;

private:
    void tryPlay(BattleChatter chatter, float volume, std::optional<float> nextInterval);

    std::map<ChatterInfo::Situation, GameTimer> silentUntil;
    GameTimer opening;
    int line = 0;
    /// Own dice, not those of the game: no battle may change with the length of what is said.
    std::minstd_rand dice{std::random_device()()};
};
