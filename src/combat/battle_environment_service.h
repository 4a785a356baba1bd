#pragma once

#include "engine/base/holds.h"
#include "engine/math/bounds.h"
#include "engine/time/tween.h"
#include "foundation/scenes/services.h"

class DustField;

/// The battlefield: round fields on the ice within a box that nothing leaves, the dust over it, and its light.
class BattleEnvironmentService : public Component, public SceneService<BattleEnvironmentService> {
public:
    Bounds battleBoundaryBounds() const;
    bool isPointInPlayerMoveField(Vector3 point) const { return isWithin(point, playerMoveField); }
    bool isPointInNPCMoveField(Vector3 point) const { return isWithin(point, npcMoveField); }
    Vector3 getClosestPointInPlayerMoveField(Vector3 point) const;
    /// Anywhere on the edge of the field in which the player moves.
    Vector3 getRandomPointOnPlayerMoveField() const;

    /// The dust that hangs over the ice streams past so many times faster, within so many seconds.
    void setDustHaste(float haste, float seconds = 0);
    /// The dust streams against this heading from now on.
    void turnDust(Quaternion heading);
    /// For scenes that bring their own light. It is back when the last who has switched it off lets go, or is gone.
    void toggleEnvironmentLights(const Owner& owner, bool active);
    /// Scenery stays in sight here, whatever becomes of the map that brought it.
    void addToSharedContainer(SceneObject& scenery);

    /// How far from the middle the player's ships can be sent, and all others, in units.
    float playerMoveField = 450, npcMoveField = 400;
    /// Half the width of the box that nothing leaves, and its height above and below the ice, in units.
    float boundary = 550, boundaryHeight = 60;
    /// How far above and below the ice ships fly. So little that hulls meet, and none seems to lie in another one.
    float elevation = 0.2f;
    Handle<DustField> dust;
    /// Each child of this is one kind of light, of which a battle draws one.
    Handle<SceneObject> lightsContainer;
    /// Active while the lights are off.
    Handle<SceneObject> darkness;

    void fields(Fields& f) override;
    void onStart() override;
    void onFrame(float) override { switchLights(); }

private:
    static bool isWithin(Vector3 point, float radius) { return length(Vector2(point.x, point.z)) <= radius; }
    void switchLights();

    Holds lightsOff;
    Handle<SceneObject> sharedEnvContainer;
    Tween hastening;
};
