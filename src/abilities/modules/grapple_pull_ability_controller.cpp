#include "abilities/modules/interactive_ability_controller.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "foundation/effects/prop.h"
#include "foundation/effects/verlet_rope.h"
#include "ships/hull/obstacle_controller.h"
#include "ships/ship_controller.h"
#include "weapons/base_weapon_controller.h"
#include "weapons/missiles/push_pull_projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"

/// Throws claws on ropes at a point of the ice. What they strike is slowed down and hauled in, for as long as they
/// hold.
class GrapplePullAbilityController : public InteractiveAbilityController {
public:
    int attackCount = 1;
    /// How far beside the point a claw may go, in units.
    float accuracyVariance = 0;
    /// What it does to whoever it bites is in its template.
    Projectile claw;
    std::string ropeTemplate = "grapple_rope";
    /// How strongly each claw draws, in units a second each second.
    float force = 0;

    void fields(Fields& f) override {
        InteractiveAbilityController::fields(f);
        f("attackCount", attackCount);
        f("accuracyVariance", accuracyVariance);
        f("claw", claw);
        f("ropeTemplate", ropeTemplate);
        f("force", force);
    }

protected:
    /// Squadrons are too quick for it, and what is built on the ice too heavy.
    bool isTarget(const ShipController& unit) const override { return unit.unitType == UnitType::Ship; }

    /// The first claws leave from one tube after the other, all others from any.
    Routine perform() override {
        constexpr float quickly = 0.025f, slowly = 0.05f;
        const std::vector<Handle<SceneObject>> tubes = ship().shotSpawns();
        const int tubeCount = int(tubes.size());
        for (int i = 0; i < attackCount && tubeCount > 0; ++i) {
            const bool isFirst = i < tubeCount;
            haul(isFirst ? tubes[size_t(i)] : Random::pick(tubes));
            co_await seconds(isFirst ? quickly : slowly);
        }
    }

private:
    /// The rope is slack while the claw flies, and taut once it holds.
    Routine haul(Handle<SceneObject> tube) {
        constexpr float slack = 1.15f, taut = 0.65f;
        const Handle<PushPullProjectileController> flying = launchFrom(*tube);
        const Prop rope(&scene().instantiate(ropeTemplate, {.parent = tube.get()}));
        auto& line = rope.get()->require<VerletRope>();
        line.start = tube;

        const Scope ear;
        Handle<SceneObject> caught;
        flying->onImpact.subscribe(ear, [&](SceneObject& prey) { caught = prey; });
        for (; flying && !flying->isDeadOrDestroyed(); co_await physicsStep()) {
            if (caught) draw(*caught);
            line.tieTo(flying->object(), caught ? taut : slack);
        }
    }

    PushPullProjectileController& launchFrom(const SceneObject& tube) {
        const Vector3 aim =
            BaseWeaponController::addVarianceToPoint(attackLocation, {-accuracyVariance, accuracyVariance});
        playSound("Sound/missile_claw_launch");
        return dynamic_cast<PushPullProjectileController&>(
            WeaponSpawnController::current().spawnProjectile({.projectile = claw,
                                                              .owner = ship(),
                                                              .from = tube.transform.position(),
                                                              .heading = looking(aim - tube.transform.position()),
                                                              .targetPoint = aim}));
    }

    /// Draws the prey until it lies alongside.
    void draw(SceneObject& prey) const {
        constexpr float rockMass = 40;
        const Vector3 way = ship().transform().position() - prey.transform.position();
        const Vector3 pull = normalized({way.x, 0, way.z}) * force;
        if (auto* unit = prey.get<ShipController>()) {
            unit->shove(pull * float(Clock::frameSeconds));
            unit->brakeBefore(ship());
        } else if (auto* rock = prey.get<ObstacleController>();
                   rock && length(way) > ship().radius() + rock->radius()) {
            rock->applyForce(pull * rockMass);
        }
    }
};
static const RegisterComponent<GrapplePullAbilityController> registered;
