/*
 * Slows time when aiming starts and keeps the mark under the pointer.
 */
#include "abilities/modules/slow_aim.h"

#include "combat/time_scale_service.h"
#include "engine/scene/scene_object.h"

SlowAim::SlowAim(PointerType cursor, SceneObject* mark) : Aim(cursor), mark(mark) {
    TimeScaleService::halfTime(*this);
    follow();
}

SlowAim::~SlowAim() {
    end();
    if (mark) mark->setActive(false);
}

Routine SlowAim::follow() {
    // The handle is tested again after each frame, so the loop ends when the mark is destroyed or
    // none was given.
    for (; mark; co_await nextFrame()) {
        const std::optional<Vector3> point = PlayerCommand::current().pointedAt;
        mark->setActive(point && reaches(*point));
        if (point) mark->transform.setPosition(*point);
        mark->transform.setRotation(Quaternion());
    }
}
