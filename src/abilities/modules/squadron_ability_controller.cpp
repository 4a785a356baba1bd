/*
 * Lets a squadron use modules as a ship does: ship() gives the leader's craft, and the effects go
 * to the whole group. SquadronAbilitiesManager waits for a leader, then creates the modules once
 * below the squadron's object, where group() finds the squadron again among the parents. Of the
 * modules here, docking starts and returns at once, guarding first lets the player aim, and the
 * power-up holds its changes for its duration.
 */
#include "abilities/modules/squadron_ability_controller.h"

#include "abilities/modules/ship_abilities_manager.h"
#include "abilities/modules/slow_aim.h"
#include "combat/battle_chatter_service.h"
#include "combat/player_unit.h"
#include "engine/effects/lasting_effect.h"
#include "foundation/templates/runtime_prefab_service.h"
#include "npc/squadrons/elite_gunship_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "ships/ship_controller.h"
#include "weapons/in_area.h"

static const RegisterComponent<SquadronAbilityController> registered;
static const RegisterComponent<SquadronAbilitiesManager> registeredManager;

FighterGroupController& SquadronAbilityController::group() const {
    return *object().getInParents<FighterGroupController>(Which::All);
}

/// The ship of the squadron's leader. When the last craft has just died, it is still that of the last leader.
ShipController& SquadronAbilityController::ship() const {
    if (const FighterController* leader = group().leaderFighter()) lastLeader = leader->unit();
    return *lastLeader;
}

void SquadronAbilitiesManager::onFrame(float) {
    const auto& group = require<FighterGroupController>();
    // The modules ask the leader for their ship, so none is made before there is one.
    if (!group.leaderFighter()) return;
    // One pass with a leader is enough, whether it makes modules or not; switching off here keeps
    // later frames from making them twice.
    setEnabled(false);
    if (!group.isPlayerOwned()) return;
    SceneObject& container = scene().create("modules", {.parent = &object()});
    for (const std::string& name : group.fighter.abilityPrefabNames) {
        const Ability* record = RuntimePrefabService::abilityFor(name);
        // Names without a record or a module are passed over, and the rest still come.
        if (auto* module = record ? ShipAbilitiesManager::spawnAbility(*record, container, false) : nullptr)
            module->object().setActive(true);
    }
}

/// The squadron lands on its carrier.
class DockFighterGroupAbilityController : public SquadronAbilityController {
protected:
    Routine perform() override {
        if (group().isPlayerOwned()) BattleChatterService::playAny(ChatterInfo::Situation::DockFighters);
        group().docking.startDocking();
        return {};
    }
};
static const RegisterComponent<DockFighterGroupAbilityController> registeredDocking;

/// The squadron stays with a friend, ship or squadron, on whom or on whose row the player clicks. A click beside
/// everybody is wasted.
class FighterGroupGuardAbilityController : public SquadronAbilityController {
public:
    bool use() override {
        if (!isAiming()) return SquadronAbilityController::use();
        // A second use while aiming calls it off; the base activate has not run by then.
        aiming.stop();
        return true;
    }
    bool isAiming() const override { return aiming.running(); }

protected:
    void activate() override { aiming = aim(); }

private:
    SceneObject* findGuardTarget(Vector3 point) const {
        constexpr float clickRadius = 5;
        SceneObject* squadron = nullptr;
        for (ShipController* unit : InArea(point, clickRadius).onSideOf(ship())) {
            const auto* craft = unit->get<FighterController>();
            // A ship that is no squadron craft wins over a squadron, even one met earlier in the
            // loop. Escape pods and the squadron itself are skipped.
            if (!craft && unit->unitType != UnitType::EscapePod) return &unit->object();
            FighterGroupController* friends = craft ? craft->group() : nullptr;
            if (friends && friends != &group() && !squadron) squadron = &friends->object();
        }
        return squadron;
    }

    Routine aim() {
        // Kept outside the block, so that click is destroyed, and the aiming over, before the
        // guarding starts.
        SceneObject* chosen = nullptr;
        {
            SlowAim click(PointerType::Ability, nullptr);
            click.hint = "title_guard_mode";
            click.isForUnit = true;
            // Tells what firstOf saw: 0 a pick, 1 a cancel, 2 just a new frame. Starting at 2 sets
            // the cursor once before the first wait.
            int answer = 2;
            for (; answer == 2; answer = co_await firstOf(click.onPicked, click.onCancelled, nextFrame())) {
                if (!group().leaderFighter()) co_return;
                const std::optional<Vector3> point = PlayerCommand::current().pointedAt;
                click.cursor = point && findGuardTarget(*point) ? PointerType::Guard : PointerType::Ability;
            }
            // The last craft may have died during the wait, so the leader is asked for again.
            if (answer != 0 || !group().leaderFighter()) co_return;
            chosen = click.unit ? &click.unit->object() : findGuardTarget(click.point);
        }
        SquadronAbilityController::activate();
        if (chosen) group().guard(*chosen);
    }

    Routine aiming;
};
static const RegisterComponent<FighterGroupGuardAbilityController> registeredGuard;

/// Elite gunships give all they have: harder, farther, faster, and with their railguns.
class GunshipPowerUpAbilityController : public SquadronAbilityController {
public:
    /// What each craft gains for as long as the module works.
    StatChanges powerUp;
    std::string powerUpEffect = "module_hum";

    void fields(Fields& f) override {
        SquadronAbilityController::fields(f);
        f("powerUp", powerUp);
        f("powerUpEffect", powerUpEffect);
    }

protected:
    Routine perform() override {
        // power, changes and glows carry the boost: they live in this routine, so all three end
        // together when it does. Craft that join later get none.
        const Scope power;
        std::vector<std::vector<StatBuff>> changes;
        std::vector<LastingEffect> glows;
        for (FighterController* craft : group().fighters()) {
            changes.push_back(powerUp.on(craft->unit().buffController()));
            glows.emplace_back(engine().effects.play(powerUpEffect, around(craft->unit())));
            if (auto* gunship = craft->get<EliteGunshipController>()) gunship->railgunOn.hold(power);
        }
        co_await seconds(duration());
    }
};
static const RegisterComponent<GunshipPowerUpAbilityController> registeredPowerUp;
