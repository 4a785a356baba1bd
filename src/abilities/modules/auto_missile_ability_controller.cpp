/*
 * Looks for hostile things around the ship while a use lasts and launches missiles at them in
 * turn. perform() is the loop: it updates the ring through showReach(), renews the list from
 * findTargets() at intervals, moves the markers and calls fireAt() when the reload time allows.
 * Targets and markers are paired by index. Both lists belong to one run of the routine, while the
 * shot count and the flicker timers are members and outlast it.
 */
#include <algorithm>

#include "abilities/modules/ability_controller.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "foundation/effects/prop.h"
#include "ships/ship_controller.h"
#include "ships/side_colours.h"
#include "weapons/base_weapon_controller.h"
#include "weapons/in_area.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"
#include "weapons/missiles/zigzag_projectile_controller.h"

/// Fires small missiles by itself for a while, at whatever comes near: at hostile missiles first, then at fighters,
/// then at ships. A ring shows how far it reaches; near its end that flickers, faster and faster.
class AutoMissileAbilityController : public AbilityController {
public:
    /// In units.
    float radius = 0;
    /// How many targets it fires at in turn.
    int maxTargets = 1;
    /// What it fires. The missile's reload time is the pause between two of them.
    Projectile missile;
    /// Floats over each target.
    std::string markerTemplate = "lock_marker";
    /// The ring that shows the radius; null is none.
    Handle<RingRenderer> edge;

    void fields(Fields& f) override {
        AbilityController::fields(f);
        f("radius", radius);
        f("maxTargets", maxTargets);
        f("missile", missile);
        f("markerTemplate", markerTemplate);
        f("edge", edge);
    }

protected:
    Routine perform() override {
        constexpr int framesBetweenLooks = 6;
        const Prop ring(edge ? &edge->object() : nullptr, Prop::Kind::Shown);
        std::vector<Handle<SceneObject>> targets;
        std::vector<std::unique_ptr<Prop>> markers;
        // The wait stands in the loop's step, so that every continue below still gives up the
        // frame instead of spinning.
        for (GameTimer nextFire; !activeUntil.isDue(clock()); co_await nextFrame()) {
            showReach();
            // While abilities are held off the ring goes on, but the list, the markers and the
            // shots stand still.
            if (ship().abilitiesOff.held()) continue;
            if (clock().everyGameFrames(framesBetweenLooks, ordinal())) {
                targets = findTargets();
                // resize() alone would add null pointers, which follow() would run into. So
                // missing markers are made first, and the resize after it can only shrink.
                while (markers.size() < targets.size())
                    markers.push_back(std::make_unique<Prop>(&scene().instantiate(markerTemplate)));
                markers.resize(targets.size());
            }
            for (size_t i = 0; i < targets.size(); ++i) follow(*markers[i]->get(), targets[i].get());
            // A target can vanish between two looks. Its empty handle has to go before the shot,
            // because fireAt() takes a reference.
            std::erase(targets, Handle<SceneObject>());
            markers.resize(targets.size());
            // With an empty list the timer is not even asked, so no reload is used up on nothing.
            if (targets.empty() || !nextFire.every(missile.reloadTime, clock())) continue;
            // With 3 targets, counts 3, 4 and 5 pick places 0, 1 and 2.
            fireAt(*targets[size_t(shots++) % targets.size()]);
        }
    }

private:
    std::vector<Handle<SceneObject>> findTargets() const {
        const Vector3 here = ship().transform().position();
        const InArea area(here, radius);
        std::vector<std::pair<float, SceneObject*>> found;
        // Missiles come before fighters and these before ships, and among their like the nearest.
        auto add = [&](const Component& thing, int kind) {
            // Each kind gets a band of its own, two radii wide. With a radius of 100, a missile 90
            // away scores 90, a fighter 10 away 210 and a ship 5 away 405, so the lower score
            // wins.
            found.emplace_back(float(kind) * 2 * radius + distance(thing.transform().position(), here),
                               &thing.object());
        };
        for (ProjectileController* threat : area.missiles)
            if (isHostile(threat->faction(), ship().faction())) add(*threat, 0);
        for (ShipController* unit : area.hostileTo(ship())) add(*unit, unit->unitType == UnitType::Fighter ? 1 : 2);
        // The object's number settles equal scores, which keeps the order steady from look to
        // look.
        std::ranges::sort(found, {}, [](auto& target) { return std::pair(target.first, target.second->number()); });
        std::vector<Handle<SceneObject>> targets;
        for (auto& [order, target] : found)
            if (int(targets.size()) < maxTargets) targets.emplace_back(target);
        return targets;
    }

    static void follow(SceneObject& marker, const SceneObject* target) {
        constexpr float height = 20;
        marker.setActive(target);
        if (target) marker.transform.setPosition(target->transform.position() + upward * height);
    }

    void fireAt(const SceneObject& target) {
        const auto& tubes = ship().shotSpawns();
        if (tubes.empty()) return;
        const SceneObject& tube = *Random::pick(tubes);
        BaseWeaponController::tryPlayShotSpawnAnimator(tube);
        MissileLaunch launch = BaseWeaponController::launchFrom(tube, missile, ship());
        launch.targetTransform = target;
        const ProjectileController& shot = WeaponSpawnController::current().spawnProjectile(std::move(launch));
        if (auto* path = shot.get<ZigzagProjectileController>()) path->lookaheadHoming = true;
    }

    void showReach() {
        constexpr float unfoldSeconds = 0.5f, lastPart = 0.3f, slowest = 0.5f, fastest = 0.1f;
        constexpr double darkSeconds = 0.05;
        const float left = float(activeUntil.left(clock())) / duration();
        if (left < lastPart && nextFlicker.isDue(clock())) {
            // left falls from 1 to 0 over the use. At 0.3 the next flicker is 0.5 seconds off, at
            // 0.15 it is 0.3, and near the end 0.1.
            nextFlicker = {clock(), fastest + (slowest - fastest) * left / lastPart};
            darkUntil = {clock(), darkSeconds};
        }
        const bool isLit = darkUntil.isDue(clock());
        setGlow(isLit ? 1 : 0);
        if (!edge) return;
        edge->setEnabled(isLit);
        // The ring grows to its full size in the first half second: a quarter of a second after
        // the start it has half the radius.
        edge->radius = radius * std::min(1.f, duration() * (1 - left) / unfoldSeconds);
        edge->colour = Vector4(Vector3(SideColours::sign(ship())), edge->colour.a);
    }

    int shots = 0;
    GameTimer nextFlicker, darkUntil;
};
static const RegisterComponent<AutoMissileAbilityController> registered;
