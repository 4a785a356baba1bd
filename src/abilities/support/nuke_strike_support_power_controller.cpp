/*
 * Replaces the missile's own hit with a blast that comes after a delay and reaches all ships in
 * its radius. The launch weakens the warhead and starts ping, which runs beside the flight until
 * the warhead is gone. The explosion starts goOff, which shows the effect, waits for blastDelay
 * and only then deals damage.
 */
#include "abilities/support/strike_support_power_controller.h"
#include "combat/battle_chatter_service.h"
#include "combat/battle_news.h"
#include "engine/effects/effect.h"
#include "engine/engine.h"
#include "ships/hull/armor_controller.h"
#include "ships/ship_controller.h"
#include "weapons/in_area.h"
#include "weapons/missiles/projectile_controller.h"

/// One warhead. Everybody hears it come, faster and faster, and then there is nothing left of the place: it goes
/// through plates on all sides, and spares nobody.
class NukeStrikeSupportPowerController : public StrikeSupportPowerController {
public:
    std::string pingSound = "Sound/nuke_ping", blastSound = "Sound/nuke_explosion", blastEffect = "nuke";
    /// Seconds between two pings at first.
    float basePingInterval = 0.35f;

    void fields(Fields& f) override {
        StrikeSupportPowerController::fields(f);
        f("pingSound", pingSound);
        f("blastSound", blastSound);
        f("blastEffect", blastEffect);
        f("basePingInterval", basePingInterval);
    }

protected:
    /// The missile itself only touches whom it meets.
    void onMslLaunch(ProjectileController& warhead, Vector3 location, bool isFirst) override {
        warhead.projectile.minDamage = warhead.projectile.maxDamage = 1;
        if (!isFirst) return;
        BattleChatterService::playAny(ChatterInfo::Situation::NukeLaunched);
        ping(warhead, location);
    }

    void onMslExplode(Vector3 location, bool isFirst) override { goOff(location, isFirst); }
    // The delay comes from the effect's own data, so another blastEffect also shifts the time of
    // the damage.
    float blastDelay() const override { return fx::effect(blastEffect).moment; }

private:
    Routine ping(Handle<ProjectileController> warhead, Vector3 location) {
        constexpr float volume = 0.25f;
        // The warhead must still be there at this point; the loop tests it again after each wait.
        const float way = distance(warhead->transform().position(), location);
        while (warhead && !warhead->isDeadOrDestroyed()) {
            engine().sound.play(pingSound, {.volume = volume});
            const float left = distance(warhead->transform().position(), location) / way;
            // The pause shrinks with the distance left: 0.35 seconds at the start, 0.175 halfway.
            // At least one frame is waited, or the pings would crowd together near the target.
            co_await seconds(std::max(basePingInterval * left, float(Clock::frameSeconds)));
        }
    }

    /// A point of light, and then the blast.
    Routine goOff(Vector3 location, bool isFirst) {
        engine().effects.play(blastEffect, {.position = location});
        engine().sound.play(blastSound);
        co_await seconds(blastDelay());
        if (isFirst) BattleNews::current().onGreatBlast.raise();
        // Ships are looked up after the wait, so one that has left the radius by then is spared
        // and one that has come in is hit.
        for (ShipController* unit : InArea(location, missile.explosionRadius).units) {
            const DamageResult roll = DamageUtils::calculateDamageWithCrit(missile.minDamage, missile.maxDamage,
                                                                           missile.critChance, missile.critMultiplier);
            // Hit points are rolled for each ship on its own and taken directly; the plates lose
            // their share separately below.
            unit->onPureDamageReceived(roll.value, true, object().number(), true);
            ArmorController* plates = unit->armorController();
            if (!plates) continue;
            // Each sector takes the full armour damage, whichever way it faces, and the sum is not
            // divided among them.
            for (ArmorSector& sector : plates->sectors) plates->applyDamage(sector, missile.armorDamage, false, false);
        }
    }
};
static const RegisterComponent<NukeStrikeSupportPowerController> registered;
