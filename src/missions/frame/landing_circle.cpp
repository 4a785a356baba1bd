/*
 * Each frame puts its object where the flagship's movement controller expects the ship to be a
 * little later, or at the ship itself if it has no such controller, with the height set to 0.
 */
#include "missions/frame/landing_circle.h"

#include "ships/flight/ship_movement_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<LandingCircle> registered;

Vector3 LandingCircle::meetingPlace() {
    constexpr float ahead = 5;
    const ShipController* flagship = ShipInstanceManager::flagship();
    if (!flagship) return {};
    const auto* engines = flagship->movementController();
    return engines ? engines->placeAfter(ahead) : flagship->transform().position();
}

void LandingCircle::onFrame(float) {
    const Vector3 place = meetingPlace();
    transform().setPosition({place.x, 0, place.z});
}
