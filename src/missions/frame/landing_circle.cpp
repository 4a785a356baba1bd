#include "missions/frame/landing_circle.h"

#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_movement_controller.h"

static const RegisterComponent<LandingCircle> registered;

void LandingCircle::onFrame(float) {
    const ShipController* flagship = ShipInstanceManager::flagship();
    if (!flagship) return;
    const ShipMovementController* engines = flagship->movementController();
    const Vector3 place = flagship->transform().position() + (engines ? engines->velocity() * ahead : Vector3());
    transform().setPosition({place.x, 0, place.z});
}
