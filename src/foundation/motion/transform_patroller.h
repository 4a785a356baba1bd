#pragma once

#include "foundation/motion/patrol.h"

/// The way of a prop, which the TransformMover on its object carries.
class TransformPatroller : public Patrol {
private:
    Event<>* arrivals() const override;
    void sendTo(Vector3 point) override;
    void halt() override;
};
