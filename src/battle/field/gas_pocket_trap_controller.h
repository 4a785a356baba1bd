#pragma once

#include "battle/field/trap_controller.h"

/// A pocket of marsh gas. Ships may pass through it as they like. A missile that is aimed into it, a blast beside it or
/// a ship that dies in it sets it off, and then it burns everybody inside, each once.
class GasPocketTrapController : public TrapController {
public:
    /// It is so many times as large as its template.
    void setScaleMultiplier(float scale);

    void onCreate() override;

protected:
    bool canTrigger(const ShipController& unit) const override;
    void onApplyTrapEffect(ShipController*, Vector3) override { onDestroyObstacle(); }

private:
    /// Burns everybody inside, also those who come meanwhile.
    Routine burn();

    /// The numbers of the units that it has burnt.
    std::vector<Number> burnt;
};
