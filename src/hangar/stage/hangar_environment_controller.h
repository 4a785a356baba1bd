#pragma once

#include "engine/scene/component.h"

class ShipController;

/// The rooms that a ship can stand in.
NAMED_ENUM(HangarEnvironment, None, Full, Simple, SimpleAlt);

/// The room around the ship, with a hose that ends at its fuel cap. Each room is a template, "hangar_base_full". What
/// the last screen has left as "hangar_baseType" decides which.
class HangarEnvironmentController : public Component {
public:
    void spawnHangarBase(HangarEnvironment type);
    /// A ship without a cap has no hose.
    void attachFuelLine(const ShipController& ship);

    void onCreate() override;
    void onFrame(float seconds) override;

private:
    Handle<SceneObject> hangarBase;
};
