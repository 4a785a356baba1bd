/*
 * Activates an object when constructed, and destroys or hides it at the end if it still exists.
 */
#include "foundation/effects/prop.h"

#include "engine/scene/scene_object.h"

Prop::Prop(SceneObject* object, Kind kind) : object(object), kind(kind) {
    if (object) object->setActive(true);
}

Prop::~Prop() {
    if (!object) return;
    if (kind == Kind::Made) object->destroy();
    else object->setActive(false);
}
