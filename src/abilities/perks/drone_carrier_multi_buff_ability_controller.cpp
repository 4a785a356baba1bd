/*
 * Sets the carrier's buffs from the number of its craft in flight, strengthens elite drones, and
 * turns a dying craft into a delayed hit on an area. That hit runs through a chain: a squadron's
 * launch subscribes to its craft, breaking apart picks the target, the primary explosion calls
 * ram, and ram starts fall. The order matters, since the target is looked up through the squadron.
 * Without a carrier controller only the elite drone part works.
 */
#include "abilities/modules/launch_elite_drone_ability_controller.h"
#include "abilities/perks/counted_buffs.h"
#include "engine/drawing/model_renderer.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "foundation/effects/prop.h"
#include "foundation/records/damage_utils.h"
#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/ship_carrier_controller.h"
#include "ships/ship_controller.h"
#include "weapons/in_area.h"
#include "weapons/turrets/turret_controller.h"

/// For those who fight among their drones: the more craft are out, the better the carrier's own guns are. Its house
/// drones are stronger, and whatever craft of it dies flies its wreck into an enemy.
class DroneCarrierMultiBuffAbilityController : public AbilityController {
public:
    /// What the ship gains for each craft in flight.
    OrderedMap<BuffType, float> activeDroneBuffs;
    /// Parts of the hit points of whoever is within the radius.
    float droneDeathDmgMin = 0.01f, droneDeathDmgMax = 0.02f, droneDeathRadius = 20;
    std::string deathExplosionFx = "explosion_1";
    float eliteDroneDurationMultiplier = 1, eliteDroneRangeMultiplier = 1, eliteDroneDmgMultiplier = 1,
          syncAtkCooldownMultiplier = 1;

    void fields(Fields& f) override {
        AbilityController::fields(f);
        f("activeDroneBuffs", activeDroneBuffs);
        f("droneDeathDmgMin", droneDeathDmgMin);
        f("droneDeathDmgMax", droneDeathDmgMax);
        f("droneDeathRadius", droneDeathRadius);
        f("deathExplosionFx", deathExplosionFx);
        f("eliteDroneDurationMultiplier", eliteDroneDurationMultiplier);
        f("eliteDroneRangeMultiplier", eliteDroneRangeMultiplier);
        f("eliteDroneDmgMultiplier", eliteDroneDmgMultiplier);
        f("syncAtkCooldownMultiplier", syncAtkCooldownMultiplier);
    }

    void onStart() override {
        AbilityController::onStart();
        if (auto* drones = ship().object().getInChildren<LaunchEliteDroneAbilityController>(Which::All)) {
            // Duration and cooldown belong to the ability and are changed here; range and damage
            // belong to the gun of each drone, so they have to wait for its launch.
            drones->durationMultiplier *= eliteDroneDurationMultiplier;
            drones->syncAttackCooldown *= syncAtkCooldownMultiplier;
            drones->onEliteDroneLaunched.subscribe(*this, [this](FighterController& drone) {
                drone.gun().turret.range *= eliteDroneRangeMultiplier;
                drone.gun().dmgMultiplier *= eliteDroneDmgMultiplier;
            });
        }
        carrier = ShipCarrierController::of(ship());
        if (!carrier) return;
        carrier->onSquadronLaunched.subscribe(*this, [this](FighterGroupController& squadron) {
            for (FighterController* craft : squadron.fighters())
                craft->unit().onBreakingApart.subscribe(*this, [this, craft] { chooseLastTarget(*craft); });
        });
    }

    void onFrame(float) override {
        if (!carrier || !nextCount.every(1, clock())) return;
        // Craft are counted, not squadrons: squadrons of 4 and 3 make 7, and a value of 0.02
        // becomes 0.14. There is no cap, and a count of 0 takes the buffs back.
        size_t count = 0;
        for (const FighterGroupController* squadron : carrier->launchedSquadrons())
            count += squadron->fighters().size();
        buffs.set(ship(), activeDroneBuffs, float(count));
    }
    void onDisable() override {
        AbilityController::onDisable();
        buffs.clear();
    }

private:
    // Tries the dogfight target first, then the ship that the squadron focuses on, then a search
    // around the craft. Null means that nothing is rammed, and a craft without a squadron gets
    // null at once.
    static SceneObject* findSuicideTarget(const FighterController& craft) {
        const FighterGroupController* squadron = craft.group();
        if (!squadron) return nullptr;
        SceneObject* target = squadron->dogfightTarget();
        if (!target && squadron->focusTargetShip()) target = &squadron->focusTargetShip()->object();
        return target ? target : squadron->findAttackTargetAround(craft.transform().position());
    }

    /// Where a wreck strikes: a gun of the target, or a tube, or its middle.
    static Vector3 findSuicideImpactPos(const SceneObject& target) {
        // The target need not be a ship. Each list is tested before the random pick, which needs
        // at least one entry, and the object's own position is the last resort.
        const auto* unit = target.get<ShipController>();
        if (unit && !unit->turretSpawns().empty()) return Random::pick(unit->turretSpawns())->transform.position();
        if (unit && !unit->shotSpawns().empty()) return Random::pick(unit->shotSpawns())->transform.position();
        return target.transform.position();
    }

    /// The last craft of a squadron takes the squadron along, so its target is chosen while there still is one.
    void chooseLastTarget(FighterController& craft) {
        // The handle is taken now and tested at the explosion, so a target that has vanished in
        // between is not rammed.
        craft.unit().onPrimaryExplosionStart.subscribe(
            *this, [this, &craft, target = Handle<SceneObject>(findSuicideTarget(craft))] {
                if (target) ram(craft, *target);
            });
    }

    void ram(const FighterController& craft, const SceneObject& target) {
        fall(craft.transform().pose(), craft.require<ModelRenderer>().model, findSuicideImpactPos(target),
             craft.unit().object().number());
    }

    // Everything comes by value, since the craft may be gone before the flight is over. The point
    // of impact is fixed as well, so a target that moves on is not followed.
    Routine fall(Pose from, std::string model, Vector3 to, Number number) {
        constexpr double flightSeconds = 1;
        {
            // The Prop lives only in this inner block, so it is destroyed before the blast is
            // played.
            const Prop wreck(&scene().instantiate("ramming_wreck", {.position = from.position}));
            wreck.get()->require<ModelRenderer>().model = model;
            wreck.get()->transform.lookAt(to);
            co_await over(*this, flightSeconds, [from, to, wreck = Handle<SceneObject>(wreck.get())](float part) {
                if (wreck) wreck->transform.setPosition(glm::mix(from.position, to, part));
            });
        }
        engine().effects.play(deathExplosionFx, {.position = to});
        engine().sound.play("Sound/fighter_explosion", {.position = to});
        for (ShipController* unit : InArea(to, droneDeathRadius).hostileTo(ship())) {
            // The part is taken of each ship's own maximum: 5000 hit points give 50 to 100 with
            // the default values. The number passed along is that of the dead craft, not the
            // carrier's.
            const float most = unit->ship.getMaxHp();
            unit->onPureDamageReceived(
                DamageUtils::calculateDamageWithCrit(most * droneDeathDmgMin, most * droneDeathDmgMax, 0, 1).value,
                false, number);
        }
    }

    Handle<ShipCarrierController> carrier;
    CountedBuffs buffs;
    GameTimer nextCount;
};
static const RegisterComponent<DroneCarrierMultiBuffAbilityController> registered;
