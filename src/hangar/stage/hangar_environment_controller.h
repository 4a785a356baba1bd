#pragma once

#include <map>

#include "engine/scene/component.h"
#include "engine/time/tween.h"

class ShipController;

/// The rooms that a ship can stand in.
NAMED_ENUM(HangarEnvironment, None, Full, Simple, SimpleAlt);

/// The room around the ship, with a hose that ends at its fuel cap. Each room is a template, "hangar_base_full". What
/// the last screen has left as the scene parameter hangarRoom decides which.
class HangarEnvironmentController : public Component {
public:
    void spawnHangarBase(HangarEnvironment type);
    /// Without its room the ship lies in the open, and nothing hides how far its guns reach.
    void setRoomVisible(bool visible);
    /// A ship without a cap has no hose.
    void attachFuelLine(const ShipController& ship);

    /// The room when the last screen has not named one.
    HangarEnvironment type = HangarEnvironment::Full;
    /// The room of a one-shot run when the last screen has not named one.
    HangarEnvironment typeOneShot = HangarEnvironment::SimpleAlt;

    void fields(Fields& f) override;
    void onCreate() override;
    void onFrame(float seconds) override;

private:
    /// The posts come up to the keel.
    void liftPosts();

    Handle<SceneObject> hangarBase;
    std::map<std::string, Tween> lifting;
};
