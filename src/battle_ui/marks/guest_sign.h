#pragma once

#include "engine/scene/component.h"

/// How the player finds somebody who takes no side, and speaks to him: a trader, a hired gun, a harbour. It stands on
/// the unit's object, which has its name and its hull over it like any other. What a trader has sold is found by it,
/// too.
class GuestSign : public Component {
public:
    /// An arrow leads to the guest, as to an objective. So it does while there is a button.
    bool isPointedAt = false;
    /// The key of what stands on the button over it, "btn_hail_merchant". Without one there is no button.
    std::string hail;
    /// Whether there is a button, and somebody left to answer.
    bool canBeHailed() const;
    /// The player has pressed the button, or clicked on the guest who has one.
    Event<> onHailed;

    void fields(Fields& f) override;
};
