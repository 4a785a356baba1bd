#pragma once

#include "engine/math/bounds.h"
#include "engine/time/tween.h"
#include "foundation/scenes/services.h"

class DustField;

/// How large the battlefield is: round fields on the ice, within a box that nothing leaves.
class BattleEnvironmentService : public Component, public SceneService<BattleEnvironmentService> {
public:
    Bounds battleBoundaryBounds() const;
    bool isPointInPlayerMoveField(Vector3 point) const { return isWithin(point, playerMoveField); }
    bool isPointInNPCMoveField(Vector3 point) const { return isWithin(point, npcMoveField); }
    Vector3 getClosestPointInPlayerMoveField(Vector3 point) const;
    /// Anywhere on its edge.
    Vector3 getRandomPointOnPlayerMoveField() const;

    /// The dust that hangs over the ice streams past so many times faster, within so many seconds.
    void setDustHaste(float haste, float seconds = 0);
    /// Against this heading.
    void turnDust(Quaternion heading);
    /// Scenery stays in sight here, whatever becomes of the map that brought it.
    void addToSharedContainer(SceneObject& scenery);

    /// Distances from the middle, and the height of the boundary above and below the ice.
    float playerMoveField = 450, npcMoveField = 400, boundary = 550, boundaryHeight = 60;
    /// How far above and below the ice ships fly.
    float elevation = 10;
    Handle<DustField> dust;

    void fields(Fields& f) override;

private:
    static bool isWithin(Vector3 point, float radius) { return length(Vector2(point.x, point.z)) <= radius; }

    Handle<SceneObject> sharedEnvContainer;
    Tween hastening;
};
