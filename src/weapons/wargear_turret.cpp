#include "engine/scene/component.h"

/// Turns the model of a gun towards something: its base, and the barrels on it. It fires at nobody. Bases lie on their
/// side, as some models have them: they turn around their own z axis.
class WargearTurret : public Component {
public:
    Handle<SceneObject> target, yaw;
    std::vector<Handle<SceneObject>> pitch;
    bool enableYaw = true, enablePitch = true;
    /// Degrees a second at most, and about the seconds to get there.
    float yawSpeed = 10, pitchSpeed = 10, dampSpeed = 0.1f;

    void fields(Fields& f) override {
        f("target", target);
        f("yaw", yaw);
        f("pitch", pitch);
        f("enableYaw", enableYaw);
        f("enablePitch", enablePitch);
        f("yawSpeed", yawSpeed);
        f("pitchSpeed", pitchSpeed);
        f("dampSpeed", dampSpeed);
    }

    /// A model in which each part is the only one below the last needs no telling.
    void onCreate() override {
        const std::vector<SceneObject*> pivots = object().children();
        const std::vector<SceneObject*> bases = pivots.size() == 1 ? pivots[0]->children() : pivots;
        if (yaw || pivots.size() != 1 || bases.size() != 1) return;
        yaw = bases[0];
        for (SceneObject* barrel : bases[0]->children()) pitch.emplace_back(barrel);
    }

    void onFrame(float seconds) override {
        if (!target || !yaw || pitch.empty()) return;
        if (enableYaw) {
            Vector3 angles = toAngles(yaw->transform.localPose().rotation);
            angles.z = followAngle(angles.z, wayFrom(*yaw).y, yawVelocity, dampSpeed, seconds, yawSpeed);
            yaw->transform.setLocalRotation(fromAngles(angles));
        }
        if (!enablePitch) return;
        Vector3 angles = toAngles(pitch[0]->transform.localPose().rotation);
        angles.x = followAngle(angles.x, wayFrom(*pitch[0]).x, pitchVelocity, dampSpeed, seconds, pitchSpeed);
        for (Handle<SceneObject> barrel : pitch) barrel->transform.setLocalRotation(fromAngles(angles));
    }

private:
    Vector3 wayFrom(const SceneObject& part) const {
        return toAngles(looking(target->transform.position() - part.transform.position()));
    }
    float yawVelocity = 0, pitchVelocity = 0;
};
static const RegisterComponent<WargearTurret> registered;
