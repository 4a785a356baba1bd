/*
 * Creates the claw object with the holder as its effect's target, and turns it away from the
 * holder at each move.
 */
#include "battle/field/claw.h"

#include "engine/effects/effect_player.h"
#include "engine/scene/scene.h"

Claw::Claw(const SceneObject& holder)
    : holder(holder),
      claw(holder.scene().instantiate("claw_arm", {.position = holder.transform.position()})),
      now(holder.transform.position()) {
    claw->require<EffectPlayer>().target = holder;
}

Claw::~Claw() {
    if (claw) claw->destroy();
}

Vector3 Claw::direction() const {
    Vector3 way = holder ? now - holder->transform.position() : Vector3();
    // A zero vector has no direction, so forward stands in when claw and holder coincide or the
    // holder is gone.
    return way == Vector3() ? forward : normalized(way);
}

void Claw::moveTo(Vector3 place) {
    now = place;
    if (!claw) return;
    claw->transform.setPosition(now);
    claw->transform.setRotation(looking(direction()));
}

Vector3 Claw::ahead(float distance) const { return now + direction() * distance; }
