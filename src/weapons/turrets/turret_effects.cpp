/*
 * Shows and sounds a gun's shots, and draws its zone. Each shot sets two timers and leaves one
 * fresh round, which the next call that shows a round uses up. Two routines run beside this and
 * read the timers every frame: one keeps the secondary burst at the muzzle, the other brightens
 * the zone. Sounds and the shot event come whether or not the gun is seen, while flashes, rounds
 * and the start of a secondary burst need it to be seen.
 */
#include "weapons/turrets/turret_effects.h"

#include <algorithm>

#include "engine/drawing/model_renderer.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/effects/effect.h"
#include "engine/engine.h"
#include "engine/models/model.h"
#include "ships/ship_controller.h"
#include "ships/side_colours.h"
#include "weapons/missiles/weapon_spawn_controller.h"
#include "weapons/turrets/turret_controller.h"

static const RegisterComponent<TurretEffects> registered;

/// Shares of a gun's volume: for a shot that is not the player's, and for an impact. What the player deals and takes is
/// heard above the rest of the battle.
static constexpr float othersVolume = 0.25f, impactVolume = 0.5f;
/// Seconds for which a shot brightens the zone at least.
static constexpr float flickerSeconds = 0.15f;

void TurretEffects::fields(Fields& f) {
    f("muzzleEffect", muzzleEffect);
    f("muzzleScale", muzzleScale);
    f("round", round);
    f("secondaryBurstEffect", secondaryBurstEffect);
    f("secondaryBurstSeconds", secondaryBurstSeconds);
    f("secondaryBurstReach", secondaryBurstReach);
    f("burstSound", burstSound);
    f("burstAmbienceSound", burstAmbienceSound);
    f("burstSoundVolume", burstSoundVolume);
    f("burstAmbSoundVolume", burstAmbSoundVolume);
}

void TurretEffects::onCreate() {
    gun = &require<TurretController>();
    model = &require<ModelRenderer>();
    // Rounds share this copy of the looks, so a change to `round` after creation does not reach
    // them.
    sharedRound = std::make_shared<RoundLooks>(round);
    yaw = model->shape().find("yaw");
    pitch = model->shape().find("pitch");
    muzzles = model->shape().numbered("muzzle_");
    if (muzzles.empty()) muzzles = model->shape().numbered("gun_");  // of a craft that is its own mount
    // The longest of the three wins: with a burst of 0.5 s and a flash of 0.3 s the zone stays
    // bright for 0.5 s, and with neither for 0.15 s.
    brightSeconds = std::max({flickerSeconds, secondaryBurstSeconds, muzzleSeconds()});
}

float TurretEffects::muzzleSeconds() const { return muzzleEffect.empty() ? 0 : fx::effect(muzzleEffect).length; }

void TurretEffects::showBarrel(Vector3 direction) {
    // Straight ahead, (0, 0, 1), gives 0 degrees, and (1, 0, 0) gives 90.
    if (yaw >= 0) model->turn(yaw, aroundAxis(upward, glm::degrees(std::atan2(direction.x, direction.z))));
    // Rounding can lift y slightly above 1, where asin gives no number, hence the clamp. A
    // direction with y = 0.5 turns the node by -30 degrees.
    if (pitch >= 0)
        model->turn(pitch, aroundAxis(rightward, -glm::degrees(std::asin(std::clamp(direction.y, -1.f, 1.f)))));
}

// The count of shots picks the barrel: with two muzzles, shots 4 and 5 use the first and the
// second. After beginVolley the next increment wraps around to 0, which is the first barrel. A
// model without muzzles fires from the gun's own position.
Pose TurretEffects::muzzle() const {
    Vector3 place = muzzles.empty() ? transform().position() : model->placeOf(muzzles[shots % muzzles.size()]).position;
    return {place, looking(gun->barrelDirection())};
}

static bool isPlayers(const ShipController* unit) { return unit && unit->isPlayerOwned(); }

void TurretEffects::showShot() {
    ++shots;
    // Both timers start anew with each shot, so quick fire keeps the zone bright and prolongs a
    // burst that is already running.
    brightEnd = {clock(), brightSeconds};
    secondaryBurstEnd = {clock(), secondaryBurstSeconds};
    hasFreshRound = true;
    if (!burstSound.empty())
        engine().sound.play(burstSound, {.volume = burstSoundVolume * (isPlayers(gun->owner()) ? 1 : othersVolume),
                                         .position = transform().position()});
    onSpawnPrimaryBurstFireFx.raise();
    if (!gun->isSeen()) return;
    if (!muzzleEffect.empty()) {
        // The flash hangs on this object, so its pose must be given in the object's space.
        Pose local = transform().pose().toLocal(muzzle());
        engine().effects.play(muzzleEffect, {.position = local.position,
                                             .rotation = local.rotation,
                                             .on = object(),
                                             .scale = muzzleScale,
                                             .tint = SideColours::light(gun->faction())});
    }
    // A running routine sees the new end by itself; a second one would overwrite the ids of the
    // first one's sounds.
    if (secondaryBurstSeconds > 0 && !secondaryEffects.running()) secondaryEffects = playSecondaryEffects();
}

void TurretEffects::showRound(Vector3 to, const SceneObject* target, Impact impact) {
    // The round is used up before the test for visibility, or an unseen shot would leave it over
    // for a later call.
    bool flies = std::exchange(hasFreshRound, false);
    if (!gun->isSeen()) return;
    bool concernsPlayer = isPlayers(gun->owner()) || (target && isPlayers(target->get<ShipController>()));
    // With a burst volume of 1, an impact is heard at 0.5 if the player is involved, and at 0.125
    // otherwise.
    Tracers::Round shown{.looks = sharedRound,
                         .tint = SideColours::light(gun->faction()),
                         .from = Tracers::Round::End::at(muzzle().position, &object()),
                         .to = Tracers::Round::End::at(to, target),
                         .impact = impact,
                         .impactVolume = burstSoundVolume * impactVolume * (concernsPlayer ? 1 : othersVolume)};
    if (flies) WeaponSpawnController::current().tracers.fire(std::move(shown));
    else Tracers::showImpact(engine(), shown);
}

void TurretEffects::showRoundOn(const SceneObject& bullet) {
    // The bullet is the round of this shot, so a later showRound shows the impact without a second
    // tracer.
    hasFreshRound = false;
    if (gun->isSeen() && !round.tracerEffect.empty())
        engine().effects.play(round.tracerEffect,
                              {.on = bullet, .scale = round.scale, .tint = SideColours::light(gun->faction())});
}

void TurretEffects::showSecondaryBurst() {
    if (secondaryBurstEffect.empty()) return;
    Pose place = muzzle();
    // With a reach of 20 and a range of 30 the effect is drawn at 1.5 times its size. The range is
    // asked for each time, so the effect follows changes to it.
    fx::Setting setting{.position = place.position,
                        .rotation = place.rotation,
                        .scale = secondaryBurstReach > 0 ? gun->range() / secondaryBurstReach : muzzleScale};
    // An id of 0 means that no effect is playing; otherwise the running one is moved along instead
    // of being started again.
    if (secondaryBurst) engine().effects.change(secondaryBurst, setting);
    else secondaryBurst = engine().effects.play(secondaryBurstEffect, setting);
}

/// The sound of a burst plays twice, and out of step, so that nobody hears where the loop begins.
void TurretEffects::playOverlappingBurstAmb() {
    if (burstAmbienceSound.empty()) return;
    SoundSetting setting{.volume = burstAmbSoundVolume, .loop = true, .on = object(), .fadeOut = 0.15f};
    for (int& id : burstAmbIds) {
        id = engine().sound.play(burstAmbienceSound, setting);
        // This start counts for the second copy. It lies between 0.25 and 0.85 of the loop's
        // length: after shot 3 it is 0.55.
        setting.start = engine().sound.length(burstAmbienceSound) * (0.25 + 0.1 * double(shots % 7));
    }
}

Routine TurretEffects::playSecondaryEffects() {
    playOverlappingBurstAmb();
    while (!secondaryBurstEnd.isDue(clock())) {
        showSecondaryBurst();
        co_await nextFrame();
    }
    stopSecondaryEffects();
}

void TurretEffects::setBurstAmbSoundVolume(float volume) {
    burstAmbSoundVolume = volume;
    for (int id : burstAmbIds) engine().sound.setVolume(id, volume);
}

void TurretEffects::stopSecondaryEffects() {
    // The ids go back to 0, so that the next burst starts an effect of its own instead of changing
    // one that has ended.
    engine().effects.stop(std::exchange(secondaryBurst, 0));
    for (int& id : burstAmbIds) engine().sound.stop(std::exchange(id, 0));
    secondaryEffects.stop();
}

void TurretEffects::visualizeFiringArc(bool shown) {
    if (shown && !arcUpdate.running()) arcUpdate = showArc();
    if (shown) return;
    // The routine writes to the arc every frame without asking whether it still exists, so it has
    // to stop before the arc is destroyed.
    arcUpdate.stop();
    if (arc) arc->object().destroy();
}

float TurretEffects::firingArcOpacity() const { return arc && arc->enabled() ? arc->colour.a : 0; }

Routine TurretEffects::showArc() {
    if (arc) arc->object().destroy();
    arc = scene().instantiate("turretArc", {.parent = &object()}).require<RingRenderer>();
    arc->breadth = TurretController::zoneWidth / 2;
    // Taken once, before the loop changes the opacity. A new `arcStrength` therefore shows only
    // when the arc is next created.
    float resting = arc->colour.a * arcStrength;
    while (true) {
        arc->setEnabled(gun->isManned());
        // The arc is a child and grows with this object's scale: a range of 30 at scale 1.5 needs
        // a radius of 20.
        arc->radius = gun->range() / transform().scale().z;
        arc->colour.a = brightEnd.isDue(clock()) ? resting : 2 * resting;
        co_await nextFrame();
    }
}
