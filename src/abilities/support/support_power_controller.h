#pragma once

#include "engine/scene/component.h"
#include "foundation/records/support_power.h"

/// Help that the player calls to a point of the ice: supplies, a strike, reinforcements. He chooses it, the battle
/// slows down, and his next click says where; only then it takes his points. Craft bring it in from high above the edge
/// of the field, and all of it arrives at the moment when the ring at that point closes.
///
/// What arrives is up to those that derive from it: see `deliver`. The SupportService has one of each kind.
class SupportPowerController : public Component {
public:
    /// This battle's own copy.
    SupportPower supportPower;
    /// Seconds from the call to its arrival. The flagship's modules change them.
    float startDelay() const;

    /// The player has chosen it. Whoever else waits for a click does not get it any more.
    void prepare();
    /// Whether it waits for the player's click, and can still be taken back for nothing.
    bool isCancellable() const { return aiming.running(); }
    void cancel() { aiming.stop(); }
    /// Calls it there, and pays. Missions do this without a click.
    void execute(Vector3 location);
    Event<Vector3> onSupportPowerExecuted;

    // What its template says.

    /// How far it works around its point, in units: so large are the ring, and the mark under the pointer.
    float radius = 0;
    /// The mark under the pointer.
    Handle<SceneObject> cursor;
    /// The template of the ring.
    std::string confirmCursor = "support_ring";
    /// The template of its craft.
    std::string supplyShip = "supply_craft";
    /// Units above the ice at which its craft come in.
    float dropOffHeightOffset = 250;

    void fields(Fields& f) override;

protected:
    /// Everything from the moment of the call on.
    virtual Routine deliver(Vector3 location) = 0;

    /// Where craft come in: the same place each time, until a new one is drawn.
    Vector3 supplyShipEntryPoint();
    void generateNewEntryPoint() { entryPoint.reset(); }
    /// Of several craft that come together, each has a place beside and ahead of the last one's.
    Vector3 placeInFormation(Vector3 location, int index, float aside = 20, float ahead = 5);
    /// Ends when one craft has come to just above that point, at the end of `startDelay`; it goes on its way by itself.
    /// Meanwhile it tells where it is.
    Routine performSupplyShipDropOff(Vector3 dropOff, std::function<void(Vector3 craft)> onMoveUpdate = {});

private:
    Routine aim();
    Routine leave(Handle<SceneObject> craft, Vector3 over, float speed);

    Routine aiming;
    std::optional<Vector3> entryPoint;
};
