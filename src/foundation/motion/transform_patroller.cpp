/*
 * Hands patrol points to the TransformMover on the object; halting makes the present position the
 * goal instead of clearing the goal.
 */
#include "foundation/motion/transform_patroller.h"

#include "foundation/motion/transform_mover.h"

static const RegisterComponent<TransformPatroller> registered;

Event<>* TransformPatroller::arrivals() const { return &require<TransformMover>().onReachedDestination; }
void TransformPatroller::sendTo(Vector3 point) { require<TransformMover>().setDestinationPos(point); }
void TransformPatroller::halt() { sendTo(transform().position()); }
