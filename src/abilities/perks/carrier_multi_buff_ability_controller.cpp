#include <cmath>

#include "abilities/modules/launch_elite_gunship_ability_controller.h"
#include "abilities/perks/counted_buffs.h"
#include "engine/drawing/model_renderer.h"
#include "engine/effects/lasting_effect.h"
#include "engine/math/random.h"
#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/ship_carrier_controller.h"
#include "ships/marks.h"
#include "ships/ship_controller.h"
#include "weapons/base_weapon_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"

/// For those who fight with squadrons. A squadron that has just started fights better for a while. Whom it was sent at
/// it marks: marked ships are hurt more and shine from afar. From then on the carrier fires missiles at them, the more,
/// the more marks they have, and does not let go when the last mark has gone.
class CarrierMultiBuffAbilityController : public AbilityController {
public:
    /// In each squadron of the best gunships.
    int extraGunships = 0;
    /// What each craft gains, for so many seconds after its start.
    StatChanges fighterBuff;
    float fighterBuffDuration = 10;
    std::string fighterBuffFx = "module_hum";
    /// Seconds that a mark lasts, and how many a ship carries at most. Each squadron has one mark on its target.
    float focusDebuffDuration = 8;
    int maxFocusMarks = 3;
    /// What each mark does to a marked ship.
    OrderedMap<BuffType, float> focusDebuffs;
    /// What the carrier fires at a marked ship.
    Projectile missile;

    void fields(Fields& f) override {
        AbilityController::fields(f);
        f("extraGunships", extraGunships);
        f("fighterBuff", fighterBuff);
        f("fighterBuffDuration", fighterBuffDuration);
        f("fighterBuffFx", fighterBuffFx);
        f("focusDebuffDuration", focusDebuffDuration);
        f("maxFocusMarks", maxFocusMarks);
        f("focusDebuffs", focusDebuffs);
        f("missile", missile);
    }

    void onStart() override {
        AbilityController::onStart();
        if (auto* gunships = ship().object().getInChildren<LaunchEliteGunshipAbilityController>(Which::All))
            gunships->onLaunch.subscribe(*this, [this](int* count) { *count += extraGunships; });
        auto* carrier = ShipCarrierController::of(ship());
        if (!carrier) return;
        carrier->onSquadronLaunched.subscribe(*this, [this](FighterGroupController& squadron) {
            squadrons.emplace_back(squadron);
            improve(squadron);
        });
    }

    void onFrame(float) override {
        if (!nextLook.every(1, clock())) return;
        std::erase(squadrons, Handle<FighterGroupController>());
        for (auto& squadron : squadrons)
            if (ShipController* target = squadron->focusTargetShip()) mark(*target, *squadron);
        std::erase_if(targets, [&](Target& target) { return !attend(target); });
    }

    void onDisable() override {
        AbilityController::onDisable();
        for (Target& target : targets)
            if (target.ship) outline(*target.ship, 0);
        targets.clear();
        debuffs.clear();
    }

private:
    struct Target {
        Handle<ShipController> ship;
        GameTimer nextVolley = {};
    };

    Marks marks() const {
        return {.markTemplate = "focus_mark",
                .kind = MarkKind::Focus,
                .duration = focusDebuffDuration,
                .most = maxFocusMarks,
                .isOnePerPlacer = true};
    }

    Routine improve(Handle<FighterGroupController> squadron) {
        std::vector<std::vector<StatBuff>> changes;
        std::vector<LastingEffect> glows;
        for (FighterController* craft : squadron->fighters()) {
            changes.push_back(fighterBuff.on(craft->unit().buffController()));
            glows.emplace_back(engine().effects.play(fighterBuffFx, around(craft->unit())));
        }
        co_await seconds(fighterBuffDuration);
    }

    void mark(ShipController& target, const FighterGroupController& squadron) {
        marks().placeOn(target, squadron.object());
        for (const Target& known : targets)
            if (known.ship == target) return;
        targets.push_back({target});
    }

    /// False when the target is gone, or no enemy any more.
    bool attend(Target& target) {
        if (!target.ship || target.ship->isDeadOrDestroyed()) return false;
        const bool isEnemy = isHostile(target.ship->faction(), ship().faction());
        const int count = isEnemy ? marks().countOn(*target.ship) : 0;
        debuffs.set(*target.ship, focusDebuffs, float(count));
        outline(*target.ship, count);
        if (isEnemy && target.nextVolley.every(missile.reloadTime, clock())) fireAutoMissiles(*target.ship, count);
        return isEnemy;
    }

    void outline(const ShipController& target, int count) const {
        constexpr float most = 3;
        if (auto* hull = target.get<ModelRenderer>())
            hull->outline = count > 0 ? Colour(1, 0.72f, 0, std::min(1.f, float(count) / most)) : Colour(0, 0, 0, 0);
    }

    /// The higher the carrier's level, the more missiles it fires.
    void fireAutoMissiles(ShipController& target, int count) const {
        constexpr float levelsPerMissile = 30;
        const auto& tubes = ship().shotSpawns();
        if (tubes.empty()) return;
        const int volley = count + int(std::ceil(float(ship().ship.display.level) / levelsPerMissile));
        for (int i = 0; i < volley; ++i) {
            const SceneObject& tube = *Random::pick(tubes);
            BaseWeaponController::tryPlayShotSpawnAnimator(tube);
            MissileLaunch launch = BaseWeaponController::launchFrom(tube, missile, ship());
            launch.targetTransform = target.object();
            WeaponSpawnController::current().spawnProjectile(std::move(launch));
        }
    }

    std::vector<Handle<FighterGroupController>> squadrons;
    std::vector<Target> targets;
    CountedBuffs debuffs;
    GameTimer nextLook;
};
static const RegisterComponent<CarrierMultiBuffAbilityController> registered;
