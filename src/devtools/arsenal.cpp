/*
 * Runs the show as one coroutine, started once the sky is set. For each weapon it places a shooter
 * and a target, waits half a second, fires, waits again and destroys both ships before the next
 * pair appears. The ships get a huge hull and lose their own weapons and abilities, so that what
 * is seen comes from the weapon on show.
 */
#include "foundation/cameras/skybox.h"
#include "foundation/defaults_service.h"
#include "ships/ship_controller.h"
#include "ships/ship_spawn_service.h"
#include "weapons/missiles/weapon_spawn_controller.h"
#include "weapons/turrets/ship_turrets_manager.h"
#include "weapons/turrets/turret_controller.h"

/// Shows the weapons of the catalogue one after the other, as the player sees them: each gun, then each missile, fired
/// at a ship that does not mind. The name of each is that of the ship that fires it.
class Arsenal : public Component {
public:
    std::string sky, shooterShip, targetShip;
    float distance = 35, secondsForEach = 4;
    /// The weapon of the two lists with which the show begins.
    int first = 0;

    void fields(Fields& f) override {
        f("sky", sky);
        f("shooterShip", shooterShip);
        f("targetShip", targetShip);
        f("distance", distance);
        f("secondsForEach", secondsForEach);
        f("first", first);
    }
    void onStart() override {
        setSky(*this, sky);
        show();
    }

private:
    Routine show() {
        const auto& guns = DefaultsService::defaultTurrets();
        const auto& missiles = DefaultsService::defaultProjectiles();
        // One index runs through both lists, guns first: with 10 guns, 12 stands for the missile
        // at index 2. A first beyond both lists shows nothing.
        for (size_t i = size_t(first); i < guns.size() + missiles.size(); ++i) {
            const bool isGun = i < guns.size();
            Handle<ShipController> shooter =
                place(Faction::Friendly, shooterShip, {},
                      isGun ? guns[i].display.names : missiles[i - guns.size()].display.names);
            // A gun with negative damage repairs. Its target has to be a friend, and starts with
            // 1000 of its million hit points so that there is something to mend.
            const bool mends = isGun && guns[i].shipMinDamage < 0;
            Handle<ShipController> target =
                place(mends ? Faction::Friendly : Faction::Enemy, targetShip, forward * distance, {});
            if (mends) target->setHitPoints(1000);
            co_await seconds(0.5);
            if (isGun) arm(*shooter, guns[i]);
            else
                for (int shot = 0; shot < 3; ++shot) {
                    launch(*shooter, *target, missiles[i - guns.size()]);
                    co_await seconds(0.3);
                }
            co_await seconds(secondsForEach);
            for (Handle<ShipController> ship : {shooter, target}) ship->object().destroy();
        }
    }

    static ShipController& place(Faction side, const std::string& name, Vector3 position, const LocalizedText& weapon) {
        // A copy, so that the changes below do not reach the catalogue. The name must be one that
        // the catalogue knows.
        Ship ship = *Ship::named(name);
        ship.maxHitPoints = 1e6f;
        ship.turretLoadout.clear();
        ship.ammoLoadout.clear();
        ship.abilityLoadout.clear();
        // The target is placed with an empty text and so keeps its own name.
        if (!weapon.empty()) ship.display.names = weapon;
        return ShipSpawnService::spawnUnit(side, ship, {.position = position, .rotation = fromAngles({0, 90, 0})}, {});
    }

    static void arm(ShipController& ship, const Turret& gun) {
        auto& mounts = ship.require<ShipTurretsManager>();
        // At most three mounts are armed: a ship with two gets guns in slots 0 and 1, one without
        // any gets none.
        for (int slot = 0; slot < std::min(3, int(ship.turretSpawns().size())); ++slot) mounts.spawnTurret(gun, slot);
    }

    static void launch(ShipController& ship, ShipController& target, Projectile missile) {
        const Pose tube = ship.shotSpawns().at(0)->transform.pose();
        // The target's position is read at the moment of launch, so each of the three shots gets a
        // fresh one.
        WeaponSpawnController::current().spawnProjectile({.projectile = std::move(missile),
                                                          .owner = ship,
                                                          .from = tube.position,
                                                          .heading = tube.rotation,
                                                          .targetPoint = target.transform().position(),
                                                          .showsCursor = true});
    }
};
static const RegisterComponent<Arsenal> registered;
