#include "abilities/modules/interactive_ability_controller.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "foundation/effects/verlet_rope.h"
#include "ships/conditions/unit_condition.h"
#include "ships/hull/obstacle_controller.h"
#include "ships/ship_controller.h"
#include "weapons/base_weapon_controller.h"
#include "weapons/in_area.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"

/// Throws claws on ropes at a point of the ice. What they strike is slowed down and hauled in, for as long as they
/// hold.
class GrapplePullAbilityController : public InteractiveAbilityController {
public:
    int attackCount = 1;
    /// How far beside the point a claw may go, in units.
    float accuracyVariance = 0;
    Projectile claw;
    std::string ropeTemplate = "grapple_rope";
    /// For which a claw holds.
    float effectDuration = 5;
    /// With which each claw draws, in units a second each second.
    float force = 0;
    /// What happens to a ship that it holds.
    StatChanges penalty;

    void fields(Fields& f) override {
        InteractiveAbilityController::fields(f);
        f("attackCount", attackCount);
        f("accuracyVariance", accuracyVariance);
        f("claw", claw);
        f("ropeTemplate", ropeTemplate);
        f("effectDuration", effectDuration);
        f("force", force);
        f("penalty", penalty);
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
    Routine haul(Handle<SceneObject> tube) {
        Handle<ProjectileController> flying = launchFrom(*tube);
        const Prop rope(&scene().instantiate(ropeTemplate, {.parent = tube.get()}));
        auto& line = rope.get()->require<VerletRope>();
        line.start = tube;

        Scope ear;
        Handle<SceneObject> caught;
        Vector3 place;
        flying->onDidCollideWithShip.subscribe(ear, [&](ShipController& unit) { caught = unit.object(); });
        for (; flying && !flying->isDeadOrDestroyed() && !caught; co_await physicsStep()) {
            place = flying->transform().position();
            line.end = flying->object();
            hang(line, place, 1.15f);
        }
        if (flying) place = flying->transform().position();
        if (!caught) caught = rockAt(place);
        if (!caught) co_return;
        engine().effects.play("grapple_hit",
                              {.position = place, .rotation = looking(tube->transform.position() - place)});

        const Prop arm(&scene().instantiate("grapple_claw_shut",
                                            {.position = caught->transform.toLocal(place), .parent = caught.get()}));
        line.end = arm.get();
        auto* unit = caught->get<ShipController>();
        const std::vector<StatBuff> held = penalty.on(unit ? unit->buffController() : nullptr);
        const double end = clock().gameSeconds + effectDuration;
        for (; clock().gameSeconds < end && arm.get() && arm.get()->active(); co_await physicsStep()) {
            draw(*caught);
            hang(line, arm.get()->transform.position(), 0.65f);
        }
    }

    ProjectileController& launchFrom(const SceneObject& tube) {
        const Vector3 aim =
            BaseWeaponController::addVarianceToPoint(attackLocation, {-accuracyVariance, accuracyVariance});
        playSound("Sound/missile_claw_launch");
        return WeaponSpawnController::current().spawnProjectile({.projectile = claw,
                                                                 .owner = ship(),
                                                                 .from = tube.transform.position(),
                                                                 .heading = looking(aim - tube.transform.position()),
                                                                 .targetPoint = aim});
    }

    /// A claw that ends at a rock has struck it.
    SceneObject* rockAt(Vector3 place) const {
        constexpr float reach = 3;
        for (ObstacleController* rock : InArea(place, reach).obstacles)
            if (!isHostile(rock->faction(), ship().faction())) return &rock->object();
        return nullptr;
    }

    /// So much rope for each unit of the way.
    void hang(VerletRope& line, Vector3 end, float slack) const {
        line.totalLength = std::max(line.segmentPartLength, distance(line.start->transform.position(), end) * slack);
    }

    /// Until it lies alongside.
    void draw(SceneObject& prey) const {
        const Vector3 way = ship().transform().position() - prey.transform.position();
        if (length(way) < 2 * ship().radius()) return;
        const Vector3 pull = normalized({way.x, 0, way.z}) * force;
        if (auto* unit = prey.get<ShipController>()) unit->shove(pull * float(Clock::frameSeconds));
        else if (auto* rock = prey.get<ObstacleController>()) rock->applyForce(pull * rockMass);
    }
    static constexpr float rockMass = 40;
};
static const RegisterComponent<GrapplePullAbilityController> registered;
