#include "ships/hitbox.h"
#include "ships/ship_controller.h"
#include "weapons/turrets/turret_controller.h"

/// Burns a line as long as its range straight ahead of its mount, and cuts what that line crosses, however high it
/// lies. Whoever is beside it is safe.
class TorchTurretController : public TurretController {
protected:
    bool canFireAtShip(const ShipController& ship) const override {
        const Hitbox hull = Hitbox::of(ship);
        const Vector3 ahead = transform().forward(), here = transform().position(),
                      start{here.x, hull.centre.y, here.z};
        return TurretController::canFireAtShip(ship) &&
               hull.isCrossed(start, start + normalized(Vector3{ahead.x, 0, ahead.z}) * range());
    }
};
static const RegisterComponent<TorchTurretController> registered;
